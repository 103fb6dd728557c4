/*
 * Builds the page of the 11 November sale and takes the orders for its courses and membership
 * cards. Orders go through `order`, whose delivery step marks the user as a buyer; paid shop
 * orders for printed books or bundles count as well. That mark unlocks the one-yuan courses, which
 * also share a limited stock, counted in `sold` for all users together.
 */
import { picture, qrPicture } from '../pictures'
import { atStart, refuse, remembered } from '../respond'
import type { User } from '../users'
import { campaignShare } from './campaignOffers'
import { campaignBooks, campaignExams, courseOf, giveCourse, ownedCourses } from './courses'
import { bundles, productOf } from './goods'
import { planBasket, plans } from './memberships'
import { inCents } from './money'
import { type Basket, plainBasket, sell } from './orders'
import { salePoster } from './salePosters'
import { isPaid, nowInSeconds, shopOrdersOf } from './shopOrders'

/** Something sold in the sale of 11 November: one course, or several from which the buyer chooses one. */
interface Item {
  /**
   * For a single course this is the course's own id. An item with a choice has an id of its own,
   * and the courses behind it are found through `val_id`.
   */
  id: number
  title: string
  label: string
  price: string
  origin_price: string
  courses: { val_id: number; name: string }[]
}

const single = (id: number, label: string, price: string): Item => {
  const { title, original_price } = courseOf(id)!
  return { id, title, label, price, origin_price: original_price, courses: [{ val_id: id, name: title }] }
}

/**
 * The course ids of the choice are computed from the exam's type: type 1, for example, leads to
 * course 416.
 */
const ones: Item[] = [
  single(222, '全科精讲', '1.00'),
  {
    id: 7101,
    title: '考前押题冲刺课',
    label: '三个专业任选',
    price: '1.00',
    origin_price: '99.00',
    courses: campaignExams.map(({ type, title }) => ({ val_id: 406 + 10 * type, name: title })),
  },
  single(302, '口诀速记', '1.00'),
  single(124, '单科突破', '1.00'),
  single(148, '单科突破', '1.00'),
  single(103, '考前密卷', '1.00'),
]

/**
 * The first two books are sold singly at their own prices. The rest are the choices of one item,
 * which costs 6.00 whichever book is chosen.
 */
const discounts: Item[] = [
  ...campaignBooks.slice(0, 2).map(({ id, price }) => single(id, '电子版', price)),
  {
    id: 7201,
    title: '口袋笔记 任选一本',
    label: '电子版',
    price: '6.00',
    origin_price: '12.00',
    courses: campaignBooks.slice(2).map(({ id, title }) => ({ val_id: id, name: title })),
  },
]

/** Printed books, which are sent by post and ordered on their own product pages. */
const books = [511, 514, 518]
/**
 * Ids that count as a purchase in the sale when they occur in a paid shop order.
 */
const sent = new Set([...books, ...bundles.map(({ id }) => id)])

const gifts = [
  { type: 1, title: '备考思维导图', label: '九大系统，一图一病' },
  { type: 2, title: '考点掌中宝', label: '口袋大小的实物书，随时翻看' },
  { type: 1, title: '三基速记口诀', label: '边走边背' },
  { type: 1, title: '历年真题考点表', label: '十年考点，一张表看完' },
  { type: 1, title: '考前三十天计划', label: '每天学什么都排好了' },
]

const poster = salePoster('files/sales/eleven.svg', () => ({
  height: 1600,
  tint: ['#8f43f2', '#5b1fd0'],
  title: '双11狂欢',
  line: '越学越省，一元抢好课',
  panels: [
    {
      y: 300,
      height: 500,
      lines: ['四重好礼', '免费资料 · 限定礼包', '一元抢课 · 五折资料', '买任意一件，解锁一元专区'],
      full: true,
    },
  ],
}))

const oneYuanCourses = 200
/**
 * One-yuan courses handed over so far. It starts at 163 below, so the page first shows 200 - 163 =
 * 37 left.
 */
let sold = 0
/** When the sale began, in seconds. Earlier orders don't count as purchases in the sale. */
let begin = 0
atStart(() => {
  sold = 163
  begin = nowInSeconds()
})

/**
 * The flag sits in an object so that `order` can change the remembered value in place. The second
 * user starts with the one-yuan courses unlocked.
 */
const bought = (user: User) =>
  remembered(user, 'double eleven', () => ({ here: user.token === 'second-user' }))

/** Whether a user has bought anything in the sale. This unlocks the one-yuan courses. */
export const hasBoughtInSale = (user: User) =>
  bought(user).here ||
  shopOrdersOf(user).some(
    order =>
      isPaid(order) &&
      order.create_time >= begin &&
      order.lines.some(({ id, product_id }) => sent.has(product_id ?? id)),
  )

/**
 * The app gets a list to choose from only if there is a choice; a single course gives an empty
 * list.
 */
const rowOf = ({ courses, ...item }: Item) => ({
  ...item,
  image: picture('goods', item.title, 'eleven'),
  items: courses.length > 1 ? courses : [],
})

/**
 * The share of the old price that is still to be paid, in tenths: 6.00 instead of 12.00 gives 5折.
 */
const tenths = (price: string, old: string) => `${Math.round((10 * Number(price)) / Number(old))}折`

export const elevenPage = (user: User) => ({
  info: {
    back_img: poster,
    total_num: 1000,
    less_num: 318,
    ones_num: oneYuanCourses,
    ones_less_num: oneYuanCourses - sold,
    ones_status: hasBoughtInSale(user) ? '1' : '0',
    card_image: picture('medal', '会员'),
    er_code: qrPicture('https://example.com/eleven/gifts'),
  },
  pdfs: gifts.map(gift => ({
    ...gift,
    image: picture('goods', gift.title, 'eleven'),
  })),
  lists: bundles.map(({ id, contents }) => ({
    id,
    images: contents.map(({ name, price }, i) => ({
      label: `第${i + 1}件`,
      image: picture('goods', name),
      price,
      name,
    })),
  })),
  ones: ones.map(rowOf),
  cards: plans.map(({ id, name, price, line_price }) => ({ id, name: `会员${name}`, price, line_price })),
  discounts: [
    ...discounts.map(item => ({ ...rowOf(item), type: 1, dis: tenths(item.price, item.origin_price) })),
    ...books.map(id => {
      const { title, subtitle, price, original_price, cover_img } = productOf(id)!
      return {
        id,
        type: 2,
        image: cover_img,
        dis: tenths(price, original_price),
        title,
        label: subtitle,
        origin_price: original_price,
        price,
      }
    }),
  ],
  share: campaignShare(user, '双11，一元抢好课'),
})

function order(user: User, basket: Basket) {
  // The flag is set on delivery, not when the order is made. The new object replaces only
  // `deliver`, so the inner call still reaches the basket's own function.
  const deliver = () => {
    basket.deliver()
    bought(user).here = true
  }
  return sell(user, { ...basket, deliver })
}

/**
 * Checks the item, then the choice, then whether the user already owns the course, and only then
 * makes an order. `handed` runs right after the course has been given.
 */
function orderItem(user: User, items: Item[], { id, val_id }: Record<string, any>, handed = () => {}) {
  const item = items.find(item => item.id === Number(id))
  if (!item) return refuse('该商品已下架')
  const [first, ...others] = item.courses
  // An item with one course ignores `val_id`. With several, a missing or unknown `val_id` finds
  // nothing and is refused below.
  const chosen = others.length ? item.courses.find(course => course.val_id === Number(val_id)) : first
  if (!chosen) return refuse('请先选择')
  if (ownedCourses(user).has(chosen.val_id)) return refuse('您已拥有该课程')
  const basket = plainBasket(inCents(item.price), () => {
    giveCourse(user, chosen.val_id)
    handed()
  })
  return order(user, basket)
}

export function orderForOneYuan(user: User, fields: Record<string, any>) {
  if (!hasBoughtInSale(user)) return refuse('购买任意商品后即可解锁一元抢购')
  if (sold >= oneYuanCourses) return refuse('已抢光')
  return orderItem(user, ones, fields, () => {
    // Counted on delivery, so an order that is never delivered uses up none of the 200.
    sold++
  })
}

export const orderDiscounted = (user: User, fields: Record<string, any>) => orderItem(user, discounts, fields)

export function orderCard(user: User, { id }: Record<string, any>) {
  const basket = planBasket(user, id)
  // A card is sold through `order` too, so buying one also unlocks the one-yuan courses.
  return basket ? order(user, basket) : refuse('该会员卡已下架')
}
