import { $http, apis } from '@/request/api'

/** Whether the user follows the official account; undefined when the request failed. */
export async function followsAccount(request = $http): Promise<boolean | undefined> {
  const res = await request<{ subscribe?: number | string | null } | null>(
    apis.wechatIsFollow,
    {},
    { type: 'post' },
  )
  const subscribe = res?.code === 1 ? res.data?.subscribe : undefined
  return subscribe === undefined || subscribe === null ? undefined : Number(subscribe) !== 0
}
