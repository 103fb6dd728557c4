import { reactive } from 'vue'
import { $http, $quiet, apis, recordOf } from '@/request/api'
import { withdrawFailure } from '@/request/core'
import { storedToken } from '@/request/session'
import { msg } from '@/runtime/feedback'
import { type Compilation, videoPage } from './video'

/**
 * The reactions, for example likes, that the user has turned on or off since the app was opened. They override what
 * the loaded records say, so that all pages show the same state, even those that were loaded before the tap.
 */
const switched = reactive(new Map<string, boolean>())

interface Options {
  /** The name under which the request sends the id, like "comment_id" for the like of a comment. */
  field?: string
  /** Asks the server whether the reaction is on (1) or off (0). Called if the server's answer to a tap was lost. */
  ask?: (id: number) => Promise<number | undefined>
}

/**
 * One kind of reaction that the user can turn on and off, for example likes of videos. The app only tells the server
 * that the user has tapped. The answer says whether the reaction is on now, and pages show that.
 */
function reactionAt(path: string, { field = 'id', ask }: Options = {}) {
  const keyOf = (id: number) => `${storedToken()} ${path} ${id}`
  let taps = 0
  /** For each reaction, such as a like, the number of the latest tap that the server has answered. */
  const answeredTaps = new Map<string, number>()
  /**
   * The reactions, such as likes, for which the server's answer to the last tap was lost. The server may have counted
   * that tap all the same.
   */
  const unsure = new Set<string>()

  /**
   * Whether the reaction is on, for example whether the user likes the video `id`. `sent` is the state that was loaded
   * with the video. It counts until the user taps.
   */
  const isOn = (id: number, sent: number) => switched.get(keyOf(id)) ?? Boolean(sent)

  /**
   * Tells the server that the user has tapped the button of a reaction, for example a like. Returns whether the
   * reaction is on now, or undefined after a failure. `sent`: see `isOn`.
   */
  async function toggle(id: number, sent: number): Promise<boolean | undefined> {
    const key = keyOf(id)
    const wasOn = isOn(id, sent)
    const tap = ++taps
    const res = await $http<{ status: number }>(path, { [field]: id }, { type: 'post' })
    const isLost = res?.code === undefined
    const status = isLost ? await ask?.(id) : recordOf(res)?.status
    if (status === undefined) {
      if (isLost) unsure.add(key)
      return undefined
    }
    unsure.delete(key)
    if (isLost && Boolean(status) !== wasOn) withdrawFailure()
    // The server's response to an earlier tap may arrive after the one to a later tap. Then it is outdated and ignored.
    if (tap > (answeredTaps.get(key) ?? 0)) {
      answeredTaps.set(key, tap)
      switched.set(key, Boolean(status))
    }
    return isLost ? undefined : Boolean(status)
  }

  return { isOn, toggle, isUnsure: (id: number) => unsure.has(keyOf(id)) }
}

/**
 * Loads the current data of a single video. The endpoint gives a list, which begins with the video whose id is sent.
 */
const videoNow = async (id: number) =>
  videoPage(await $quiet(apis.vod_index_play, { id, page: 1 }))?.items.find(video => video.id === id)

/** A kind of reaction of which pages also show the number, for example how many users like a video. */
function countedReaction<Kind extends 'like' | 'collect'>(path: string, kind: Kind, options?: Options) {
  type Item = { id: number } & Record<`${Kind}_status` | `${Kind}_num`, number>
  const { isOn, toggle, isUnsure } = reactionAt(path, options)
  const sent = (item: Item) => item[`${kind}_status`]
  const on = (item: Item) => isOn(item.id, sent(item))
  return {
    on,
    num: (item: Item) => item[`${kind}_num`] + Number(on(item)) - Number(Boolean(sent(item))),
    async toggle(item: Item) {
      const wasOn = on(item)
      const wasUnsure = isUnsure(item.id)
      const status = await toggle(item.id, sent(item))
      // The server had counted the user's last tap, but its response was lost, so the button didn't change. This new
      // tap has therefore only undone the last one on the server, and is sent a second time.
      return wasUnsure && status === wasOn ? toggle(item.id, sent(item)) : status
    },
  }
}

export const likes = countedReaction(apis.vod_like_action, 'like', {
  ask: async id => (await videoNow(id))?.like_status,
})
export const collecting = countedReaction(apis.vod_collect_action, 'collect', {
  ask: async id => (await videoNow(id))?.collect_status,
})
export const commentLikes = countedReaction(apis.vod_comment_like, 'like', { field: 'comment_id' })
export const replyLikes = countedReaction(apis.vod_reply_like, 'like', { field: 'reply_id' })
export const compilationCollecting = reactionAt(apis.vod_compilation_collect, {
  ask: async id =>
    recordOf(await $quiet<{ info?: Compilation }>(apis.vod_compilation, { id }))?.info?.collect_status,
})

const following = reactionAt(apis.vod_follow_action, {
  ask: async id =>
    recordOf(await $quiet<{ info?: { follow_status: number } }>(apis.vod_teacher, { id }))?.info
      ?.follow_status,
})
const underWay = reactive(new Set<number>())

/** Whether a request to follow or unfollow this teacher is on its way. */
export const isAwaited = (teacher: number) => underWay.has(teacher)

/** Whether the user follows a teacher. `sent`: the `follow_status` that was loaded with the teacher or video. */
export const follows = following.isOn

/**
 * Follows or unfollows a teacher. Further taps do nothing until the server answers. `sent`: the `follow_status` that
 * was loaded with the teacher or video. `followedText`: the message that the user sees after following.
 */
export async function follow(teacher: number, sent: number, followedText: string) {
  if (underWay.has(teacher)) return
  underWay.add(teacher)
  const status = await following.toggle(teacher, sent)
  underWay.delete(teacher)
  if (status !== undefined) msg(status ? followedText : '已取消关注')
}
