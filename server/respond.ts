import type { User } from './users'

export interface Envelope {
  code: number
  msg: string
  data?: unknown
  [field: string]: unknown
}

export interface Call {
  /** The fields of the query or the JSON body; numbers of a query arrive as texts. */
  fields: Record<string, any>
  /** The signed-in user. If nobody is signed in, as is possible for requests open to guests, this is `guestUser`. */
  user: User
  guest: boolean
  request: Request
}

type Answerer = (call: Call) => Envelope | Response | Promise<Envelope | Response>

/**
 * Whose requests to a path the server accepts: everybody's, those of signed-in users, those of signed-in users with a
 * phone number, or only those of users who have also chosen an exam subject.
 */
export type Audience = 'guest' | 'user' | 'phone' | 'subject'

export const answerers = new Map<string, { answerer: Answerer; audience: Audience }>()

/**
 * Registers the function that answers the requests to a path. "second:" before the path stands for the second of the
 * two servers that the app uses.
 */
export function answer(path: string, answerer: Answerer, audience: Audience = 'subject') {
  answerers.set(path, { answerer, audience })
}

/** Registers a path that answers with an SVG drawing. Everybody may see the drawing, even guests. */
export const answerDrawing = (path: string, draw: (call: Call) => string | Promise<string>) =>
  answer(
    path,
    async call => new Response(await draw(call), { headers: { 'Content-Type': 'image/svg+xml' } }),
    'guest',
  )

export const webPage = (html: string) =>
  new Response(html, { headers: { 'Content-Type': 'text/html; charset=utf-8' } })

/** A web page to read, like the rules of a campaign: a heading with `html` below it. */
export const textPage = (title: string, html: string) =>
  webPage(`<!doctype html>
<html lang="zh-Hans">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<link rel="icon" href="/static/setting/about_us/logo.png">
<title>${title}</title>
<style>body { max-width: 440px; margin: 0 auto; padding: 20px; color: #2d2d2d; font: 16px/1.8 sans-serif }
h2 { font-size: 18px } img { max-width: 100% } table { border-collapse: collapse } td, th { padding: 6px 8px; border: 1px solid #ddd } th, td:first-child { white-space: nowrap }</style>
<h1>${title}</h1>
${html}
</html>`)

export const success = (data: unknown = null, msg = ''): Envelope => ({ code: 1, msg, data })

export const refuse = (msg: string, code = 0): Envelope => ({ code, msg, data: null })

/**
 * A replacer for `JSON.stringify`, which turns empty lists into null, as real servers do. Only an empty list as `data`
 * stays, because real servers send it in place of an empty object.
 */
export const emptyAsNull = (name: string, value: unknown) =>
  Array.isArray(value) && !value.length && name !== 'data' ? null : value

const memory = new Map<string, unknown>()
const beginnings: (() => void)[] = []

/**
 * Registers a function that sets up data anew whenever a server starts. Data kept by `remembered` don't need this: they
 * are forgotten at each start.
 */
export const atStart = (begin: () => void) => beginnings.push(begin)

/** Resets the sample server: forgets all that users have done, and sets up the sample data again. */
export function startAnew() {
  memory.clear()
  for (const begin of beginnings) begin()
}

/** Returns what the server has stored about a user under a name. At the first call, `make` creates the stored value. */
export function remembered<T>(user: User, name: string, make: () => T): T {
  const key = `${user.id}:${name}`
  if (!memory.has(key)) memory.set(key, make())
  return memory.get(key) as T
}

/** Cuts one page out of a list. Returns it with the number of all items and of all pages, as the app expects them. */
export function pageOf<T>(items: T[], fields: Record<string, any>) {
  const limit = Number(fields.limit) || 10
  const page = Number(fields.page) || 1
  return {
    lists: items.slice((page - 1) * limit, page * limit),
    total: items.length,
    total_page: Math.max(1, Math.ceil(items.length / limit)),
  }
}

/**
 * Cuts one page out of a list, for endpoints that don't send the number of all items or pages, but only whether another
 * page follows (`more`).
 */
export function morePages<T>(items: T[], fields: Record<string, any>) {
  const { lists, total_page } = pageOf(items, fields)
  return { lists, more: (Number(fields.page) || 1) < total_page ? 1 : 0 }
}
