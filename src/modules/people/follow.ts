import { shallowReactive } from 'vue'
import { $http, apis, recordOf } from '@/request/api'

interface Followed {
  /** 1: this request made the user a follower */
  type: number
  /** 1: the user follows the person now, 0: not */
  status: number
}

const underWay = new Set<string>()

/** What came of the user's latest taps, by person. */
const outcomes = shallowReactive(new Map<string, { status: number; at: number }>())
let count = 0

/** Stands for now, to tell what was asked for before a tap from what was asked for after it. */
export const followMoment = () => count

/** Whether the user has followed (1) or left (0) somebody since then; nothing: neither. */
export function followedSince(memberId: number | string, moment: number) {
  const outcome = outcomes.get(String(memberId))
  return outcome && outcome.at > moment ? outcome.status : undefined
}

function note(memberId: string, status: number) {
  outcomes.set(memberId, { status, at: ++count })
}

/** Follows a person or ends it, one request for each at a time; nothing when it didn't work. */
export async function toggleFollow(memberId: number | string): Promise<Followed | undefined> {
  const key = String(memberId)
  if (underWay.has(key)) return undefined
  underWay.add(key)
  const res = await $http<Followed>(apis.centerFollowAction, { member_id: memberId }, { type: 'post' })
  underWay.delete(key)
  const followed = recordOf(res)
  if (followed) note(key, followed.status)
  return followed
}

/** Follows several people at once, but for those whose own request is still on its way. Whether it worked. */
export async function followAll(memberIds: number[]): Promise<boolean> {
  const keys = memberIds.map(String).filter(key => !underWay.has(key))
  if (!keys.length) return false
  for (const key of keys) underWay.add(key)
  const res = await $http(apis.messageFollowPatch, { ids: keys.join(',') }, { type: 'post' })
  for (const key of keys) underWay.delete(key)
  if (res?.code !== 1) return false
  for (const key of keys) note(key, 1)
  return true
}
