import { reactive } from 'vue'
import { $http, apis, recordOf } from '@/request/api'
import { quietly } from '@/request/quiet'
import { storedToken } from '@/request/session'
import { msg } from '@/runtime/feedback'
import { type Compilation, videoPage } from './video'

/**
 * What users turned on or off since the app began. Records stay as they were sent, and what is shown is reckoned from
 * both: so it is the same on every page, whichever answer came last.
 */
const turned = reactive(new Map<string, boolean>())

interface Reaction {
  /** What the id is sent as. */
  field?: string
  /** Asks whether it is on. */
  ask?: (id: number) => Promise<number | undefined>
}

/** Something that the server turns on and off: pages show what its answer says. */
function reactionAt(path: string, { field = 'id', ask }: Reaction = {}) {
  const keyOf = (id: number) => `${storedToken()} ${path} ${id}`
  let taps = 0
  const answered = new Map<string, number>()
  /** Those whose last tap got no answer, and of which nobody knows what became. */
  const lost = new Set<string>()

  /** Whether it is on; `sent`: what its record says. */
  const isOn = (id: number, sent: number) => turned.get(keyOf(id)) ?? Boolean(sent)

  /** Sends a tap. Whether it is on now; nothing when that failed. */
  async function toggle(id: number): Promise<boolean | undefined> {
    const key = keyOf(id)
    const tap = ++taps
    const res = await $http<{ status: number }>(path, { [field]: id }, { type: 'post' })
    const isLost = res?.code === undefined
    const status = isLost ? await quietly(async () => ask?.(id)) : recordOf(res)?.status
    if (status === undefined) {
      if (isLost) lost.add(key)
      return undefined
    }
    lost.delete(key)
    // The answer to an earlier tap may come last.
    if (tap > (answered.get(key) ?? 0)) {
      answered.set(key, tap)
      turned.set(key, Boolean(status))
    }
    return isLost ? undefined : Boolean(status)
  }

  return { isOn, toggle, isUnsure: (id: number) => lost.has(keyOf(id)) }
}

/** A video as the server has it now: the feed begins with the one that is asked for. */
const videoNow = async (id: number) =>
  videoPage(await $http(apis.vod_index_play, { id, page: 1 }))?.items.find(video => video.id === id)

function counted<Kind extends 'like' | 'collect'>(path: string, kind: Kind, reaction?: Reaction) {
  type Item = { id: number } & Record<`${Kind}_status` | `${Kind}_num`, number>
  const { isOn, toggle, isUnsure } = reactionAt(path, reaction)
  const sent = (item: Item) => item[`${kind}_status`]
  const on = (item: Item) => isOn(item.id, sent(item))
  return {
    on,
    num: (item: Item) => item[`${kind}_num`] + Number(on(item)) - Number(Boolean(sent(item))),
    async toggle(item: Item) {
      const wasOn = on(item)
      const wasUnsure = isUnsure(item.id)
      const status = await toggle(item.id)
      // The tap before had counted, and this one undid it.
      return wasUnsure && status === wasOn ? toggle(item.id) : status
    },
  }
}

export const likes = counted(apis.vod_like_action, 'like', {
  ask: async id => (await videoNow(id))?.like_status,
})
export const collecting = counted(apis.vod_collect_action, 'collect', {
  ask: async id => (await videoNow(id))?.collect_status,
})
export const commentLikes = counted(apis.vod_comment_like, 'like', { field: 'comment_id' })
export const replyLikes = counted(apis.vod_reply_like, 'like', { field: 'reply_id' })
export const compilationCollecting = reactionAt(apis.vod_compilation_collect, {
  ask: async id =>
    recordOf(await $http<{ info?: Compilation }>(apis.vod_compilation, { id }))?.info?.collect_status,
})

const { isOn: follows, toggle: toggleFollow } = reactionAt(apis.vod_follow_action, {
  ask: async id =>
    recordOf(await $http<{ info?: { follow_status: number } }>(apis.vod_teacher, { id }))?.info
      ?.follow_status,
})
const underWay = reactive(new Set<number>())

/** Whether a tap on "follow" is still to be answered. */
export const isAwaited = (teacher: number) => underWay.has(teacher)

/** Whether the user follows a teacher; `sent`: what a record of theirs says. */
export { follows }

/** Follows a teacher or ends it, one request for each at a time. `followed`: what to say of the first. */
export async function follow(teacher: number, followed: string) {
  if (underWay.has(teacher)) return
  underWay.add(teacher)
  const status = await toggleFollow(teacher)
  underWay.delete(teacher)
  if (status !== undefined) msg(status ? followed : '已取消关注')
}
