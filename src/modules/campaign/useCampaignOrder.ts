import { insideApp } from '@/config/edition'
import type { Offer } from '@/modules/checkout/offers'
import { wechatPay } from '@/modules/checkout/payMethods'
import { afterPayment, pay, paying } from '@/modules/checkout/payment'
import { postToHost } from '@/platform/webView'
import { $http, isCampaignPath } from '@/request/api'
import type { Fields } from '@/request/core'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'

interface Options {
  /** Called `wait` ms after a payment, usually to load the page again. Until then, nothing else can be ordered. */
  after?: () => void
  wait?: number
}

/**
 * Lets the user order and pay on a campaign page. If the phone app shows this page in a frame, the page leaves the
 * order and the payment to the app.
 */
export function useCampaignOrder({ after = () => {}, wait = 2000 }: Options = {}) {
  const page = usePage()

  /**
   * Sends an order to the endpoint `path`. `offer` names the product if it is also sold outside the campaign. Returns
   * whether the order was paid on this page. If the phone app shows the page in a web view, that is always false,
   * because the app itself then takes the payment.
   */
  async function order(path: string, fields: Fields, offer?: Offer): Promise<boolean> {
    if (insideApp()) {
      postToHost('活动内购买', {
        ...fields,
        api: path,
        root: isCampaignPath(path),
        offer,
      })
      return false
    }
    const paid = await pay({
      offer: offer ?? [path, fields.id, fields.val_id],
      method: wechatPay,
      async post() {
        const endLoading = page.showLoading()
        const res = await $http(path, fields, { type: 'post' })
        endLoading()
        return res
      },
      cancelledText: '取消支付！',
    })
    if (!paid) return false
    msg('支付成功！')
    afterPayment(wait, after)
    return true
  }

  return { busy: paying, order }
}
