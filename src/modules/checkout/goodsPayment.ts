import { $http, $quiet, apis, type Http, recordOf } from '@/request/api'
import { hideToast } from '@/runtime/feedback'
import type { Page } from '@/runtime/page'
import { replace, topPage } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'
import { type PayMethod, wechatPay } from './payMethods'
import { pay } from './payment'

/** An order of goods that the user wants to pay, and how much it costs. */
export interface PayOrderInfo {
  order_no: string
  pay_amount: string | number
  /** When the order was made, in Unix seconds. */
  create_time: number
  /** Whether the order is paid. 1: yes, 0: not yet */
  pay_status: number
  yxb_status: boolean | number
}

interface PaidOrder {
  order_id: number | string
  /** If nothing is left to pay, the server sends neither the order's number nor its price. */
  order_no?: number | string
  pay_amount?: number | string
}

/** Asks the server how much an order costs. `path`: the endpoint that tells this, and later also takes the payment. */
export const askForPayment = async (path: string, order_id: unknown, request: Http) =>
  recordOf(await request<{ info?: PayOrderInfo }>(path, { order_id }))?.info

/** Lets the user pay for an order of goods that they have already placed. */
export const payOrder = (
  path: string,
  fields: { order_id: unknown; pay_type?: PayMethod['payType'] },
  due: string | number,
  method = wechatPay,
) =>
  pay({
    offer: [path, fields.order_id],
    method,
    due: String(due),
    async post() {
      const res = await $http<{ prepay?: unknown }>(path, fields, { type: 'post' })
      if (res?.code !== 1) return res
      // `pay` needs a `type`, which the server doesn't send here. 1: the payment service still has to take the money.
      // 2: the user has paid with coins, so nothing is left to pay.
      return { ...res, data: { type: method.service ? 1 : 2, prepay: res.data?.prepay } }
    },
    askForCoins: false,
    cancelledText: '支付失败！',
  })

/** The page that thanks the user for a paid order of goods. */
export const paidPage = '/pages/pay_result/pay_result'

/**
 * Opens the page that thanks the user for a paid order of goods. If they have left `page`, where they paid, nothing
 * opens: the list of orders shows that the order is paid.
 */
export function showPaid(page: Page, { order_id, order_no, pay_amount }: PaidOrder) {
  if (page !== topPage()) return
  // The order may be paid although the last try to pay seemed to fail, for example because the phone called the payment
  // cancelled. The error message of this try may still be on screen.
  hideToast()
  $quiet(apis.product_pay_success, { order_id })
  replace(buildUrl(paidPage, { order_id, order_no, price: pay_amount }))
}
