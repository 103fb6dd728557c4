import { watch } from 'vue'
import { storedUser } from '@/modules/session/user'
import { offerShare } from '@/modules/webpages/offerShare'
import { redirectLink } from '@/platform/share'
import { onShow, usePage } from '@/runtime/page'
import { topPage } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

/**
 * The browser's menu shares this page, or another one of the portal, with the user's id, which isn't known yet when a shared
 * link has just opened.
 */
export function usePortalShare(title: string, route?: string) {
  const page = usePage()

  function updateShareMenu() {
    if (page === topPage())
      offerShare(title, '', '', redirectLink(buildUrl(route ?? page.route, { pid: storedUser()?.id })))
  }
  onShow(updateShareMenu)
  watch(() => storedUser()?.id, updateShareMenu)
}
