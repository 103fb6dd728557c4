import { $http, apis, recordOf } from '@/request/api'

/** Tells the staff of a video or teacher, as feedback: there is no other way for reports. Whether it arrived. */
export async function report(content: string): Promise<boolean> {
  const answer = recordOf(await $http<{ lists?: { type: number }[] }>(apis.centerFeedback))
  const type = answer?.lists?.[0]?.type
  if (type === undefined) return false
  const res = await $http(apis.centerFeedback, { type, content }, { type: 'post' })
  return res?.code === 1
}
