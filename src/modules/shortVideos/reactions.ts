import { reactive } from 'vue'
import { $http, apis, recordOf } from '@/request/api'
import { storedToken } from '@/request/session'
import { msg } from '@/runtime/feedback'

/**
 * What users turned on or off since the app began. Records stay as they were sent, and what is shown is reckoned from
 * both: so it is the same on every page, whichever answer came last.
 */
const turned = reactive(new Map<string, boolean>())

/** Something that the server turns on and off: pages show what its answer says. `field`: what the id is sent as. */
function reactionAt(path: string, field = 'id') {
  const keyOf = (id: number) => `${storedToken()} ${path} ${id}`
  let taps = 0
  const answered = new Map<string, number>()

  /** Whether it is on; `sent`: what its record says. */
  const isOn = (id: number, sent: number) => turned.get(keyOf(id)) ?? Boolean(sent)

  /** Sends a tap. Whether it is on now; nothing when that failed. */
  async function toggle(id: number): Promise<boolean | undefined> {
    const key = keyOf(id)
    const tap = ++taps
    const answer = recordOf(await $http<{ status: number }>(path, { [field]: id }, { type: 'post' }))
    if (!answer) return undefined
    const status = Boolean(answer.status)
    // The answer to an earlier tap may come last.
    if (tap > (answered.get(key) ?? 0)) {
      answered.set(key, tap)
      turned.set(key, status)
    }
    return status
  }

  return { isOn, toggle }
}

function counted<Kind extends 'like' | 'collect'>(path: string, kind: Kind, field?: string) {
  type Item = { id: number } & Record<`${Kind}_status` | `${Kind}_num`, number>
  const { isOn, toggle } = reactionAt(path, field)
  const sent = (item: Item) => item[`${kind}_status`]
  const on = (item: Item) => isOn(item.id, sent(item))
  return {
    on,
    num: (item: Item) => item[`${kind}_num`] + Number(on(item)) - Number(Boolean(sent(item))),
    toggle: (item: Item) => toggle(item.id),
  }
}

export const likes = counted(apis.vod_like_action, 'like')
export const collecting = counted(apis.vod_collect_action, 'collect')
export const commentLikes = counted(apis.vod_comment_like, 'like', 'comment_id')
export const replyLikes = counted(apis.vod_reply_like, 'like', 'reply_id')
export const compilationCollecting = reactionAt(apis.vod_compilation_collect)

const { isOn: follows, toggle: toggleFollow } = reactionAt(apis.vod_follow_action)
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
