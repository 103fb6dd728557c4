import { appConfig } from '@/config/appConfig'
import { confirm, dialogs, type Question } from '@/runtime/feedback'
import { topPage } from '@/runtime/stack'
import { after, learnServerTime, now } from '@/utils/clock'

export type Fields = Record<string, unknown>

export interface Options {
  type?: 'post'
  showLoading?: boolean
  loadingTitle?: string
  /** Nobody waits for the answer: a failure shows nothing and leads nowhere. */
  quiet?: boolean
  /** Whoever asks tells the user of a refusal. */
  tellsRefusal?: boolean
  /** A lost answer needs no dialog: the user was told a moment ago that there is no network, or misses nothing. */
  knownOffline?: boolean
  /** Goes through though the page is closed at once. */
  keepalive?: boolean
}

/** How many rows the server sends at a time. */
export const pageSize = 10

/** Adds the page size that the server expects to the caller's own record. */
export function completePaging(fields: Fields) {
  if (fields.page && !fields.limit) fields.limit = pageSize
}

function withQuery(address: string, fields: Fields): string {
  const query = new URLSearchParams()
  for (const [name, value] of Object.entries(fields)) {
    if (value === undefined) continue
    query.append(
      name,
      typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value ?? ''),
    )
  }
  const text = query.toString()
  return text ? `${address}?${text}` : address
}

const failure: Question = {
  title: '出错啦！',
  text: '网络请求失败！\r\n请检查手机网络连接后重试！',
  cancel: false,
}

/** The dialog that tells of a lost answer, while it stands there. */
export const shownFailure = () => dialogs.find(({ text }) => text === failure.text)

/** What seemed to have failed was done: nobody needs to read of the network any more. */
export const withdrawFailure = (dialog = shownFailure()) => dialog?.answer('dismissed')

let actions = 0
/** Rises as each request that the user's taps have set off begins and ends. */
export const userActions = () => actions

/** Ends a request that takes too long. Older web views have no `AbortSignal.timeout`. */
export function timeLimit(): AbortSignal {
  const controller = new AbortController()
  after(appConfig.timeout, () => controller.abort())
  return controller.signal
}

/**
 * The answer in a body; nothing for any other body, like an error page. Codes arrive as texts at times and become
 * numbers. "0" alone stays a text: that answer is no success, and its message isn't shown.
 */
export function readBody(text: string) {
  try {
    const body = JSON.parse(text)
    if (typeof body !== 'object' || !body || Array.isArray(body)) return undefined
    if (typeof body.code === 'string') body.code = Number(body.code) || body.code
    return body
  } catch {
    return undefined
  }
}

/** Sends a request and gives its answer, whatever the status; nothing when none came, but an error of a gateway at most. */
export async function send(
  address: string,
  fields: Fields,
  headers: HeadersInit,
  options: Options,
): Promise<any> {
  const post = options.type === 'post'
  const endLoading = options.showLoading
    ? topPage()?.showLoading(options.loadingTitle ?? '提交中...', { mask: true })
    : undefined
  const target = address.replaceAll(' ', '%20')
  const askedAt = now()
  const mayChange = post && !options.quiet
  if (mayChange) actions++
  try {
    const response = await fetch(post ? target : withQuery(target, fields), {
      method: post ? 'POST' : 'GET',
      headers: post ? { ...headers, 'Content-Type': 'application/json' } : headers,
      body: post ? JSON.stringify(fields) : undefined,
      keepalive: options.keepalive,
      signal: timeLimit(),
    })
    learnServerTime(response.headers.get('Date'), askedAt)
    const body = readBody(await response.text())
    if (!response.ok && body?.code == null) throw new Error(`Status ${response.status}`)
    return body
  } catch {
    if (!options.quiet && !options.knownOffline) confirm(failure)
    return undefined
  } finally {
    if (mayChange) actions++
    endLoading?.()
  }
}
