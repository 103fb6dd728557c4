import { watch } from 'vue'
import { app } from '@/app'
import { storedUser } from '@/modules/session/user'
import { redirectLink } from '@/platform/share'
import { onShow, usePage } from '@/runtime/page'
import { topPage } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

/** The browser's menu shares this page in its user's name. Who came by a link is known by token alone at first. */
export function usePortalShare(title: string) {
  const page = usePage()

  function offer() {
    if (page === topPage())
      app.share(title, '', '', redirectLink(buildUrl(page.route, { pid: storedUser()?.id })))
  }
  onShow(offer)
  watch(() => storedUser()?.id, offer)
}
