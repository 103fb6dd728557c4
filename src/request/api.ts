import { settings } from '@/config/settings'
import { platform } from '@/platform/device'
import { msg } from '@/runtime/feedback'
import { now } from '@/utils/clock'
import { withNumbers } from '@/utils/numbers'
import { withoutGaps } from '@/utils/shapes'
import { leadToRemedy, missingByCode, sender } from './blocked'
import { completePaging, type Fields, type Options, send } from './core'

export { apis } from './endpoints'

/** The codes, other than 1 (success), by which pages tell the server's answers apart. */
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

/**
 * If the user has to sign in or bind a phone number first, `$http` returns only the `data` of the server's response,
 * without the `code`. Requests by `$quiet` get both.
 */
interface Bare {
  code?: undefined
}

/**
 * The server's answer to a request, or `undefined`, for example after a network failure. Check first that `code` is 1:
 * only then does `data` hold what was asked for.
 */
export type ServerAnswer<T> = Success<T> | Refusal | Bare | undefined

/**
 * Whether the server refused the request. Answers that ask the user to sign in, bind a phone number or choose a subject
 * are no refusals, and neither is a network failure.
 */
export const refused = (res: ServerAnswer<unknown>): res is Refusal =>
  res?.code !== undefined && res.code !== 1 && !(res.code in missingByCode)

/**
 * Whether a refusal only means that there is nothing to show. If a user has no records yet, the server may refuse the
 * request but still send data, such as an empty list.
 */
export const holdsNothing = (res: ServerAnswer<unknown>) => refused(res) && !!res.data

/** The names of all fields of a record, including those of the records inside it. */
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
 * The data of a successful answer, tidied up: numbers that were sent as text become numbers (`withNumbers`), and null
 * becomes an empty list, an empty text or undefined (`withoutGaps`). `texts` holds the names of fields that must stay
 * text, or lists of such names. Common fields like `title` always stay text.
 *
 * Returns `undefined` after any other answer, and also if the record doesn't exist: the server then sends null or an
 * empty list as data.
 */
export function recordOf<T>(
  res: ServerAnswer<T>,
  ...texts: (FieldOf<T> | readonly string[])[]
): T | undefined {
  if (res?.code !== 1 || typeof res.data !== 'object' || !res.data || Array.isArray(res.data))
    return undefined
  return withNumbers(withoutGaps(res.data), texts.flat())
}

/**
 * Like `recordOf`, but also returns `undefined` if the record has no `info`, as some pages can show nothing without it.
 */
export function recordWithInfo<T extends { info?: unknown }>(
  res: ServerAnswer<T>,
  ...texts: (FieldOf<T> | readonly string[])[]
): (T & { info: NonNullable<T['info']> }) | undefined {
  const record = recordOf(res, ...texts)
  return record?.info ? (record as T & { info: NonNullable<T['info']> }) : undefined
}

/** The folder on the server to which an endpoint's path is relative. */
type Base = '/' | '/mobile/' | '/api/'

export const isCampaignPath = (path: string) => path.startsWith('act/')

/** Sends a request to the main server. The promise never rejects: after a network failure it gives `undefined`. */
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

/**
 * The type of `$http`, `$along` and `$quiet`. Functions that load data take one of them as a parameter, since only the
 * caller knows whether the user should be told of a failure.
 */
export type Http = typeof $http

/**
 * For requests that the user can do without, like refreshing a list that is already on screen. If the server's response
 * gets lost, no dialog appears.
 */
export const $along: Http = (path, fields, options, base) =>
  $http(path, fields, { ...options, knownOffline: true }, base)

/** For requests in the background: a failure shows no message and opens no other page. */
export const $quiet: Http = (path, fields, options, base) =>
  $http(path, fields, { ...options, quiet: true }, base)
