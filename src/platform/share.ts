import { ownAddress, splitUrl } from '@/runtime/url'
import { copyText } from './clipboard'
import { phoneHost, type SharedContent, type ShareTarget } from './host'

/** Of what has none of its own. */
export const sharePicture = '/static/main/mryl2.jpg'

/** What WeChat's menu can send: pictures that lie in the web, but no SVG. */
export const menuPicture = (picture?: string) =>
  picture && !/^(data|blob):|\.svg([?#]|$)/i.test(picture) ? picture : sharePicture

/** Whether the content was shared; nothing when the phone has no way to the target. */
export async function shareTo(target: ShareTarget, content: SharedContent): Promise<boolean | undefined> {
  if (target === 'copy') return copyText(content.href)
  try {
    return await phoneHost().share?.(target, content)
  } catch {
    return false
  }
}

/** A route as friends may get it: without the session, and the user, that web pages are opened with. */
export function publicRoute(url: string): string {
  const { path, query } = splitUrl(url.replace(/^\//, ''))
  const pairs = query.split(/[?&]/).filter(pair => pair && !/^(code|avatar|nickname|mock)=/.test(pair))
  return pairs.length ? `${path}?${pairs.join('&')}` : path
}

/** The address of a page as friends may get it. */
export const publicLink = (route: string) => `${ownAddress()}#/${publicRoute(route)}`

/** What the web edition shares: WeChat cuts the "#" off a link, so a page before it leads to the route. */
export function redirectLink(route: string): string {
  return `${ownAddress()}static/html/redirect.html?app3Redirect=${encodeURIComponent(publicLink(route))}`
}
