import { atStart, refuse, success } from '../respond'
import type { User } from '../users'
import { type Coupon, claimedCoupons, mayUseAll } from './coupons'
import { changeBalance, confirmReward, rewardSharer, type Sold } from './earnings'
import { inYuan } from './money'
import { changePoints } from './points'

/** What a user is about to buy, with all parts of its price. Amounts are in cents. */
export interface Basket {
  total: number
  promotion: number
  /** The discount that only members get. */
  vip: number
  /** The cost of postage. Users can't pay it from their balance. */
  freight?: number
  /** The smallest amount that the user has to pay in money, even if points and balance cover the whole price. */
  least?: number
  coupons: { used: Coupon[]; money: number }
  /**
   * The product that is bought. If the buyer came by another user's link, that user gets a reward for this sale.
   * Missing for purchases that never earn a reward.
   */
  sold?: Sold
  /** Gives the user what was bought. It is called once the order is paid. */
  deliver: () => void
}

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

/** By the key of a payment (see `keyOf`): the function to call once the payment service reports the payment. */
const awaited = new Map<unknown, () => void>()
/** The keys of the payments that were reported already, so that no order is completed twice. */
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

/**
 * The prices that a checkout shows before the user orders. They come from the same functions as the price of the order
 * itself, so that both agree.
 */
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

/** The key that identifies a payment: for WeChat the field `package` of its data, for Alipay the whole data. */
const keyOf = (prepay: any) => prepay?.package ?? prepay

/**
 * Makes the data that the app hands to the payment service. `settle` is called once the service has reported the
 * payment.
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
 * Plays the part of the payment service: reports to the server that a payment was made, at once or `delay` seconds
 * later. The result is false if the payment is unknown or was reported before.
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
 * How many points the user can spend to lower the price, by a cent each. The points that the order costs anyway
 * (`score`) can't be spent on this.
 */
export const usablePoints = (user: User, basket: Basket, score = 0) =>
  Math.max(0, Math.min(user.points - score, finalPrice(user, basket)))

/**
 * Works out what is left to pay (`due`) when the user spends points and part of the balance. Refuses if a coupon or the
 * balance can't be used as the user has chosen.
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
 * Creates an order. It is completed at once if nothing is left to pay or the user pays with coins, otherwise when its
 * payment is reported. Points, balance, coins and coupons are spent on completion, so unpaid orders cost nothing.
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

/**
 * Creates an order and sends its id to the checkout. After the payment for a course, the app opens a page that loads
 * the order by this id.
 */
export function placeOrder(user: User, basket: Basket, fields: Record<string, any>) {
  const order = takeOrder(user, basket, fields)
  return 'code' in order ? order : success({ ...order, type: order.prepay ? 1 : 2 })
}

/**
 * Creates an order for a purchase after which the app opens no page about the order, for example in a campaign. So the
 * server's answer leaves out the order's id.
 */
export function sell(user: User, basket: Basket, fields: Record<string, any> = { pay_type: 1 }) {
  const order = takeOrder(user, basket, fields)
  if ('code' in order) return order
  const { prepay } = order
  return success(prepay ? { prepay } : { type: 2 })
}
