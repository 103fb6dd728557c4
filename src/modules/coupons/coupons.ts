import { $http, apis, type Http, recordOf, type ServerAnswer } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { fixedDivide, fixedWhole, yuan } from '@/utils/money'

/**
 * A coupon. `type` tells how it lowers the price. 1: by `money`; 2: by `money`, if the price is at least `full_money`;
 * 3: to `discount_num` percent of the price, like 85 for "8.5折".
 */
export interface CouponItem {
  id: number
  name: string
  type: number
  money: string | number
  full_money?: string | number
  discount_num?: string | number
  /** 1: may be combined with other coupons */
  overlying_status: number
  /** above 0: the id of the only item for which the coupon can be used */
  object_id?: number
  /** The kind of the item in `object_id`. 1: a course, 2: a product, else an item of the points mall */
  object_type?: number
  /** 1: can be used for products of every category, else only for some categories */
  main_type?: number
  start_time: string
  finish_time: string
  got_status?: number
  /** Only on coupons that are no longer valid. 1: the coupon was used, -1: it has expired. */
  status?: number
}

const discount = ({ discount_num }: CouponItem) => fixedDivide(discount_num, 10, 1)

/** The value in large print on a coupon's card, and the condition in small print below it. */
export function couponValue(coupon: CouponItem): { value: string; unit: '￥' | '折'; condition: string } {
  if (coupon.type === 3) return { value: discount(coupon), unit: '折', condition: '' }
  const value = yuan(coupon.money) && fixedWhole(coupon.money)
  if (coupon.type === 1) return { value, unit: '￥', condition: '无门槛' }
  const condition = Number(coupon.full_money) ? `满${coupon.full_money}可使用` : ''
  return { value, unit: '￥', condition }
}

export function couponScope({ object_id, main_type }: CouponItem): string {
  if (Number(object_id) > 0) return '限指定商品'
  return main_type === 1 ? '全品类商品' : '限品类商品'
}

/** The coupon in a few words, like "满100减20". */
export function couponChip(coupon: CouponItem): string {
  const { type, name, money, full_money } = coupon
  if (type === 3) return `${discount(coupon)}折`
  if (!yuan(money)) return name
  return type === 2 && Number(full_money) ? `满${full_money}减${money}` : `立减${money}`
}

const claiming = new Set<number>()

/**
 * A function that loads the coupons again. If the server's response to a claim was lost, the new list shows whether the
 * user has got the coupon.
 */
export type CouponSource = (request: Http) => Promise<ServerAnswer<{ coupons?: CouponItem[] }>>

const certain = makeCertain<[coupon: CouponItem, source?: CouponSource]>(
  async (request, coupon, source) => {
    const coupons = source && recordOf(await source(request))?.coupons
    if (coupons?.some(({ id, got_status }) => id === coupon.id && got_status === 1)) coupon.got_status = 1
  },
  coupon => coupon.got_status === 1,
)

/** Claims a coupon. Returns whether the server has confirmed it. A second tap during the claim does nothing. */
export async function claimCoupon(coupon: CouponItem, source?: CouponSource): Promise<boolean> {
  const { id } = coupon
  if (claiming.has(id)) return false
  claiming.add(id)
  const res = await certain($http(apis.couponReceiveAction, { id }, { type: 'post' }), coupon, source)
  claiming.delete(id)
  return res?.code === 1
}
