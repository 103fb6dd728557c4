import { reactive, watch } from 'vue'
import { edition } from '@/config/edition'
import { settings } from '@/config/settings'
import { offerShare } from '@/modules/webpages/offerShare'
import { share } from '@/modules/webpages/shareMenu'
import { sharePage } from '@/modules/webpages/webpages'
import type { ShareResult, ShareTarget } from '@/platform/host'
import { publicLink } from '@/platform/share'
import { $http, apis } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { report } from './report'
import type { ShortVideo } from './video'

/** The page of the web edition that opens when a friend follows the link to a shared video. */
const routeOf = ({ id }: ShortVideo) => `pages/tabbar/video?share=1&type=1&id=${id}`

const contentOf = (video: ShortVideo) => ({
  title: `@${video.nickname}`,
  summary: video.description,
  imageUrl: video.cover_url,
})

const linkOf = (video: ShortVideo) =>
  edition() === 'web' ? publicLink(routeOf(video)) : `${settings.webUrl}/#/${routeOf(video)}`

/**
 * Lets the user share the current video, or complain about it if it breaks the rules. `onScreen`: whether the page with
 * the video is visible.
 */
export function useSharing(current: () => ShortVideo | undefined, onScreen: () => boolean) {
  async function countShare(video: ShortVideo) {
    const res = await $http(apis.vod_share_action, { id: video.id }, { type: 'post' })
    if (res?.code === 1) video.share_num++
  }

  const afterShare = (video: ShortVideo) => (result: ShareResult) => {
    sharing.shown = false
    sharing.hintShown = false
    if (result === 'shared') countShare(video)
    else msg('取消分享')
  }

  /** Makes WeChat's own page menu share the video that is on screen. */
  watch(
    () => (onScreen() ? current() : undefined),
    video => {
      if (!video) return
      const { title, summary, imageUrl } = contentOf(video)
      offerShare(title, summary, imageUrl, linkOf(video), afterShare(video))
    },
  )

  async function shareTo(target: ShareTarget) {
    const video = current()
    sharing.shown = false
    if (!video) return
    const content = contentOf(video)
    if (target === 'copy' || edition() === 'app') {
      const isShared = await share(target, { ...content, href: linkOf(video) })
      if (isShared && target !== 'copy') countShare(video)
    } else {
      const page = { ...content, route: routeOf(video) }
      sharing.hintShown = sharePage(page, { wrapped: false, onResult: afterShare(video) })
    }
  }

  async function reportVideo() {
    const video = current()
    sharing.shown = false
    if (video && (await report(`举报短视频：${video.id}`))) msg('举报成功，我们将对该视频进行审核')
  }

  const sharing = reactive({
    /** Whether the card with the ways to share is shown. */
    shown: false,
    /** Whether the hint is shown that asks the user to share from the browser's own menu. */
    hintShown: false,
    open() {
      sharing.shown = true
    },
    shareTo,
    reportVideo,
  })
  return sharing
}

export type Sharing = ReturnType<typeof useSharing>
