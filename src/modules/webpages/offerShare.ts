import { watch, watchEffect } from 'vue'
import { appConfig } from '@/config/appConfig'
import { edition } from '@/config/edition'
import type { ShareResult } from '@/platform/host'
import { menuPicture, redirectLink } from '@/platform/share'
import { setPageShare } from '@/platform/wechat'
import { type Page, usePage } from '@/runtime/page'
import { topPage } from '@/runtime/stack'
import { ownAddress } from '@/runtime/url'

/** A page as friends get it. */
export interface SharedPage {
  title: string
  summary?: string
  imageUrl?: string
  /** With its query. */
  route: string
}

/** What each page has told the WeChat page menu to share. */
const shares = new WeakMap<Page, () => void>()

/**
 * Web edition: what the WeChat page menu shares while `page` is on screen. The callback hears of each share that the user
 * makes or gives up.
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
 * What the menu sends from the start, before anybody taps the page's own "分享". Nobody hears of it. It is told again only
 * once it has changed: whoever has tapped may wait to hear of that share.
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

/** For a page that hasn't told anything: itself, or the home tab in place of what is its user's alone. */
function sharePlainly({ config, title, url }: Page) {
  const [name, route] = config.personal
    ? [appConfig.window.title, appConfig.entryPage]
    : [title.value || appConfig.window.title, url]
  setPageShare({ title: name, desc: '', link: redirectLink(route), imgUrl: menuPicture() })
}

/** The menu never shares a page that was left, nor tells it of a share. The result ends that. */
export const followPages = () =>
  watchEffect(() => {
    const page = topPage()
    if (!page) return
    const offer = shares.get(page)
    if (offer) offer()
    else sharePlainly(page)
  })
