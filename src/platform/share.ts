import { ownAddress, splitUrl } from '@/runtime/url'
import { copyText } from './clipboard'
import { phoneHost, type SharedContent, type ShareTarget } from './host'

/** The picture for shared pages that have none of their own. */
export const sharePicture = '/static/main/mryl2.jpg'

/**
 * The picture that WeChat's menu sends with a shared page. WeChat accepts only pictures that have a web address, and no
 * SVG. Any other picture is replaced by `sharePicture`.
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

/**
 * Removes the user's session and personal data from a route, so that friends don't get them with a shared link. The app
 * adds these data to the routes of its web pages.
 */
export function publicRoute(url: string): string {
  const { path, query } = splitUrl(url.replace(/^\//, ''))
  const pairs = query.split(/[?&]/).filter(pair => pair && !/^(code|avatar|nickname|mock)=/.test(pair))
  return pairs.length ? `${path}?${pairs.join('&')}` : path
}

/** For the web edition only: a link to one of its pages. It doesn't contain the session, so it is safe to send. */
export const publicLink = (route: string) => `${ownAddress()}#/${publicRoute(route)}`

/**
 * A link for sharing a page in WeChat. WeChat cuts off the "#" of a link and all that follows, which includes the
 * route. So the link opens redirect.html and holds the page's real address in its query. redirect.html then opens that
 * address.
 */
export function redirectLink(route: string): string {
  return `${ownAddress()}static/html/redirect.html?app3Redirect=${encodeURIComponent(publicLink(route))}`
}
