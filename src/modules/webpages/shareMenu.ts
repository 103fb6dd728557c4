import { createApp, h } from 'vue'
import { settings } from '@/config/settings'
import type { SharedContent, ShareResult, ShareTarget } from '@/platform/host'
import { shareTo } from '@/platform/share'
import { codeForTap } from '@/runtime/code'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { pageKey } from '@/runtime/page'
import { topPage } from '@/runtime/stack'

/**
 * Shares something to the target that the user has tapped, like a WeChat friend. The result says whether it was shared.
 */
export async function share(target: ShareTarget, content: SharedContent): Promise<boolean> {
  const imageUrl = content.imageUrl && new URL(content.imageUrl, settings.webUrl).href
  const shared = await shareTo(target, { ...content, imageUrl })
  if (shared === undefined) msg('当前环境无法分享')
  else if (target === 'copy') msg(shared ? '链接已复制' : '复制失败')
  return !!shared
}

const { alone } = oneAtATime()

/** Opens a menu over the current page, in which the user chooses where to share. */
export async function openShareMenu(content: SharedContent, onResult?: (result: ShareResult) => void) {
  const page = topPage()
  const code = await alone(() => codeForTap(() => import('@/components/ShareMenu.vue')))
  if (!code || !page?.scroller || page !== topPage()) return
  const place = document.createElement('div')
  const menu = createApp({
    render: () =>
      h(code.default, {
        onChosen: async (target?: ShareTarget) => {
          const shared = target && (await share(target, content))
          onResult?.(shared ? 'shared' : 'cancelled')
        },
        onClosed: end,
      }),
  })
  const forget = page.on('unload', end)
  function end() {
    forget()
    menu.unmount()
    place.remove()
  }
  page.scroller.parentElement!.append(place)
  menu.provide(pageKey, page).mount(place)
}
