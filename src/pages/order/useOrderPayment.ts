import { edition } from '@/config/edition'
import { afterPayment, type CheckoutResult, pay, wechatPay } from '@/modules/checkout/payment'
import { wechatAnswered } from '@/platform/wechat'
import { $http, apis } from '@/request/api'
import { usePage } from '@/runtime/page'
import { push, replace, topPage } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'
import { within } from '@/utils/clock'
import type { OrderInfo } from './orderDetail'

/** Pays a waiting order: the app has a page for that, WeChat's browser pays where one is. */
export function useOrderPayment() {
  const page = usePage()
  /** Links from outside may ask for the payment at once. */
  let begins = page.query.pay === '1'

  async function payOrder({ id, type, order_id, order_no, pay_amount }: OrderInfo) {
    const ofMall = type === 3
    if (edition() === 'app')
      return push(`${ofMall ? '/pages/integral/pay' : '/pages/goods/pay'}?order_id=${id}`)
    const path = ofMall ? apis.integralOrderPay : apis.productOrderPay
    const paid = await pay({
      method: wechatPay,
      post: () => $http<CheckoutResult>(path, { order_id: id }, { type: 'post' }),
      paidInFull: () => false,
      cancelled: '支付失败！',
    })
    if (!paid) return
    afterPayment(0, () => {
      if (page !== topPage()) return
      replace(buildUrl('/pages/pay_result/pay_result', { order_id, order_no, price: pay_amount }))
    })
  }

  /** Once a visit, and only for an order that waits for it. */
  async function payByItself(order: OrderInfo) {
    if (!begins || order.status !== 0 || page !== topPage()) return
    begins = false
    await within(5000, wechatAnswered())
    if (page === topPage()) payOrder(order)
  }

  return { payOrder, payByItself }
}
