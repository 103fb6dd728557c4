import { remembered } from '../answers'
import type { User } from '../users'

/** `type` 1: an amount off; 2: an amount off from `full_money` on; 3: `discount_num` percent of the price. */
export interface Coupon {
  id: number
  name: string
  type: 1 | 2 | 3
  money: string
  full_money: string
  discount_num: number
  overlying_status: 0 | 1
  object_id: number
  object_type: number
  main_type: 0 | 1
  start_time: string
  finish_time: string
}

const coupon = (id: number, name: string, rest: Partial<Coupon>): Coupon => ({
  id,
  name,
  type: 1,
  money: '0.00',
  full_money: '0',
  discount_num: 0,
  overlying_status: 0,
  object_id: 0,
  object_type: 0,
  main_type: 1,
  start_time: '2026-06-01',
  finish_time: '2027-12-31',
  ...rest,
})

export const coupons = [
  coupon(1, '备考立减券', { money: '10.00', overlying_status: 1 }),
  coupon(2, '护理课程满减券', {
    type: 2,
    money: '20.00',
    full_money: '150',
    overlying_status: 1,
    main_type: 0,
    object_type: 1,
  }),
  coupon(3, '直播冲刺班专享折扣券', { type: 3, discount_num: 85, object_id: 203, object_type: 1 }),
  coupon(4, '图书文具满减券', {
    type: 2,
    money: '5.00',
    full_money: '29',
    overlying_status: 1,
    main_type: 0,
    object_type: 2,
  }),
  coupon(5, '掌中宝专享折扣券', { type: 3, discount_num: 85, object_id: 501, object_type: 2 }),
]

/** Coupons that a user has claimed, and whether an order has used them. */
export const claimedCoupons = (user: User) =>
  remembered(user, 'coupons', () => new Map<number, 'open' | 'used'>())

interface Priced {
  id: number
  price: string
}

/** What `object_type` calls them. */
export const ofCourses = 1
export const ofGoods = 2

/** The coupons offered for a course or product: none that would make it free. */
export const couponsFor = ({ id, price }: Priced, kind = ofCourses) =>
  coupons.filter(
    ({ object_id, object_type, money }) =>
      (!object_type || object_type === kind) &&
      (!object_id || object_id === id) &&
      Number(money) < Number(price),
  )

/** As a sale page sends them. */
export const offeredCoupons = (user: User, item: Priced, kind?: number) =>
  couponsFor(item, kind).map(coupon => ({
    ...coupon,
    got_status: claimedCoupons(user).has(coupon.id) ? 1 : 0,
  }))

const worth = ({ type, money, full_money, discount_num }: Coupon, price: number) => {
  if (type === 3) return Math.round((price * (100 - discount_num)) / 100)
  return price < 100 * Number(full_money) ? 0 : Math.min(price, 100 * Number(money))
}

/** The user's coupons that save most on a price in cents: one alone, or all that may be combined. */
export function bestCoupons(
  user: User,
  item: Priced,
  price: number,
  kind?: number,
): { used: Coupon[]; money: number } {
  const own = couponsFor(item, kind).filter(
    coupon => claimedCoupons(user).get(coupon.id) === 'open' && worth(coupon, price),
  )
  const choices = [own.filter(coupon => coupon.overlying_status), ...own.map(coupon => [coupon])]
  return choices
    .map(used => ({
      used,
      money: Math.min(
        price,
        used.reduce((sum, coupon) => sum + worth(coupon, price), 0),
      ),
    }))
    .reduce((best, choice) => (choice.money > best.money ? choice : best), { used: [], money: 0 })
}
