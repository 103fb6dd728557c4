import { appConfig } from '@/config/appConfig'
import { confirm, dialogs, type Question } from '@/runtime/feedback'
import { topPage } from '@/runtime/stack'
import { after, learnServerTime, now } from '@/utils/clock'

export type Fields = Record<string, unknown>

export interface Options {
  type?: 'post'
  showLoading?: boolean
  loadingTitle?: string
  /** Nobody waits for the answer: a failure shows no message and opens no other page. */
  quiet?: boolean
  /** The calling code itself tells the user why the server refused. */
  tellsRefusal?: boolean
  /** A lost answer opens no dialog: the user has just seen one about the network, or misses nothing. */
  knownOffline?: boolean
  /** The request is completed even if the page is closed right after sending it. */
  keepalive?: boolean
}

/** How many rows the server sends at a time. */
export const pageSize = 10

/** Adds the page size that the server expects. This changes the given `fields`, not a copy. */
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

/** Closes the dialog about a network failure, once it is known that the action was done after all. */
export const withdrawFailure = (dialog = shownFailure()) => dialog?.answer('dismissed')

let actions = 0
/**
 * A number that rises when a request that may change something on the server begins, and again when that request ends.
 * If the number rises while a page loads, the loaded data may already be out of date.
 */
export const userActions = () => actions

/** Ends a request that takes too long. Older web views have no `AbortSignal.timeout`. */
export function timeLimit(): AbortSignal {
  const controller = new AbortController()
  after(appConfig.timeout, () => controller.abort())
  return controller.signal
}

/**
 * Reads the server's answer from a response body, and gives `undefined` for any other body, like an error page. Codes
 * sent as text become numbers. Only "0" stays a text: it still counts as a refusal, but its message isn't shown.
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
