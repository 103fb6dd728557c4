import { openSet } from '@/modules/courses/chapters'
import { offerShare } from '@/modules/webpages/offerShare'
import { useShareHint } from '@/modules/webpages/webpages'
import { publicLink } from '@/platform/share'
import { apis } from '@/request/api'
import { asOfNow, type Reload } from '@/request/reload'
import { openSignIn, storedToken } from '@/request/session'
import { push } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

export interface FreeZoneInfo {
  /** The visitor, who invites friends. */
  nickname: string
  mid: number
}

/** A chapter of a free course. */
export interface FreeZoneItem {
  id: number
  course_id: number
  name: string
  /** 1: open, 0: opens once a friend has followed its link */
  status: number
  done_num: number
  exam_num: number
  /** percent, of videos */
  view_rate: number
  unlock_num: number
}

const zoneRoute = 'pages/free/free'

const contentFrom = (who: string) => ({
  title: `${who}邀你一起免费学`,
  summary: '【医护海量题库】+【名师在线直播】赶紧点击学习。',
  imageUrl: `${apis.imgBase1}/free/share.png`,
})

/** What the browser's menu shares before anything was tapped. */
export function shareZone(route = zoneRoute) {
  const { title, summary, imageUrl } = contentFrom('岚川')
  offerShare(title, summary, imageUrl, publicLink(route))
}

export const isLocked = ({ status }: FreeZoneItem) => status === 0

/**
 * Opens free chapters, and shares those that are locked. Browsers need a `ShareHint` for it. `load` brings the `items`
 * again, as a friend may have opened one since.
 */
export function useUnlocking(info: () => FreeZoneInfo, load: Reload, items: () => FreeZoneItem[]) {
  const { hintShown, share: sharePage } = useShareHint({ wrapped: false })

  function share(shared: { cid: number } | { course_id: number }) {
    // A guest's link would open nothing for anybody.
    if (!storedToken()) return openSignIn()
    const { nickname, mid } = info()
    const route = buildUrl(zoneRoute, { sid: mid, ...shared })
    sharePage({ ...contentFrom(nickname), route })
  }

  async function open(tapped: FreeZoneItem, isVideo: boolean) {
    const read = () => items().find(({ id }) => id === tapped.id)
    const item = await asOfNow(load, read, isLocked, { orAsKnown: true })
    if (!item) return
    const { id, course_id } = item
    const query = { course_id, chapter_id: id }
    if (isLocked(item)) share({ cid: id })
    else if (isVideo) push(buildUrl('/pages/video_class/detail', query))
    else openSet('practice', query)
  }

  return { hintShown, share, open }
}
