import { shallowReactive } from 'vue'
import { $http, apis, recordOf } from '@/request/api'
import { quietly } from '@/request/quiet'
import { now } from '@/utils/clock'

const underWay = shallowReactive(new Set<string>())

/** Whether an answer about this person is still awaited. */
export const isAwaited = (memberId: number | string) => underWay.has(String(memberId))

/** What came of the user's latest taps, by person. */
const outcomes = shallowReactive(new Map<string, { status: number; at: number; time: number }>())
let count = 0

/** Stands for now, to tell what was asked for before a tap from what was asked for after it. */
export const followMoment = () => count

/** Whether the user has followed (1) or left (0) somebody since then; nothing: neither. */
export function followedSince(memberId: number | string, moment: number) {
  const outcome = outcomes.get(String(memberId))
  return outcome && outcome.at > moment ? outcome.status : undefined
}

function note(memberId: string, status: number) {
  outcomes.set(memberId, { status, at: ++count, time: now() })
}

/** The second tap of a double tap may come after the answer to the first one, and would undo it. */
const justAnswered = (memberId: string) => Math.abs(now() - (outcomes.get(memberId)?.time ?? 0)) < 500

/** Follows a person or ends it, one request for each at a time. Whether it worked. */
export async function toggleFollow(memberId: number | string): Promise<boolean> {
  const key = String(memberId)
  if (underWay.has(key) || justAnswered(key)) return false
  underWay.add(key)
  const fields = { member_id: memberId }
  const res = await $http<{ status: number }>(apis.centerFollowAction, fields, { type: 'post' })
  const isLost = res?.code === undefined
  const status = isLost ? await quietly(() => askFollow(memberId)) : recordOf(res)?.status
  underWay.delete(key)
  if (status === undefined) return false
  note(key, status)
  return !isLost
}

/** Whether the server has it that the user follows a person. */
async function askFollow(member_id: number | string) {
  const answer = recordOf(await $http<{ info?: { follow_status?: number } }>(apis.otherPerson, { member_id }))
  return answer?.info?.follow_status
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
