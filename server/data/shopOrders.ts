import { atStart, type Call, refuse, success } from '../respond'
import type { User } from '../users'
import type { addressesOf } from './addresses'
import { claimedCoupons } from './coupons'
import { cancelReward, changeBalance, rewardSharer } from './earnings'
import { inYuan } from './money'
import { type Basket, deduct, preparePayment, tooFewCoins } from './orders'
import { changePoints, refundRemark } from './points'

export interface ShopLine {
  id: number
  /** The product of the shop that it is: its reviews stand there. */
  product_id?: number
  cover_img: string
  title: string
  /** 0: nothing that is sent */
  inventory_num: number
  spec_id: number | string
  spec_name: string
  price: string
  /** Its price in points, beside the money. */
  score?: number
  original_price: string
  num: number
  promotion_money: string
}

/** What a checkout of the shop or the points mall is about. */
export interface Parcel {
  shop: 'goods' | 'mall'
  lines: ShopLine[]
  /** None yet, in a preview. */
  address?: ReturnType<typeof addressesOf>[number]
  basket: Basket
  /** Its price in points, beside the money. */
  score?: number
  /** What was reserved can be sold again. */
  release: () => void
}

/** A line of a kept order. */
interface OrderedLine extends ShopLine {
  /** Of this order alone: a review names it. */
  line_id: number
  reviewed?: boolean
}

/** Something on its way. */
export interface Shipment {
  carrier: string
  no: string
  /** In seconds. */
  time: number
}

interface AfterSales {
  reason: string
  explain?: string
  images?: string
  /** Why the shop has refused it. */
  refused?: string
  /** The goods on their way back. */
  parcel?: Shipment
}

/** "asked": the shop looks at a return; "returning": it has agreed. */
export type OrderState =
  | 'open'
  | 'paid'
  | 'sent'
  | 'received'
  | 'cancelled'
  | 'refunding'
  | 'refunded'
  | 'asked'
  | 'returning'
  | 'returned'

export interface ShopOrder extends Parcel {
  lines: OrderedLine[]
  id: number
  user: User
  order_no: string
  remark: string
  /** Whose link the user came by. */
  sharer?: unknown
  /** Worth a cent each. */
  points: number
  /** In yuan, as are the coins. */
  balance: number
  coins: number
  /** In cents. */
  due: number
  /** In seconds. */
  create_time: number
  pay_time?: number
  delivery?: Shipment
  afterSales?: AfterSales
  evaluation_time?: number
  state: OrderState
}

const payable = 1800
const orders: ShopOrder[] = []
let lastId = 0

atStart(() => {
  orders.length = 0
  lastId = 90_000
})

export const nowInSeconds = () => Math.round(Date.now() / 1000)

/** Paid, and the money is still with the shop. */
export const isPaid = ({ state }: ShopOrder) => !['open', 'cancelled', 'refunded', 'returned'].includes(state)

/** The newest first. */
export const shopOrdersOf = (user: User) =>
  orders
    .filter(order => order.user === user)
    .sort((one, other) => other.create_time - one.create_time || other.id - one.id)

export const shopOrderOf = (user: User, id: unknown) =>
  orders.find(order => order.user === user && order.id === Number(id))

/** Takes an order among the kept ones. */
export function addOrder(order: Omit<ShopOrder, 'order_no' | 'lines'> & { lines: ShopLine[] }): ShopOrder {
  const lines = order.lines.map((line, i) => ({ ...line, line_id: 100 * order.id + i + 1 }))
  const kept = { ...order, lines, order_no: `2027${order.id}` }
  orders.push(kept)
  return kept
}

export const removeOrder = (order: ShopOrder) => {
  orders.splice(orders.indexOf(order), 1)
}

/** What the shop does some seconds after it was asked, unless the order has gone another way by then. */
export function shopActs(order: ShopOrder, after: number, act: () => void) {
  const { state } = order
  setTimeout(() => {
    if (order.state === state && orders.includes(order)) act()
  }, 1000 * after).unref()
}

/** What can be reviewed of an order: all lines but those that have been. */
export const linesToReview = ({ state, lines }: ShopOrder) =>
  state === 'received' ? lines.filter(({ reviewed }) => !reviewed) : []

/** Marks a line as reviewed, and its order with the last one. Nothing when it can't be reviewed. */
export function reviewLine(user: User, line_id: unknown): OrderedLine | undefined {
  for (const order of shopOrdersOf(user)) {
    const line = linesToReview(order).find(line => line.line_id === Number(line_id))
    if (!line) continue
    line.reviewed = true
    if (!linesToReview(order).length) order.evaluation_time = nowInSeconds()
    return line
  }
  return undefined
}

/** Points and kind of an order as its pages read them; `deduction_score` has the deducted points among them. */
export const priceRecord = ({ shop, points, score = 0 }: ShopOrder) => ({
  type: shop === 'mall' ? 3 : 2,
  deduction_score: points + score,
})

/** As the pages of an order read it. */
export const lineRecord = ({
  line_id,
  cover_img,
  inventory_num,
  title,
  spec_name,
  price,
  score = 0,
  num,
}: OrderedLine) => ({
  id: line_id,
  img: cover_img,
  unit_type: inventory_num ? 1 : 0,
  title,
  spec_name,
  unit_price: price,
  score,
  buy_num: num,
})

/** Keeps an order, unpaid for half an hour at most. What it deducts is set aside meanwhile. */
export function keepOrder(user: User, parcel: Parcel, fields: Record<string, any>) {
  const { score = 0 } = parcel
  const deducted = deduct(user, parcel.basket, fields, score)
  if ('code' in deducted) {
    parcel.release()
    return deducted
  }
  if (score > user.points) {
    parcel.release()
    return refuse('积分不足')
  }
  const order = addOrder({
    ...parcel,
    ...deducted,
    id: ++lastId,
    user,
    // The address book may change before the parcel is sent.
    address: parcel.address && { ...parcel.address },
    remark: String(fields.remark ?? ''),
    sharer: fields.mid,
    coins: 0,
    create_time: nowInSeconds(),
    state: 'open',
  })
  changePoints(user, -(order.points + score), `${score ? '兑换商品' : '下单抵扣'}：${order.lines[0]!.title}`)
  changeBalance(user, -order.balance, `下单抵扣：${order.lines[0]!.title}`)
  for (const coupon of parcel.basket.coupons.used) claimedCoupons(user).set(coupon.id, 'used')
  if (!order.due) settle(order)
  else setTimeout(() => cancelOrder(order), 1000 * payable).unref()
  return success({ order_id: order.id, type: order.due ? 1 : 2 })
}

/** Gives back what was paid or set aside for an order, and its goods to the shop. */
export function giveBack(order: ShopOrder) {
  const { user, lines, basket, points, score = 0, balance, coins, order_no, release } = order
  changePoints(user, points + score, `${refundRemark}：${lines[0]!.title}`)
  changeBalance(user, balance, `退回红包：${lines[0]!.title}`, 'returned')
  cancelReward(order_no)
  user.coins += coins
  for (const { id } of basket.coupons.used) claimedCoupons(user).set(id, 'open')
  release()
}

/** Gives back what an unpaid order has set aside; false: it is past that. */
export function cancelOrder(order: ShopOrder): boolean {
  if (order.state !== 'open' || !orders.includes(order)) return false
  order.state = 'cancelled'
  giveBack(order)
  return true
}

function settle(order: ShopOrder) {
  if (order.state !== 'open') return
  order.state = 'paid'
  order.pay_time = nowInSeconds()
  order.basket.deliver()
  rewardSharer(order.sharer, order.user, order.order_no, order.lines[0]!)
}

/** Tells an order (GET) and prepares its payment (POST). */
export const orderPayment =
  (shop: ShopOrder['shop']) =>
  ({ user, fields, request }: Call) => {
    const order = shopOrderOf(user, fields.order_id)
    if (order?.shop !== shop) return refuse('订单不存在')
    const { order_no, due, create_time, pay_time, state } = order
    if (request.method !== 'POST') {
      return success({
        info: {
          order_no,
          pay_amount: inYuan(due),
          create_time,
          pay_status: pay_time ? 1 : 0,
          yxb_status: user.coins > 0,
        },
      })
    }
    if (pay_time) return refuse('订单已支付，请勿重复支付')
    if (state === 'cancelled' || create_time + payable <= nowInSeconds())
      return refuse('订单已超时，请重新下单')
    const payType = Number(fields.pay_type)
    if (payType !== 2) return success({ prepay: preparePayment(payType, order_no, () => settle(order)) })
    if (due > 100 * user.coins) return tooFewCoins
    order.coins = due / 100
    user.coins -= order.coins
    settle(order)
    return success()
  }
