import { watch, watchEffect } from 'vue'
import { appConfig } from '@/config/appConfig'
import { edition } from '@/config/edition'
import type { ShareResult } from '@/platform/host'
import { menuPicture, redirectLink } from '@/platform/share'
import { setPageShare } from '@/platform/wechat'
import { type Page, usePage } from '@/runtime/page'
import { topPage } from '@/runtime/stack'
import { ownAddress } from '@/runtime/url'

/** A shared page: what friends see of it in the chat, and where a tap leads them. */
export interface SharedPage {
  title: string
  summary?: string
  imageUrl?: string
  /** The address of the page inside the app, for example "pages/group/group?sid=7". */
  route: string
}

/**
 * For each page that has set what WeChat's menu shares: a function that sets this again when the user comes back to the
 * page.
 */
const shares = new WeakMap<Page, () => void>()

/**
 * Sets what WeChat's page menu shares while `page` is on screen. Only does something in the web edition. `callback`
 * runs when the user has shared the page or cancelled, as far as WeChat reports that (see `menuHintClosed`).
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
 * Makes WeChat's menu share what the page's button "分享" shares, even without a tap on it. Such a tap sets a callback,
 * which would be lost if the content were set again. So the content is set again only if it has changed.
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
 * Sets what WeChat's menu shares for a page that hasn't set this itself: a link to the page. For a personal page, like
 * an order, it is a link to the home tab, as friends can't use the page.
 */
function sharePlainly({ config, title, url }: Page) {
  const [name, route] = config.personal
    ? [appConfig.window.title, appConfig.entryPage]
    : [title.value || appConfig.window.title, url]
  setPageShare({ title: name, desc: '', link: redirectLink(route), imgUrl: menuPicture() })
}

/**
 * Tells WeChat's menu what to share each time another page comes on screen. Otherwise the menu would still share the
 * page that the user has left. Returns a function that stops this.
 */
export const followPages = () =>
  watchEffect(() => {
    const page = topPage()
    if (!page) return
    const offer = shares.get(page)
    if (offer) offer()
    else sharePlainly(page)
  })
