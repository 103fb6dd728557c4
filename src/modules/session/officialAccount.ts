import { $http, apis, recordOf } from '@/request/api'

/** Whether the user follows the app's official account in WeChat; undefined when the request failed. */
export async function followsAccount(request = $http): Promise<boolean | undefined> {
  const res = await request<{ subscribe?: number }>(apis.wechatIsFollow, {}, { type: 'post' })
  const subscribe = recordOf(res)?.subscribe
  return subscribe === undefined ? undefined : !!subscribe
}
