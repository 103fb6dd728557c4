import { ownAddress, splitUrl } from '@/runtime/url'
import { copyText } from './clipboard'
import { phoneHost, type SharedContent, type ShareTarget } from './host'

/** The picture for shared pages that have none of their own. */
export const sharePicture = '/static/main/mryl2.jpg'

/**
 * The picture that WeChat's menu sends with a shared page. WeChat accepts only pictures from the web, and no SVG, so
 * `sharePicture` takes the place of all others.
 */
export const menuPicture = (picture?: string) =>
  picture && !/^(data|blob):|\.svg([?#]|$)/i.test(picture) ? picture : sharePicture

/** Returns whether the user has shared the content, or nothing if the phone can't share in this way. */
export async function shareTo(target: ShareTarget, content: SharedContent): Promise<boolean | undefined> {
  if (target === 'copy') return copyText(content.href)
  try {
    return await phoneHost().share?.(target, content)
  } catch {
    return false
  }
}

/** Removes from a route what friends mustn't get: the session and the user's data, which the app adds for web pages. */
export function publicRoute(url: string): string {
  const { path, query } = splitUrl(url.replace(/^\//, ''))
  const pairs = query.split(/[?&]/).filter(pair => pair && !/^(code|avatar|nickname|mock)=/.test(pair))
  return pairs.length ? `${path}?${pairs.join('&')}` : path
}

/** The address of a page that can be sent to friends. */
export const publicLink = (route: string) => `${ownAddress()}#/${publicRoute(route)}`

/**
 * The link that the web edition shares. WeChat cuts off the "#" and all that follows, so the link opens redirect.html,
 * which leads on to the route.
 */
export function redirectLink(route: string): string {
  return `${ownAddress()}static/html/redirect.html?app3Redirect=${encodeURIComponent(publicLink(route))}`
}
