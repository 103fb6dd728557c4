import { edition } from '@/config/edition'
import { wechatPay } from '@/modules/checkout/payMethods'
import { afterPayment, type CheckoutResult, pay } from '@/modules/checkout/payment'
import { isOfMall } from '@/modules/orders/orders'
import { wechatAnswered } from '@/platform/wechat'
import { $http, apis, recordOf } from '@/request/api'
import { usePage } from '@/runtime/page'
import { push, replace, topPage } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'
import { within } from '@/utils/clock'
import type { OrderInfo } from './orderDetail'

/** Pays an unpaid order: the app on a page of its own, WeChat's browser without leaving this one. */
export function useOrderPayment() {
  const page = usePage()
  /** The link wants the payment to begin at once. */
  let isAsked = page.query.pay === '1'

  async function payOrder(order: OrderInfo) {
    const { id, order_id, order_no, pay_amount } = order
    const ofMall = isOfMall(order)
    if (edition() === 'app')
      return push(`${ofMall ? '/pages/integral/pay' : '/pages/goods/pay'}?order_id=${id}`)
    const path = ofMall ? apis.integralOrderPay : apis.productOrderPay
    const paid = await pay({
      offer: [path, id],
      fields: { order_id: id },
      isPaid: async () =>
        recordOf(await $http<{ info?: { pay_status: number } }>(path, { order_id: id }, { quiet: true }))
          ?.info?.pay_status === 1,
      method: wechatPay,
      post: fields => $http<CheckoutResult>(path, fields, { type: 'post' }),
      paidInFull: () => false,
      cancelledText: '支付失败！',
    })
    if (!paid) return
    afterPayment(0, () => {
      if (page !== topPage()) return
      replace(buildUrl('/pages/pay_result/pay_result', { order_id, order_no, price: pay_amount }))
    })
  }

  /** Begins the payment that the link asks for: once a visit, and only for an unpaid order. */
  async function payIfAsked(order: OrderInfo) {
    if (!isAsked || order.status !== 0 || page !== topPage()) return
    isAsked = false
    await within(5000, wechatAnswered())
    if (page === topPage()) payOrder(order)
  }

  return { payOrder, payIfAsked }
}
