import { settings } from '@/config/settings'
import { platform } from '@/platform/device'
import { msg } from '@/runtime/feedback'
import { now } from '@/utils/clock'
import { withNumbers } from '@/utils/numbers'
import { withoutGaps } from '@/utils/shapes'
import { leadToRemedy, missingByCode, sender } from './blocked'
import { completePaging, type Fields, type Options, send } from './core'

export { apis } from './endpoints'

/** The codes besides 1 that pages act on. */
type OtherCode = 0 | 2 | 3 | 4 | 5 | 301

export interface Success<T> {
  code: 1
  msg: string
  data: T
}

export interface Refusal {
  code: OtherCode
  msg: string
  data: any
}

/** What is left of an answer that sent the user elsewhere: never a result. */
interface Bare {
  code?: undefined
}

/** Nothing after a network failure. Ask `res?.code === 1` before anything else. */
export type ServerAnswer<T> = Success<T> | Refusal | Bare | undefined

/** The server said no. Who is signed out, without a subject or without a network was not refused. */
export const refused = (res: ServerAnswer<unknown>): res is Refusal =>
  res?.code !== undefined && res.code !== 1 && !(res.code in missingByCode)

/** So the server may answer who has nothing there yet: by a refusal that carries data, be it an empty list. */
export const holdsNothing = (res: ServerAnswer<unknown>) => refused(res) && !!res.data

/** The names of a record's fields, at any depth. */
type FieldOf<T, Depth extends 1[] = []> = 0 extends 1 & T
  ? string
  : Depth['length'] extends 6
    ? never
    : T extends readonly (infer Item)[]
      ? FieldOf<Item, [...Depth, 1]>
      : T extends object
        ? { [K in keyof T & string]-?: K | FieldOf<T[K], [...Depth, 1]> }[keyof T & string]
        : never

/**
 * What a success carries, its numbers as numbers (`withNumbers`; `texts` names further fields that are texts, one by one
 * or as lists that several records share), and without gaps (`withoutGaps`). Nothing after anything else, nor when the
 * record is missing: the server sends null or an empty list for it at times.
 */
export function recordOf<T>(
  res: ServerAnswer<T>,
  ...texts: (FieldOf<T> | readonly string[])[]
): T | undefined {
  if (res?.code !== 1 || typeof res.data !== 'object' || !res.data || Array.isArray(res.data))
    return undefined
  return withNumbers(withoutGaps(res.data), texts.flat())
}

/** The same for a page that shows nothing without the record's `info`. */
export function recordWithInfo<T extends { info?: unknown }>(
  res: ServerAnswer<T>,
  ...texts: (FieldOf<T> | readonly string[])[]
): (T & { info: NonNullable<T['info']> }) | undefined {
  const record = recordOf(res, ...texts)
  return record?.info ? (record as T & { info: NonNullable<T['info']> }) : undefined
}

/** What a path stands below on the server. */
type Base = '/' | '/mobile/' | '/api/'

export const isCampaignPath = (path: string) => path.startsWith('act/')

/** Request to the main server. A given options record replaces the defaults; it never rejects. */
export async function $http<T = any>(
  path = '',
  fields: Fields = {},
  options: Options = {},
  base: Base = isCampaignPath(path) ? '/' : '/mobile/',
): Promise<ServerAnswer<T>> {
  completePaging(fields)
  const from = sender()
  const { quiet } = options
  const body = await send(
    settings.apiHost + base + path,
    fields,
    {
      'Cache-Control': 'no-cache',
      systemType: 'yk',
      phoneType: platform(),
      ...(from.token === undefined ? {} : { authorization: from.token }),
      currentTime: String(now()),
    },
    options,
  )
  if (quiet) return body
  const missing = leadToRemedy(body, from)
  if (missing === 'user' || missing === 'phone') return body.data ?? undefined
  if (body?.code === 0 && !options.tellsRefusal) msg(body.msg)
  return body
}

/** What loaders ask by: `$http`, or `$quiet` where nobody waits for the answer. */
export type Http = typeof $http

/** For what comes along with something else: no dialog says so if its answer gets lost. */
export const $along: Http = (path, fields, options, base) =>
  $http(path, fields, { ...options, knownOffline: true }, base)

/** A failure shows nothing and leads nowhere. */
export const $quiet: Http = (path, fields, options, base) =>
  $http(path, fields, { ...options, quiet: true }, base)
