import { insideApp } from '@/config/edition'
import { settings } from '@/config/settings'
import { shells } from '@/config/shells'

/** The parameters in a page's address. All values are texts, even numbers: "?id=3" becomes `{ id: '3' }`. */
export type Query = Record<string, string>

function decode(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text.replace(/(%[0-9a-f]{2})+/gi, run => {
      try {
        return decodeURIComponent(run)
      } catch {
        return run
      }
    })
  }
}

/**
 * Reads the parameters in a link. Many links were built without encoding. So a "?" may also stand between two
 * parameters, as in "x=1?code=2", and a value may contain "=".
 */
export function parseQuery(text: string): Query {
  const query: Query = {}
  for (const pair of text.split(/[?&]/)) {
    const cut = pair.indexOf('=')
    const name = decode(cut < 0 ? pair : pair.slice(0, cut))
    const value = cut < 0 ? '' : decode(pair.slice(cut + 1))
    if (name && value !== 'undefined' && value !== 'null') query[name] = value
  }
  return query
}

export function splitUrl(url: string): { path: string; query: string } {
  const cut = url.indexOf('?')
  return cut < 0 ? { path: url, query: '' } : { path: url.slice(0, cut), query: url.slice(cut + 1) }
}

/** Encodes only what would break a link. */
export const encodeValue = (value: string | number) => String(value).replace(/[%&#?\s]/g, encodeURIComponent)

/**
 * Links from the app may end with the user's session: "code=qadu" followed by the token, and on some links also the
 * nickname, avatar or id. This cuts such a link in two, before "code=qadu".
 */
function cutSession(url: string) {
  const { path, query } = splitUrl(url)
  const pairs = query.split(/[?&]/)
  const start = pairs.findIndex(pair => pair.startsWith('code=qadu'))
  return start < 0 ? undefined : { path, before: pairs.slice(0, start), session: pairs.slice(start) }
}

export function sessionIn(url: string): Query | undefined {
  const cut = cutSession(url)
  if (!cut) return undefined
  const { code, ...user } = parseQuery(cut.session.join('&'))
  return { ...user, token: code!.slice('qadu'.length) }
}

/** Removes the session and the user's data from a link, so that the page opens in the same way for everybody. */
export function withoutSession(url: string): string {
  const cut = cutSession(url)
  if (!cut) return url
  // Links to some pages also contain the `id` of the signed-in user, always at the same position after "code". An `id`
  // at any other position is a parameter of the page.
  const idPlace = 1 + (shells[cut.path.replace(/^\W+/, '')]?.userKeys ?? []).indexOf('id')
  const isOfUser = (pair: string, place: number) =>
    /^(code|nickname|avatar)=/.test(pair) || (place === idPlace && pair.startsWith('id='))
  const others = cut.session.filter((pair, place) => !isOfUser(pair, place))
  const pairs = [...cut.before, ...others].filter(Boolean)
  return pairs.length ? `${cut.path}?${pairs.join('&')}` : cut.path
}

/**
 * The beginning of all links that users of the web edition share: "https://…/". It is the current address, except
 * inside the phone app. There, the page was loaded from the phone itself, so links need the public address.
 */
export const ownAddress = () => (insideApp() ? `${settings.webUrl}/` : new URL('.', location.href).href)

/** Joins a route and its parameters. Parameters that are undefined or null are left out. */
export function buildUrl(route: string, query: Record<string, string | number | null | undefined>): string {
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => `${name}=${encodeValue(value!)}`)
  return pairs.length ? `${route}?${pairs.join('&')}` : route
}

/** Turns a path into a route without a leading "/". "./result" and "../a/b" start from the folder of `openRoute`. */
export function resolveRoute(path: string, openRoute: string): string {
  if (path.startsWith('/')) return path.slice(1)
  if (path.startsWith('pages/')) return path
  const parts = openRoute.split('/').slice(0, -1)
  for (const part of path.split('/')) {
    if (part === '..') parts.pop()
    else if (part !== '.' && part !== '') parts.push(part)
  }
  return parts.join('/')
}
