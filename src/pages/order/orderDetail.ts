import type { OrderKind, OrderStatus } from '@/modules/orders/orders'

type Money = string | number

export interface OrderInfo extends OrderStatus, OrderKind {
  id: number
  /** A second id of the order. Only `showPaid` needs it. */
  order_id: number | string
  order_no: string | number
  contact_name: string
  contact_mobile: string | number
  contact_address: string
  /** When the shop sent the goods. Missing until then. */
  delivery_time?: string
  delivery_name?: string
  delivery_no?: string | number
  remark?: string | number
  create_time: string
  evaluation_time?: string
  /** What the goods cost in money. In the points mall they also cost points (`score`). */
  amount: Money
  score?: number
  freight_money: Money
  promotion_money?: Money
  deduction_money?: Money
  coupon_money?: Money
  /** All points that the user paid, including those that were exchanged for a discount (`deduction_money`). */
  deduction_score?: number
  pay_amount: Money
}

interface OrderedLine {
  id: number
  img: string
  /** 1: the product is sent by post, else: it isn't, like a course. */
  unit_type: number
  title: string
  spec_name?: string
  unit_price: Money
  score?: number
  buy_num: number
}

interface RefundInfo {
  refund_reason?: string
  refuse_reason?: string
  refund_no?: string | number
  refund_name?: string
}

export interface OrderDetail {
  info: OrderInfo
  lists?: OrderedLine[]
  refund?: RefundInfo | null
}
