import { afterPayment, pay, paying, wechatPay } from '@/modules/checkout/payment'
import { insideApp, postToHost } from '@/platform/webView'
import { $http } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'

/**
 * Orders on a campaign page, paid here or by the app around it; `after` follows a payment by `wait` ms: mostly
 * `loadAfter(0)`. Until then nothing else can be ordered.
 */
export function useCampaignOrder(after = () => {}, wait = 2000) {
  const page = usePage()

  async function post(path: string, fields: Record<string, unknown>) {
    const endLoading = page.showLoading()
    const res = await $http(path, fields, { type: 'post' }, path.startsWith('act/'))
    endLoading()
    return res
  }

  /** true: paid here */
  async function order(path: string, fields: Record<string, unknown>): Promise<boolean> {
    if (insideApp()) {
      postToHost('活动内购买', { ...fields, api: path, root: path.startsWith('act/') })
      return false
    }
    const paid = await pay({ method: wechatPay, post: () => post(path, fields), cancelled: '取消支付！' })
    if (!paid) return false
    msg('支付成功！')
    afterPayment(wait, after)
    return true
  }

  return { busy: paying, order }
}
