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
  /** Whether the link still asks for the payment to begin at once. */
  let isAsked = page.query.pay === '1'

  async function pay(order: OrderInfo) {
    if (edition() === 'app')
      return push(`${isOfMall(order) ? '/pages/integral/pay' : '/pages/goods/pay'}?order_id=${order.id}`)
    if (await payOrder(paymentPath(order), { order_id: order.id }, order.pay_amount))
      afterPayment(0, () => showPaid(page, order))
  }

  /** Begins the payment that the link asks for: once a visit, and only for an unpaid order. */
  function payIfAsked(order: OrderInfo) {
    if (!isAsked || order.status !== 0 || page !== topPage()) return
    isAsked = false
    pay(order)
  }

  return { pay, payIfAsked }
}
