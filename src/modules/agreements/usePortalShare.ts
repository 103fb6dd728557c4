import { watch } from 'vue'
import { storedUser } from '@/modules/session/user'
import { offerShare } from '@/modules/webpages/offerShare'
import { redirectLink } from '@/platform/share'
import { onShow, usePage } from '@/runtime/page'
import { topPage } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

/**
 * Lets the browser's menu share this page, or another one of the portal, with the user's id in the link. If the user
 * has just opened a shared link, the id isn't known yet, so the menu is updated as soon as it is.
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
