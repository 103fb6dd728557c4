import { $http, apis, recordOf } from '@/request/api'

interface Followed {
  /** 1: this request made the user a follower */
  type: number
  /** 1: the user follows the person now, 0: not */
  status: number
}

const underWay = new Set<string>()

/** Follows a person or ends it, one request for each at a time; nothing when it didn't work. */
export async function toggleFollow(memberId: number | string): Promise<Followed | undefined> {
  const key = String(memberId)
  if (underWay.has(key)) return undefined
  underWay.add(key)
  const res = await $http<Followed>(apis.centerFollowAction, { member_id: memberId }, { type: 'post' })
  underWay.delete(key)
  return recordOf(res)
}
