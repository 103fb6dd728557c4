import { atStart, refuse, success } from '../respond'
import type { User } from '../users'
import { type Coupon, claimedCoupons, mayUseAll } from './coupons'
import { changeBalance, confirmReward, rewardSharer, type Sold } from './earnings'
import { inYuan } from './money'
import { changePoints } from './points'

/** What is being bought; amounts in cents. */
export interface Basket {
  total: number
  promotion: number
  /** Discount for members. */
  vip: number
  /** Postage. The user's balance can't be used for it. */
  freight?: number
  /** The least that is left to pay, even when points and balance cover the whole price. */
  least?: number
  coupons: { used: Coupon[]; money: number }
  /** The product, if the user who shared it gets a reward for this purchase. */
  sold?: Sold
  /** Runs once the order is paid, and gives the user what was bought. */
  deliver: () => void
}

/** A basket without discounts and coupons. */
export const plainBasket = (total: number, deliver: () => void): Basket => ({
  total,
  promotion: 0,
  vip: 0,
  coupons: { used: [], money: 0 },
  deliver,
})

interface Order {
  order_id: number
  user: User
  order_no: string
  pay_amount: string
}

const orders: Order[] = []

/** What to do once the payment service reports a payment, by the payment's key (see `keyOf`). */
const awaited = new Map<unknown, () => void>()
/** Keys of the payments that were made. */
const taken = new Set<unknown>()

atStart(() => {
  orders.length = 0
  awaited.clear()
  taken.clear()
})

export const orderOf = (user: User, id: unknown) =>
  orders.find(order => order.user === user && order.order_id === Number(id))

const finalPrice = (user: User, { total, promotion, vip, freight = 0, coupons }: Basket) =>
  total - promotion - (user.level ? vip : 0) - coupons.money + freight

/** The prices that a checkout shows before the order. The order itself is charged by the same figures. */
export function previewOf(user: User, basket: Basket) {
  const { total, promotion, vip, freight = 0, coupons } = basket
  const price = finalPrice(user, basket)
  const points = usablePoints(user, basket)
  return {
    info: {
      total_price: inYuan(total),
      final_price: inYuan(price),
      freight_price: inYuan(freight),
      promotion_money: inYuan(promotion),
      vip_status: user.level ? 1 : 0,
      vip_money: inYuan(vip),
      coupon_money: inYuan(coupons.money),
      mc_ids: coupons.used.map(({ id }) => id).join(','),
      deduction_price: inYuan(points),
      deduction_score: points,
      integral: user.points,
      member_money: user.balance.toFixed(2),
      save_money: inYuan(total + freight - price),
      exchange_desc: '<p>100积分可抵扣1元，下单时一次抵扣。</p><p>订单取消或退款后，抵扣的积分会退回。</p>',
      coin_rule: '<p>余额按整数抵扣，不能超过商品金额。</p><p>余额来自邀请好友获得的红包。</p>',
      yxb_status: user.coins > 0,
    },
    coupons: coupons.used,
    rights: ['全场课程享会员价', '会员专属题库', '专属辅导老师', '每月模考免费参加'],
  }
}

/** Identifies a payment: by `package` for WeChat, by the whole text for Alipay. */
const keyOf = (prepay: any) => prepay?.package ?? prepay

/**
 * Makes the data that the app hands to the payment service. `settle` runs once the service has reported the payment.
 */
export function preparePayment(payType: number, order_no: string, settle: () => void): unknown {
  const prepay =
    payType === 3
      ? `app_id=sample&out_trade_no=${order_no}&sign=sample`
      : {
          timeStamp: 1_790_000_000,
          nonceStr: 'sample',
          package: `prepay_id=${order_no}`,
          signType: 'MD5',
          paySign: 'sample',
          appId: 'sample',
        }
  awaited.set(keyOf(prepay), settle)
  return prepay
}

/**
 * Plays the payment service, which reports to the server that an order was paid, at once or `delay` seconds later.
 * False when the payment is unknown or was made before.
 */
export function paymentReported(prepay: unknown, delay = 0): boolean {
  const key = keyOf(prepay)
  const settle = awaited.get(key)
  if (!settle || taken.has(key)) return false
  taken.add(key)
  if (delay) setTimeout(settle, 1000 * delay).unref()
  else settle()
  return true
}

/**
 * How many points the user can spend to lower the price, by a cent each. `score` is the order's own price in points,
 * which has to be left over.
 */
export const usablePoints = (user: User, basket: Basket, score = 0) =>
  Math.max(0, Math.min(user.points - score, finalPrice(user, basket)))

/**
 * Takes points and whole yuan of the balance off an order's price. Refuses when a coupon or the balance no longer
 * allows the price that the user saw.
 */
export function deduct(user: User, basket: Basket, fields: Record<string, any>, score?: number) {
  if (!mayUseAll(user, fields.mc_ids)) return refuse('优惠券已失效，请返回重新下单')
  const price = finalPrice(user, basket)
  const points = Number(fields.type) === 1 ? usablePoints(user, basket, score) : 0
  const balance = Number(fields.coin_num || 0)
  const limit = Math.min(100 * user.balance, price - (basket.freight ?? 0) - points)
  if (!Number.isInteger(balance) || balance < 0 || (balance && 100 * balance > limit))
    return refuse('余额抵扣金额有误，请重新填写')
  return { points, balance, due: Math.max(price - points - 100 * balance, basket.least ?? 0) }
}

export const tooFewCoins = refuse('医学币不足，请先充值')

/**
 * Takes an order. It is settled at once when nothing is left to pay or coins pay for it, otherwise when its payment is
 * reported. Points, balance, coins and coupons are only spent when it is settled.
 */
function takeOrder(user: User, basket: Basket, fields: Record<string, any>) {
  const deducted = deduct(user, basket, fields)
  if ('code' in deducted) return deducted
  const { points, balance, due } = deducted
  const payType = Number(fields.pay_type)
  const coins = payType === 2 ? due / 100 : 0
  if (coins > user.coins) return tooFewCoins

  const order_id = 70_001 + orders.length
  const order_no = `2027${order_id}`
  orders.push({ order_id, user, order_no, pay_amount: inYuan(due) })
  const settle = () => {
    changePoints(user, -points, '下单抵扣')
    changeBalance(user, -balance, basket.sold ? `下单抵扣：${basket.sold.title}` : '下单抵扣')
    user.coins -= coins
    for (const { id } of basket.coupons.used) claimedCoupons(user).set(id, 'used')
    basket.deliver()
    if (basket.sold) rewardSharer(fields.mid, user, order_no, basket.sold)
    confirmReward(order_no)
  }
  if (due && payType !== 2) return { order_id, prepay: preparePayment(payType, order_no, settle) }
  settle()
  return { order_id }
}

/** Takes an order for checkouts that open the order's page afterwards, and so need its id. */
export function placeOrder(user: User, basket: Basket, fields: Record<string, any>) {
  const order = takeOrder(user, basket, fields)
  return 'code' in order ? order : success({ ...order, type: order.prepay ? 1 : 2 })
}

/** Takes an order for all other purchases. The app only gets the data for the payment, not the order's id. */
export function sell(user: User, basket: Basket, fields: Record<string, any> = { pay_type: 1 }) {
  const order = takeOrder(user, basket, fields)
  if ('code' in order) return order
  const { prepay } = order
  return success(prepay ? { prepay } : { type: 2 })
}
