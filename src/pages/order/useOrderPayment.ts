import { edition } from '@/config/edition'
import { payOrder, showPaid } from '@/modules/checkout/goodsPayment'
import { afterPayment } from '@/modules/checkout/payment'
import { isOfMall, paymentPath } from '@/modules/orders/orders'
import { usePage } from '@/runtime/page'
import { push, topPage } from '@/runtime/stack'
import type { OrderInfo } from './orderDetail'

/** Pays an unpaid order: in the app on a separate payment page, in WeChat's browser without leaving this page. */
export function useOrderPayment() {
  const page = usePage()
  /** Whether the page's link asks for the payment to begin at once. It is set to false once the payment has begun. */
  let isAsked = page.query.pay === '1'

  async function pay(order: OrderInfo) {
    if (edition() === 'app')
      return push(`${isOfMall(order) ? '/pages/integral/pay' : '/pages/goods/pay'}?order_id=${order.id}`)
    if (await payOrder(paymentPath(order), { order_id: order.id }, order.pay_amount))
      afterPayment(0, () => showPaid(page, order))
  }

  /**
   * Begins the payment if the link asks for it and the order is unpaid. This happens only once, so that the payment
   * doesn't begin again when the user comes back to the page.
   */
  function payIfAsked(order: OrderInfo) {
    if (!isAsked || order.status !== 0 || page !== topPage()) return
    isAsked = false
    pay(order)
  }

  return { pay, payIfAsked }
}
