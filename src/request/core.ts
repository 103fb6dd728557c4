import { appConfig } from '@/config/appConfig'
import { confirm, hideLoading, showLoading } from '@/runtime/feedback'
import { frames } from '@/runtime/stack'

export type Fields = Record<string, unknown>

export interface Options {
  /** "post" in any case; else GET */
  type?: string
  showLoading?: boolean
  loadingTitle?: string
  /** Nobody waits for the answer: a failure shows nothing and leads nowhere. */
  quiet?: boolean
}

/** Adds the page size that the server expects to the caller's own record. */
export function completePaging(fields: Fields) {
  if (fields.page && !fields.limit) fields.limit = 10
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

async function networkFailed() {
  await confirm({
    title: '出错啦！',
    text: '网络请求失败！\r\n请检查手机网络连接后重试！',
    cancel: false,
  })
}

/** Sends a request and gives the JSON body of its answer, whatever its status; nothing when none came. */
export async function send(
  address: string,
  fields: Fields,
  headers: HeadersInit,
  options: Options,
): Promise<any> {
  const post = options.type?.toUpperCase() === 'POST'
  if (options.showLoading) showLoading(options.loadingTitle || '提交中...', { mask: true })
  const target = address.replaceAll(' ', '%20')
  let response: Response
  let text: string
  try {
    response = await fetch(post ? target : withQuery(target, fields), {
      method: post ? 'POST' : 'GET',
      headers: post ? { ...headers, 'Content-Type': 'application/json' } : headers,
      body: post ? JSON.stringify(fields) : undefined,
      signal: AbortSignal.timeout(appConfig.timeout),
    })
    text = await response.text()
  } catch {
    ended()
    if (!options.quiet) networkFailed()
    return undefined
  }
  ended()
  try {
    return JSON.parse(text) ?? undefined
  } catch {
    return text
  }
}

function ended() {
  hideLoading()
  for (const page of frames) page.refreshing.value = false
}
