import { shallowReactive } from 'vue'
import { $http, $quiet, apis, recordOf } from '@/request/api'
import { withdrawFailure } from '@/request/core'

const underWay = shallowReactive(new Set<string>())

/** Whether a request to follow or unfollow this person is on its way. */
export const isAwaited = (memberId: number | string) => underWay.has(String(memberId))

/**
 * The people whom the user has followed or unfollowed since the app started. `status` tells whether the user follows
 * the person now, `moment` is the value of `count` after the latest change.
 */
const outcomes = shallowReactive(new Map<string, { status: number; moment: number }>())
let count = 0

/**
 * How often the user has followed or unfollowed somebody so far. A page reads this number before it requests a list of
 * people, because the list may lack all changes that the user makes after that.
 */
export const followMoment = () => count

/**
 * Whether the user has followed (1) or unfollowed (0) the person since `moment`, an earlier result of `followMoment()`.
 * If the user has done neither, the result is undefined.
 */
export function followedSince(memberId: number | string, moment: number) {
  const outcome = outcomes.get(String(memberId))
  return outcome && outcome.moment > moment ? outcome.status : undefined
}

function keepOutcome(memberId: string, status: number) {
  outcomes.set(memberId, { status, moment: ++count })
}

/**
 * Follows a person, or unfollows them if the server says that the user follows them. `followed`, the state on screen,
 * only helps to find out the result if the server's answer is lost. Does nothing while an earlier request for the same
 * person is on its way. Resolves to true only if the server has confirmed the change by its answer.
 */
export async function toggleFollow(memberId: number | string, followed: boolean): Promise<boolean> {
  const key = String(memberId)
  if (underWay.has(key)) return false
  underWay.add(key)
  const fields = { member_id: memberId }
  const res = await $http<{ status: number }>(apis.centerFollowAction, fields, { type: 'post' })
  const isLost = res?.code === undefined
  const status = isLost ? await askFollow(memberId) : recordOf(res)?.status
  underWay.delete(key)
  if (status === undefined) return false
  if (isLost && !status === followed) withdrawFailure()
  keepOutcome(key, status)
  return !isLost
}

/** Asks the server whether the user follows a person. */
async function askFollow(member_id: number | string) {
  const answer = recordOf(
    await $quiet<{ info?: { follow_status?: number } }>(apis.otherPerson, { member_id }),
  )
  return answer?.info?.follow_status
}

/**
 * Follows several people at once, except those for whom a request is still on its way. Resolves to whether it worked.
 */
export async function followAll(memberIds: number[]): Promise<boolean> {
  const keys = memberIds.map(String).filter(key => !underWay.has(key))
  if (!keys.length) return false
  for (const key of keys) underWay.add(key)
  const res = await $http(apis.messageFollowPatch, { ids: keys.join(',') }, { type: 'post' })
  for (const key of keys) underWay.delete(key)
  if (res?.code !== 1) return false
  for (const key of keys) keepOutcome(key, 1)
  return true
}
