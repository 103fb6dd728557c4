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
  /**
   * The id of the ordered product, under which the buyer's review is saved. It can differ from `id`, which may be the
   * id of a combo or an add-on.
   */
  product_id?: number
  cover_img: string
  title: string
  /** More than 0 if this line of the order is for goods, which are sent by post. 0 for anything else, like a course. */
  inventory_num: number
  spec_id: number | string
  spec_name: string
  price: string
  /** Price in points, on top of the price in money. */
  score?: number
  original_price: string
  num: number
  promotion_money: string
}

/** What a user orders at a checkout of the shop or the points mall. */
export interface Parcel {
  shop: 'goods' | 'mall'
  lines: ShopLine[]
  /** The address to which the order is sent. Missing if the user has none yet and only sees a preview of the prices. */
  address?: ReturnType<typeof addressesOf>[number]
  basket: Basket
  /** Price in points, on top of the price in money. */
  score?: number
  /** Puts the pieces that were set aside for this order back into the stock. */
  release: () => void
}

interface OrderedLine extends ShopLine {
  /** The id of this line of the order. The app sends it along with a review, to tell what the review is about. */
  line_id: number
  reviewed?: boolean
}

/** A parcel that was handed to a carrier. `no` is its tracking number. */
export interface Shipment {
  carrier: string
  no: string
  /** When the carrier got the parcel, in seconds since 1970. */
  time: number
}

interface AfterSales {
  reason: string
  explain?: string
  images?: string
  /** Why the shop refused the user's request for a refund. Missing if the shop hasn't refused. */
  refused?: string
  /** The parcel in which the user sends the goods back. */
  parcel?: Shipment
}

/**
 * How far an order is. "asked" means that the user has asked to return the goods, "returning" that the shop has agreed.
 */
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
  /** Id of the user whose shared link led to this order. */
  sharer?: unknown
  /** How many points the user has spent to lower the price, by a cent each. */
  points: number
  /** The part of the price that is paid from the user's balance, in yuan. `coins` is the part paid with coins. */
  balance: number
  coins: number
  /** What the user has to pay after points and balance are taken off the price, in cents. */
  due: number
  /** When the user placed the order, in seconds since 1970. */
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

/** Whether an order is paid and the money hasn't been given back. */
export const isPaid = ({ state }: ShopOrder) => !['open', 'cancelled', 'refunded', 'returned'].includes(state)

/** A user's orders, the newest first. */
export const shopOrdersOf = (user: User) =>
  orders
    .filter(order => order.user === user)
    .sort((one, other) => other.create_time - one.create_time || other.id - one.id)

export const shopOrderOf = (user: User, id: unknown) =>
  orders.find(order => order.user === user && order.id === Number(id))

/** Saves an order. The order gets its order number, and each of its lines an id. */
export function addOrder(order: Omit<ShopOrder, 'order_no' | 'lines'> & { lines: ShopLine[] }): ShopOrder {
  const lines = order.lines.map((line, i) => ({ ...line, line_id: 100 * order.id + i + 1 }))
  const kept = { ...order, lines, order_no: `2027${order.id}` }
  orders.push(kept)
  return kept
}

export const removeOrder = (order: ShopOrder) => {
  orders.splice(orders.indexOf(order), 1)
}

/**
 * Plays the part of the shop: calls `act` in `after` seconds, for example to send a parcel. Nothing happens if the
 * order's state has changed by then, for example because the user has cancelled.
 */
export function shopActs(order: ShopOrder, after: number, act: () => void) {
  const { state } = order
  setTimeout(() => {
    if (order.state === state && orders.includes(order)) act()
  }, 1000 * after).unref()
}

export const linesToReview = ({ state, lines }: ShopOrder) =>
  state === 'received' ? lines.filter(({ reviewed }) => !reviewed) : []

/**
 * Marks a line of an order as reviewed, and the whole order, too, if no other line is left to review. The result is
 * undefined if the user can't review this line.
 */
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

/**
 * An order's kind (`type`) and all points spent on it (`deduction_score`), for the pages that show the order. Some
 * products cost points as well as money: that is `score`. With further points, the user can lower the price in money:
 * these are `points`.
 */
export const priceRecord = ({ shop, points, score = 0 }: ShopOrder) => ({
  type: shop === 'mall' ? 3 : 2,
  deduction_score: points + score,
})

/** A line of an order, in the form in which the app gets it. */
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

/**
 * Places an order, and cancels it if it isn't paid within half an hour. Points, balance and coupons are taken at once,
 * and come back if it is cancelled.
 */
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
    // A copy, so that the order keeps its address even if the user edits their list of addresses later.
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

/** Takes an order back: the user gets points, balance, coins and coupons back, and the goods return to the stock. */
export function giveBack(order: ShopOrder) {
  const { user, lines, basket, points, score = 0, balance, coins, order_no, release } = order
  changePoints(user, points + score, `${refundRemark}：${lines[0]!.title}`)
  changeBalance(user, balance, `退回红包：${lines[0]!.title}`, 'returned')
  cancelReward(order_no)
  user.coins += coins
  for (const { id } of basket.coupons.used) claimedCoupons(user).set(id, 'open')
  release()
}

/**
 * Cancels an unpaid order, and gives back points, balance and coupons. The result is false if the order is paid or
 * cancelled already.
 */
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

/**
 * Makes the handler for the payment page of an order. A GET request asks for the order's data, a POST request starts
 * the payment.
 */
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
