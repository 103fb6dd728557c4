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
  /** What members save on it. */
  vip: number
  /** Is paid in money only. */
  freight?: number
  /** What must be paid even when the deductions cover the price. */
  least?: number
  coupons: { used: Coupon[]; money: number }
  /** What earns its sharer something. */
  sold?: Sold
  /** Hands over what was paid for. */
  deliver: () => void
}

/** What costs everybody the same, without coupons. */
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

/** What is done once a payment service has reported a payment, by what it knows the payment by. */
const awaited = new Map<unknown, () => void>()
/** Of these it has the money. */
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

/** What a checkout shows before the order; the charge comes from the same figures. */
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

/** What a payment service knows a payment by: WeChat by its package, Alipay by the whole text. */
const keyOf = (prepay: any) => prepay?.package ?? prepay

/** What the payment service asks for; `settle` runs once it has reported the payment. */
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

/** The payment service says that an order was paid, `delay` seconds later at times. It takes the money only once. */
export function paymentReported(prepay: unknown, delay = 0): boolean {
  const key = keyOf(prepay)
  const settle = awaited.get(key)
  if (!settle || taken.has(key)) return false
  taken.add(key)
  if (delay) setTimeout(settle, 1000 * delay).unref()
  else settle()
  return true
}

/** The points that can take a cent each off an order which itself costs `score` points. */
export const usablePoints = (user: User, basket: Basket, score = 0) =>
  Math.max(0, Math.min(user.points - score, finalPrice(user, basket)))

/** What points and whole yuan of the balance take off an order; or why it can't be had for the price on screen. */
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
 * Takes an order. It is settled at once when nothing is left to pay or coins pay it, else when its payment is
 * reported. Points, balance, coins and coupons are spent then, not before.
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

/** For a checkout that goes on to a page of its order. */
export function placeOrder(user: User, basket: Basket, fields: Record<string, any>) {
  const order = takeOrder(user, basket, fields)
  return 'code' in order ? order : success({ ...order, type: order.prepay ? 1 : 2 })
}

/** For all else: the buyer learns nothing of the order but how to pay it. */
export function sell(user: User, basket: Basket, fields: Record<string, any> = { pay_type: 1 }) {
  const order = takeOrder(user, basket, fields)
  if ('code' in order) return order
  const { prepay } = order
  return success(prepay ? { prepay } : { type: 2 })
}
