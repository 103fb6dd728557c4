import { ref } from 'vue'
import { edition, insideApp } from '@/config/edition'
import { settings } from '@/config/settings'
import type { UserKey } from '@/config/shells'
import { reportAdvert } from '@/modules/adverts/adverts'
import { storedUser } from '@/modules/session/user'
import { offerShare, type SharedPage } from '@/modules/webpages/offerShare'
import type { ShareResult } from '@/platform/host'
import { publicLink, publicRoute, redirectLink } from '@/platform/share'
import { isTrustedAddress, openAddress, shareByApp } from '@/platform/webView'
import { openPageMenu } from '@/platform/wechat'
import { openRoute, push } from '@/runtime/stack'
import { buildUrl, encodeValue } from '@/runtime/url'
import { openShareMenu } from './shareMenu'

type Pairs = Parameters<typeof buildUrl>[1]

const session = () => `code=qadu${encodeValue(storedUser()?.token ?? '')}`

/**
 * The address of a page of the web edition. Its query contains `pairs`, the user's session, and the user's data that
 * `userKeys` names. `start` is what begins the query if there are no `pairs`: "?" or, for some pages, "?&".
 */
export function webEditionLink(
  route: string,
  pairs: Pairs = {},
  userKeys: UserKey[] = [],
  start = '?',
): string {
  const user = storedUser()
  const page = `${settings.webUrl}/#/${route}`
  const link = buildUrl(page, pairs)
  const joint = link === page ? start : '&'
  return (
    link + joint + [session(), ...userKeys.map(key => `${key}=${encodeValue(user?.[key] ?? '')}`)].join('&')
  )
}

/** Opens a page of the web edition. The phone app shows it as a web page in a frame. */
export function openWeb(route: string, pairs: Pairs = {}, userKeys: UserKey[] = []) {
  if (edition() === 'web') push(buildUrl(`/${route}`, pairs))
  else openAddress(webEditionLink(route, pairs, userKeys))
}

/**
 * Replaces the user's session, which an address contains as `code=qadu…`. Only the address's own `code` is replaced: a
 * link to another site inside the address, as in `?file=https://…?code=qadu`, must not get the session.
 */
const replaceSession = (address: string, other: string) =>
  isTrustedAddress(address)
    ? address.replace(/^([^?]*\?|.*?&)code=qadu[^?&#]*/, (_, before) => before + other)
    : address

/**
 * Removes the user's session from an address that will be stored. The `code=qadu` before it stays, and shows
 * `withCurrentSession` where to put the new session.
 */
export const withEmptySession = (address: string) => replaceSession(address, 'code=qadu')

export const withCurrentSession = (address: string) => replaceSession(address, session())

/**
 * Opens the link that the server gave for an advert or a menu entry: a web address or a route. Trusted sites get the
 * user's session. `slot`: for an advert, the number of its slot, so that the server can count the tap.
 */
export function openServerLink(url: string | null | undefined, slot?: number) {
  if (!url) return
  if (slot !== undefined) reportAdvert(slot)
  if (url.includes('https')) openAddress(isTrustedAddress(url) ? `${url}?&${session()}` : url)
  else openRoute(url)
}

interface SharingOptions {
  /**
   * Only matters when the user shares from a browser, not from the app. true: the shared link leads through the
   * redirect page. false: it doesn't, so WeChat may cut off its route (see `redirectLink`).
   */
  wrapped?: boolean
  onResult?: (result: ShareResult) => void
}

/**
 * Shares a page after a tap. Returns true if only the browser's own menu can share it. The caller then has to show a
 * `ShareHint`, which tells the user to open that menu.
 */
export function sharePage(page: SharedPage, { wrapped = true, onResult }: SharingOptions = {}): boolean {
  const { title, summary = '', imageUrl = '' } = page
  const href = publicRoute(page.route)
  if (insideApp()) {
    shareByApp({ title, summary, imageUrl, href }, onResult)
    return false
  }
  if (edition() === 'app') {
    openShareMenu({ title, summary, imageUrl, href: `${settings.webUrl}/#/${href}` }, onResult)
    return false
  }
  offerShare(title, summary, imageUrl, wrapped ? redirectLink(href) : publicLink(href), onResult)
  openPageMenu()
  return true
}

/**
 * Returns a function that shares a page, and `hintShown`, which says whether the page must show its `ShareHint`.
 * `onShared` runs when the user has shared the page. If WeChat doesn't report that, closing the hint counts as sharing.
 */
export function useShareHint({ wrapped }: Pick<SharingOptions, 'wrapped'> = {}) {
  const hintShown = ref(false)
  function share(page: SharedPage, onShared?: () => void) {
    const onResult = (result: ShareResult) => {
      hintShown.value = false
      if (result === 'shared') onShared?.()
    }
    hintShown.value = sharePage(page, { wrapped, onResult })
  }
  return { hintShown, share }
}
