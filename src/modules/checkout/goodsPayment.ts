import { $http, $quiet, apis, type Http, recordOf } from '@/request/api'
import { hideToast } from '@/runtime/feedback'
import type { Page } from '@/runtime/page'
import { replace, topPage } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'
import { type PayMethod, wechatPay } from './payMethods'
import { pay } from './payment'

/** What is to be paid for an order of goods. */
export interface PayOrderInfo {
  order_no: string
  pay_amount: string | number
  /** In seconds. */
  create_time: number
  /** 1: paid */
  pay_status: number
  yxb_status: boolean | number
}

interface PaidOrder {
  order_id: number | string
  /** Orders with nothing left to pay come without number and price. */
  order_no?: number | string
  pay_amount?: number | string
}

/** `path`: the endpoint that tells what is to be paid, and takes the payment. */
export const askForPayment = async (path: string, order_id: unknown, request: Http) =>
  recordOf(await request<{ info?: PayOrderInfo }>(path, { order_id }))?.info

/** Pays an order of goods that was made before. */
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
      // This endpoint answers no type. Coins are taken at once, so that nothing is left to pay.
      return { ...res, data: { type: method.service ? 1 : 2, prepay: res.data?.prepay } }
    },
    askForCoins: false,
    cancelledText: '支付失败！',
  })

/** Thanks for a paid order of goods. */
export const paidPage = '/pages/pay_result/pay_result'

/** What follows a paid order of goods. Who has left its page finds it in the list of orders. */
export function showPaid(page: Page, { order_id, order_no, pay_amount }: PaidOrder) {
  if (page !== topPage()) return
  // A try that found the order paid may have ended as a failure.
  hideToast()
  $quiet(apis.product_pay_success, { order_id })
  replace(buildUrl(paidPage, { order_id, order_no, price: pay_amount }))
}
