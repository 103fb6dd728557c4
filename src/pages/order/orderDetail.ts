import type { OrderKind, OrderStatus } from '@/modules/orders/orders'

type Money = string | number

export interface OrderInfo extends OrderStatus, OrderKind {
  id: number
  /** Another id of the order, used only in the link to the page with the payment's result. */
  order_id: number | string
  order_no: string | number
  contact_name: string
  contact_mobile: string | number
  contact_address: string
  /** Present once the order was sent. */
  delivery_time?: string
  delivery_name?: string
  delivery_no?: string | number
  remark?: string | number
  create_time: string
  evaluation_time?: string
  /** Price of the goods in money. In the points mall, `score` is their price in points. */
  amount: Money
  score?: number
  freight_money: Money
  promotion_money?: Money
  deduction_money?: Money
  coupon_money?: Money
  /** All points paid, including those that lowered the price in money. */
  deduction_score?: number
  pay_amount: Money
}

interface OrderedLine {
  id: number
  img: string
  /** 1: goods that are sent by post */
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
