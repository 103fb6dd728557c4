import { appConfig } from '@/config/appConfig'
import { confirm, dialogs, type Question } from '@/runtime/feedback'
import { topPage } from '@/runtime/stack'
import { after, learnServerTime, now } from '@/utils/clock'

export type Fields = Record<string, unknown>

export interface Options {
  type?: 'post'
  showLoading?: boolean
  loadingTitle?: string
  /** For a request in the background: if it fails, the user sees no message and isn't led to the sign-in page. */
  quiet?: boolean
  /**
   * true: if the server refuses the request, its message isn't shown, because the calling code itself tells the user
   * about the refusal.
   */
  tellsRefusal?: boolean
  /**
   * true: if the server's response gets lost, no dialog tells the user that the network fails. They have just seen that
   * dialog, or can do without the response.
   */
  knownOffline?: boolean
  /** The request is completed even if the page is closed right after sending it. */
  keepalive?: boolean
}

/** How many rows of a long list one request loads. */
export const pageSize = 10

/** Adds the number of rows (`limit`) to a request for one page of a list. Changes `fields` itself, not a copy. */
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

/** The dialog about a network failure, while it is open. */
export const shownFailure = () => dialogs.find(({ text }) => text === failure.text)

/** Closes the dialog about a network failure. Call this if what the user wanted has worked after all. */
export const withdrawFailure = (dialog = shownFailure()) => dialog?.answer('dismissed')

let actions = 0
/**
 * Counts requests that may change something on the server, except those by `$quiet`: the number rises when such a
 * request is sent, and again when it ends. If the number rises while a page loads, the loaded data may already be out
 * of date.
 */
export const userActions = () => actions

/** Returns a signal that ends a request after the time limit. Older web views lack `AbortSignal.timeout` for this. */
export function timeLimit(): AbortSignal {
  const controller = new AbortController()
  after(appConfig.timeout, () => controller.abort())
  return controller.signal
}

/**
 * Reads the server's answer from the text of a response. Returns `undefined` if the text is anything else, like an
 * error page. A `code` sent as text becomes a number, except "0". Both 0 and "0" mean that the server refused the
 * request, but only with the number 0 does the app show the server's message.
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

/**
 * Sends a request and returns the answer, whatever its HTTP status. Returns `undefined` if no answer came, or only an
 * error page of a gateway.
 */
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
