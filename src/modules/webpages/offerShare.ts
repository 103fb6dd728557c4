import { watch, watchEffect } from 'vue'
import { appConfig } from '@/config/appConfig'
import { edition } from '@/config/edition'
import type { ShareResult } from '@/platform/host'
import { menuPicture, redirectLink } from '@/platform/share'
import { setPageShare } from '@/platform/wechat'
import { type Page, usePage } from '@/runtime/page'
import { topPage } from '@/runtime/stack'
import { ownAddress } from '@/runtime/url'

/** A page as friends see it when it is shared. */
export interface SharedPage {
  title: string
  summary?: string
  imageUrl?: string
  /** The route with its query. */
  route: string
}

/** For each page, a function that tells WeChat's page menu again what the page shares. */
const shares = new WeakMap<Page, () => void>()

/**
 * Web edition: sets what WeChat's page menu shares while `page` is on screen. `callback` runs each time the user shares
 * it or cancels.
 */
export function offerShare(
  title: string,
  summary = '',
  picture = '',
  link = '',
  callback?: (result: ShareResult) => void,
  page = topPage(),
) {
  if (edition() !== 'web') return
  const offer = () =>
    setPageShare({ title, desc: summary, link: link || ownAddress(), imgUrl: menuPicture(picture) }, callback)
  if (page) shares.set(page, offer)
  if (page === topPage()) offer()
}

/**
 * Sets what WeChat's menu shares before the user taps the page's own "分享". Setting it again would drop the callback of
 * a share that the user has begun by "分享", so that happens only when the content has changed.
 */
export function offerPage(content: () => SharedPage | undefined) {
  const page = usePage()
  watch(
    () => JSON.stringify(content()),
    () => {
      const shared = content()
      if (!shared) return
      const { title, summary, imageUrl, route } = shared
      offerShare(title, summary, imageUrl, redirectLink(route), undefined, page)
    },
    { immediate: true },
  )
}

/**
 * For a page that has set nothing to share: shares the page itself. A personal page, like an order, shares the home
 * tab.
 */
function sharePlainly({ config, title, url }: Page) {
  const [name, route] = config.personal
    ? [appConfig.window.title, appConfig.entryPage]
    : [title.value || appConfig.window.title, url]
  setPageShare({ title: name, desc: '', link: redirectLink(route), imgUrl: menuPicture() })
}

/**
 * Keeps WeChat's menu on the current page, so that it never shares a page that the user has left. Call the result to
 * stop.
 */
export const followPages = () =>
  watchEffect(() => {
    const page = topPage()
    if (!page) return
    const offer = shares.get(page)
    if (offer) offer()
    else sharePlainly(page)
  })
