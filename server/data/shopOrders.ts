import { atStart, type Call, refuse, success } from '../answers'
import type { User } from '../users'
import type { addressesOf } from './addresses'
import { claimedCoupons } from './coupons'
import { type Basket, deduct, inYuan, preparePayment, tooFewCoins, wrongDeduction } from './orders'

export interface ShopLine {
  id: number
  cover_img: string
  title: string
  /** 0: nothing that is sent */
  inventory_num: number
  spec_id: number | string
  spec_name: string
  price: string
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
  /** What was reserved can be sold again. */
  release: () => void
}

interface ShopOrder extends Parcel {
  id: number
  user: User
  order_no: string
  remark: string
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
  state: 'open' | 'paid' | 'cancelled'
}

const payable = 1800
const orders: ShopOrder[] = []

atStart(() => {
  orders.length = 0
})

const seconds = () => Math.round(Date.now() / 1000)

export const shopOrdersOf = (user: User) => orders.filter(order => order.user === user)

/** Keeps an order, unpaid for half an hour at most. What it deducts is set aside meanwhile. */
export function keepOrder(user: User, parcel: Parcel, fields: Record<string, any>) {
  const deducted = deduct(user, parcel.basket, fields)
  if (!deducted) {
    parcel.release()
    return wrongDeduction
  }
  const id = 90_001 + orders.length
  const order: ShopOrder = {
    ...parcel,
    ...deducted,
    id,
    user,
    order_no: `2027${id}`,
    // The address book may change before the parcel is sent.
    address: parcel.address && { ...parcel.address },
    remark: String(fields.remark ?? ''),
    coins: 0,
    create_time: seconds(),
    state: 'open',
  }
  orders.push(order)
  user.points -= order.points
  user.balance -= order.balance
  for (const coupon of parcel.basket.coupons.used) claimedCoupons(user).set(coupon.id, 'used')
  if (!order.due) settle(order)
  else setTimeout(() => cancelOrder(order), 1000 * payable).unref()
  return success({ order_id: id, type: order.due ? 1 : 2 })
}

/** Gives back what an unpaid order has set aside; false: it is past that. */
export function cancelOrder(order: ShopOrder): boolean {
  if (order.state !== 'open' || !orders.includes(order)) return false
  const { user, points, balance, basket } = order
  order.state = 'cancelled'
  user.points += points
  user.balance += balance
  for (const { id } of basket.coupons.used) claimedCoupons(user).set(id, 'open')
  order.release()
  return true
}

function settle(order: ShopOrder) {
  if (order.state !== 'open') return
  order.state = 'paid'
  order.pay_time = seconds()
  order.basket.deliver()
}

/** Tells an order (GET) and prepares its payment (POST). */
export const orderPayment =
  (shop: ShopOrder['shop']) =>
  ({ user, fields, request }: Call) => {
    const order = shopOrdersOf(user).find(({ id }) => id === Number(fields.order_id))
    if (order?.shop !== shop) return refuse('订单不存在')
    const { order_no, due, create_time, state } = order
    if (request.method !== 'POST') {
      return success({
        info: {
          order_no,
          pay_amount: inYuan(due),
          create_time,
          pay_status: state === 'paid' ? 1 : 0,
          yxb_status: user.coins > 0,
        },
      })
    }
    if (state === 'paid') return refuse('订单已支付，请勿重复支付')
    if (state === 'cancelled' || create_time + payable <= seconds()) return refuse('订单已超时，请重新下单')
    const payType = Number(fields.pay_type)
    if (payType !== 2) return success({ prepay: preparePayment(payType, order_no, () => settle(order)) })
    if (due > 100 * user.coins) return tooFewCoins
    order.coins = due / 100
    user.coins -= order.coins
    settle(order)
    return success()
  }
