import { watch } from 'vue'
import { storedUser } from '@/modules/session/user'
import { offerShare } from '@/modules/webpages/offerShare'
import { redirectLink } from '@/platform/share'
import { onShow, usePage } from '@/runtime/page'
import { topPage } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

/**
 * Sets the link that WeChat's menu shares: it leads to this page or to `route`, and contains the user's id. Right after
 * a sign-in, this id may still be missing. The link is set again as soon as the id is there.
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
