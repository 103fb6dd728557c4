import { refuse, remembered, success } from '../respond'
import { sampleUser, type User } from '../users'
import { thisYear } from './dates'

/**
 * `type`: how the coupon lowers a price. 1: by `money`, 2: by `money`, if the price is at least `full_money`, 3: to
 * `discount_num` percent of the price
 */
export interface Coupon {
  id: number
  name: string
  type: 1 | 2 | 3
  money: string
  full_money: string
  discount_num: number
  overlying_status: 0 | 1
  object_id: number
  /** What the coupon can be used for. 0: everything, 1: courses, 2: products, 3: items of the points mall */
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
  start_time: `${thisYear() - 1}-06-01`,
  finish_time: `${thisYear() + 1}-12-31`,
  ...rest,
})

/** The coupons that sale pages offer. */
const offered = [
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
  coupon(6, '积分商城满减券', {
    type: 2,
    money: '5.00',
    full_money: '49',
    main_type: 0,
    object_type: 3,
  }),
  coupon(7, '胸表专享折扣券', { type: 3, discount_num: 90, object_id: 801, object_type: 3 }),
]

/** This coupon can be claimed only on the page of its campaign. */
export const womenCoupon = coupon(8, '女神节专享券', { money: '30.00' })

/** The coupons that the sample user had when the server began. */
const given = [
  coupon(21, '护理管理精讲课券', { money: '9.50', object_id: 222, object_type: 1 }),
  coupon(22, '三色速记卡折扣券', { type: 3, discount_num: 90, object_id: 502, object_type: 2 }),
  coupon(23, '香薰贴立减券', { money: '3.00', object_id: 812, object_type: 3 }),
  ...Array.from({ length: 9 }, (_, i) =>
    coupon(31 + i, `第${i + 1}期学习奖励券`, { type: 2, money: '50.00', full_money: '1000' }),
  ),
  coupon(51, '开学季题库券', { money: '20.00', object_id: 107, object_type: 1 }),
  coupon(52, '口袋书尝鲜券', { type: 3, discount_num: 85, object_id: 503, object_type: 2 }),
  coupon(61, '会员日满减券', {
    type: 2,
    money: '30.00',
    full_money: '199',
    finish_time: `${thisYear() - 1}-06-18`,
  }),
  coupon(62, '图书节立减券', {
    money: '5.00',
    main_type: 0,
    object_type: 2,
    finish_time: `${thisYear() - 1}-06-30`,
  }),
]
const usedBefore = [51, 52]

export const coupons = [...offered, womenCoupon, ...given]

/** The coupons that a user has claimed, by id. Each is "open" until an order uses it. Then it is "used". */
export const claimedCoupons = (user: User) =>
  remembered(
    user,
    'coupons',
    () =>
      new Map<number, 'open' | 'used'>(
        user === sampleUser ? given.map(({ id }) => [id, usedBefore.includes(id) ? 'used' : 'open']) : [],
      ),
  )

export const isOver = ({ finish_time }: Coupon) => Date.parse(`${finish_time}T23:59:59`) < Date.now()

const isUsable = (user: User, coupon: Coupon) =>
  claimedCoupons(user).get(coupon.id) === 'open' && !isOver(coupon)

export const usableCoupons = (user: User) => coupons.filter(coupon => isUsable(user, coupon))

/** Whether the user can still use all coupons that a checkout has shown. `ids`: their ids, like "1,4". */
export function mayUseAll(user: User, ids: unknown): boolean {
  const usable = usableCoupons(user).map(({ id }) => String(id))
  const shown = String(ids || '').split(',')
  return shown.every(id => !id || usable.includes(id))
}

/** The coupons that a user has used or let expire. */
export const spentCoupons = (user: User) =>
  coupons
    .filter(coupon => claimedCoupons(user).has(coupon.id) && !isUsable(user, coupon))
    .map(coupon => ({ ...coupon, status: claimedCoupons(user).get(coupon.id) === 'used' ? 1 : -1 }))

interface Priced {
  id: number
  price: string
}

/** What a coupon can be used for: the values of its field `object_type`. */
export const ofCourses = 1
export const ofGoods = 2
export const ofMallItems = 3

/** Gives a user a coupon. Each user can claim a coupon only once. */
export function claimCoupon(user: User, coupon: Coupon) {
  if (claimedCoupons(user).has(coupon.id)) return refuse('您已领取过了')
  if (isOver(coupon)) return refuse('优惠券已过期')
  claimedCoupons(user).set(coupon.id, 'open')
  return success(null, '领取成功')
}

/**
 * The coupons that fit a course or product. Expired coupons don't fit, nor do coupons that would make the item free.
 */
const couponsFor = (list: Coupon[], { id, price }: Priced, kind = ofCourses) =>
  list.filter(
    coupon =>
      !isOver(coupon) &&
      (!coupon.object_type || coupon.object_type === kind) &&
      (!coupon.object_id || coupon.object_id === id) &&
      Number(coupon.money) < Number(price),
  )

/** The coupons for a course or product, as its sale page gets them. */
export const offeredCoupons = (user: User, item: Priced, kind?: number) =>
  couponsFor(offered, item, kind).map(coupon => ({
    ...coupon,
    got_status: claimedCoupons(user).has(coupon.id) ? 1 : 0,
  }))

const worth = ({ type, money, full_money, discount_num }: Coupon, price: number) => {
  if (type === 3) return Math.round((price * (100 - discount_num)) / 100)
  return price < 100 * Number(full_money) ? 0 : Math.min(price, 100 * Number(money))
}

/**
 * The user's coupons that lower a price (in cents) most: either a single coupon, or all that can be combined. `more`:
 * coupons that are considered as well, although the user hasn't claimed them yet.
 */
export function bestCoupons(
  user: User,
  item: Priced,
  price: number,
  kind?: number,
  more: Coupon[] = [],
): { used: Coupon[]; money: number } {
  const own = couponsFor([...usableCoupons(user), ...more], item, kind).filter(coupon => worth(coupon, price))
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
