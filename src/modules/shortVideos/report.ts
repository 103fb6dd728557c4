import { $http, apis, recordOf } from '@/request/api'

/**
 * Sends the user's complaint about a short video or a teacher. The server has no endpoint for such complaints, so the
 * text is sent as feedback. Returns whether the server has accepted it.
 */
export async function report(content: string): Promise<boolean> {
  const answer = recordOf(await $http<{ lists?: { type: number }[] }>(apis.centerFeedback))
  const type = answer?.lists?.[0]?.type
  if (type === undefined) return false
  const res = await $http(apis.centerFeedback, { type, content }, { type: 'post' })
  return res?.code === 1
}
