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
  /** The name of the user, for the invitation that friends get. `mid`: the user's id. */
  nickname: string
  mid: number
}

/** A free chapter of a course. */
export interface FreeZoneItem {
  id: number
  course_id: number
  name: string
  /** 1: the chapter is open. 0: it opens once a friend has followed the link that the user shared. */
  status: number
  done_num: number
  exam_num: number
  /** Only for videos: how much the user has watched, in percent. */
  view_rate: number
  unlock_num: number
}

const zoneRoute = 'pages/free/free'

const contentFrom = (who: string) => ({
  title: `${who}邀你一起免费学`,
  summary: '【医护海量题库】+【名师在线直播】赶紧点击学习。',
  imageUrl: `${apis.imgBase1}/free/share.png`,
})

/**
 * Makes WeChat's menu share the start page of the free chapters. Once the user has tapped a single chapter or course to
 * share it, the menu shares that one instead.
 */
export function shareZone(route = zoneRoute) {
  const { title, summary, imageUrl } = contentFrom('岚川')
  offerShare(title, summary, imageUrl, publicLink(route))
}

export const isLocked = ({ status }: FreeZoneItem) => status === 0

/**
 * Opens a free chapter or, if it is locked, lets the user share a link by which a friend unlocks it. In browsers, a
 * `ShareHint` on the page explains how to share. When a locked chapter is tapped, `load` first loads the `items` again,
 * because a friend may have unlocked the chapter meanwhile.
 */
export function useUnlocking(info: () => FreeZoneInfo, load: Reload, items: () => FreeZoneItem[]) {
  const { hintShown, share: sharePage } = useShareHint({ wrapped: false })

  function share(shared: { cid: number } | { course_id: number }) {
    // Guests have to sign in first: the shared link must hold the user's id. By this id, the server knows for whom to
    // unlock the chapter when a friend opens the link.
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
