import { $http, apis, recordOf } from '@/request/api'

/**
 * Reports a video or teacher. There is no endpoint for reports, so the text is sent as feedback. The result says
 * whether it arrived.
 */
export async function report(content: string): Promise<boolean> {
  const answer = recordOf(await $http<{ lists?: { type: number }[] }>(apis.centerFeedback))
  const type = answer?.lists?.[0]?.type
  if (type === undefined) return false
  const res = await $http(apis.centerFeedback, { type, content }, { type: 'post' })
  return res?.code === 1
}
