import { pointsPrice } from '@/modules/mall/price'
import { apis } from '@/request/api'
import { yuan } from '@/utils/money'

export interface OrderKind {
  /**
   * Whether the order is from the points mall, where a part of the price may be paid in points. 3: yes, all else: no
   */
  type?: number
}

export const isOfMall = ({ type }: OrderKind) => type === 3

/** The endpoint that takes an order's payment. */
export const paymentPath = (order: OrderKind) =>
  isOfMall(order) ? apis.integralOrderPay : apis.productOrderPay

/** Whether the user pays a part of the price in points. */
export const takesPoints = (order: OrderKind, score = 0) => isOfMall(order) && Number(score) > 0

/** An order's price as plain text. Where it should stand out, use `OrderPrice`. */
export const priceText = (order: OrderKind, money: string | number, score = 0) =>
  takesPoints(order, score) ? pointsPrice(score, money) : yuan(money)

/**
 * The state of an order. For a completed order, the server sends status 3 to the page of the order. To lists, it sends
 * 30 instead, or 31 once the user has reviewed the order.
 */
export interface OrderStatus {
  /** How far the order is: 0 unpaid, 1 paid, 2 sent, 3 completed, 4 cancelled, 5 refund or return, under way or done */
  status: number
  /**
   * How far a refund or return is (`status` 5): 0 refunding, 1 refunded, 2 under review, 3 being returned, 4 returned
   */
  refund_status?: number
  evaluation_status?: number
}

export type OrderAct =
  | 'open'
  | 'pay'
  | 'cancel'
  | 'remind'
  | 'refund'
  | 'return'
  | 'parcel'
  | 'receive'
  | 'review'
  | 'delete'
  | 'waybill'
  | 'returnParcel'

interface OrderButton {
  act: OrderAct
  name: string
  /** Highlights the button that the user most likely needs: "filled" if it starts a payment, otherwise "main". */
  look?: 'main' | 'filled'
}

const receive: OrderButton = { act: 'receive', name: '确认收货', look: 'main' }
const review: OrderButton = { act: 'review', name: '去评价', look: 'main' }
const remove: OrderButton = { act: 'delete', name: '删除订单' }
const returnParcel: OrderButton = { act: 'returnParcel', name: '查看物流' }

type Buttons = Record<'list' | 'detail', OrderButton[]>

const over: Buttons = { list: [remove], detail: [remove] }

/**
 * The buttons of an order. The key is the `status` that the order has in lists; for a refund or return, it is
 * `status/refund_status`, like "5/1".
 */
const buttons: Record<string, Buttons> = {
  0: {
    list: [{ act: 'open', name: '去支付', look: 'main' }],
    detail: [
      { act: 'cancel', name: '取消订单' },
      { act: 'pay', name: '立即支付', look: 'filled' },
    ],
  },
  1: {
    list: [{ act: 'refund', name: '申请退款' }],
    detail: [{ act: 'remind', name: '提醒发货' }],
  },
  2: {
    list: [{ act: 'return', name: '申请退货' }, { act: 'parcel', name: '查看物流' }, receive],
    detail: [receive],
  },
  30: { list: [remove, review], detail: [review] },
  31: { list: [remove], detail: [] },
  4: over,
  '5/1': over,
  '5/3': { list: [returnParcel], detail: [{ act: 'waybill', name: '退货单号' }, returnParcel] },
  '5/4': over,
}

/** The buttons that an order has in a list of orders (`place`: 'list') or on its own page ('detail'). */
export function orderButtons(
  { status, refund_status, evaluation_status }: OrderStatus,
  place: keyof Buttons,
): OrderButton[] {
  let code = String(status)
  if (status === 3) code = evaluation_status === 0 ? '30' : '31'
  if (status === 5) code = `5/${refund_status}`
  return buttons[code]?.[place] ?? []
}

/** For the buttons of an order that open a page: the address of this page. The order's id is appended to it. */
export const orderPages: Partial<Record<OrderAct, string>> = {
  open: '/pages/order/order_detail?id=',
  refund: '/pages/order/order_refuse?type=1&id=',
  return: '/pages/order/order_refuse?type=2&id=',
  parcel: '/pages/order/order_logistics?id=',
  returnParcel: '/pages/order/order_logistics?type=2&id=',
  waybill: '/pages/order/order_refuse_logistics?id=',
  review: '/pages/order/order_evaluation?id=',
}
