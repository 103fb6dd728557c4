import { picture } from '../pictures'
import { atStart } from '../respond'
import type { User } from '../users'
import { pickAddOns } from './addOns'
import { bestCoupons } from './coupons'
import { type Course, courseOf, courses, giveCourse, mayUse, ownedCourses, soldCounts } from './courses'
import type { Sold } from './earnings'
import { inCents, inYuan } from './money'
import type { Basket } from './orders'

/**
 * For how many days a course has a special offer, by the course's id. The first day is the one on which the server
 * starts. The offer ends at midnight after the last day.
 */
const offerDays: Record<number, number> = { 104: 3, 202: 1 }
let firstDay = new Date()
atStart(() => {
  firstDay = new Date()
})

/** The seconds until the special offer for a course ends. 0 if it has ended, or if the course never had one. */
export function secondsLeft(course: number): number {
  const days = offerDays[course]
  if (!days) return 0
  const end = new Date(firstDay.getFullYear(), firstDay.getMonth(), firstDay.getDate() + days)
  return Math.max(0, Math.ceil((end.getTime() - Date.now()) / 1000))
}

interface Spec {
  id: number
  title: string
  price: string
  original_price: string
  /** The ids of other courses that buyers of this spec (a variant of the course) also get. */
  courses?: number[]
  addOns: number[]
}

interface Combo {
  id: number
  name: string
  desc: string
  sale_price: string
  origin_price: string
  limit?: number
  /** The ids of the courses that buyers of this combo (a bundle) get besides its main course. */
  courses?: number[]
}

/** Discounts, add-ons and other things that the sale page of a course shows besides the course's own data. */
interface Sale {
  feature: string
  vip_price?: string
  /** Discount in yuan that the checkout takes off. */
  promotion?: string
  specs?: Spec[]
  combos?: Combo[]
  /**
   * The ids of add-ons to order with the course. They can't be things sent by post, because the checkout asks for no
   * address.
   */
  addOns?: number[]
  /** Ids of the courses that buyers get for free. */
  presents?: number[]
  /** Whether users who have the course can buy it again, because their access to it ends after a while. */
  renewable?: boolean
  activity?: { icon2: string; icon_url: string }
}

const sales: Record<number, Sale> = {
  101: { feature: '按章节精讲精练，每题都有解析' },
  102: { feature: '十一年真题，逐题解析', renewable: true, vip_price: '79.00' },
  103: { feature: '三套密卷，考前冲刺', vip_price: '48.00' },
  104: {
    feature: '高频考点一网打尽，错题自动收录',
    presents: [318],
    vip_price: '99.00',
    promotion: '10.00',
    addOns: [1, 4],
    activity: {
      icon2: picture('banner', '考前30天冲刺营\n每天一讲，名师带你过重点'),
      icon_url: '/pages/course_purchase/course?id=203',
    },
  },
  105: {
    feature: '从基础到冲刺，一套备齐',
    presents: [311, 312, 313, 314, 315, 316],
    vip_price: '228.65',
    specs: [
      { id: 1051, title: '章节题库版', price: '269.00', original_price: '399.00', addOns: [1, 4] },
      {
        id: 1052,
        title: '题库+考前押题卷',
        price: '299.00',
        original_price: '498.00',
        courses: [179],
        addOns: [],
      },
      {
        id: 1053,
        title: '题库+押题卷+电子书',
        price: '329.00',
        original_price: '557.90',
        courses: [179, 301],
        addOns: [4],
      },
    ],
  },
  201: {
    feature: '名师系统精讲，随时回看',
    combos: [
      {
        id: 1,
        name: '精讲班',
        desc: '全部视频 + 电子讲义',
        sale_price: '399.00',
        origin_price: '599.00',
      },
      {
        id: 4,
        name: '精讲班 + 外科考点串讲',
        desc: '内科系统学，外科两周过一遍',
        sale_price: '599.00',
        origin_price: '958.00',
        courses: [202],
      },
    ],
  },
  202: { feature: '外科考点串讲，两周过一遍' },
  1674: { feature: '三个月怎么备考，一次讲清楚' },
  203: {
    feature: '考前30天，名师直播带你冲刺',
    presents: [302],
    vip_price: '459.00',
    combos: [
      {
        id: 2,
        name: '冲刺班',
        desc: '直播 + 回放 + 电子讲义',
        sale_price: '499.00',
        origin_price: '699.00',
      },
      {
        id: 3,
        name: '冲刺班 + 主管护师密卷',
        desc: '冲刺班全部内容，另赠三套考前密卷',
        sale_price: '539.00',
        origin_price: '827.00',
        limit: 1,
        courses: [103],
      },
    ],
  },
  301: { feature: '重点笔记，碎片时间也能看' },
  302: { feature: '口诀记忆，三天背完', vip_price: '5.10' },
}

/** The advertising line (`feature`) of courses that have no entry in `sales`. */
const usualFeature = ({ type }: Course) =>
  type === 7
    ? '口袋大小的笔记，随时翻看'
    : type === 3 || type === 4
      ? '名师精讲，讲义配套，随时回看'
      : '按考点练习，每题都有解析'

/** Finds a course by its own id or by the id of one of its specs (variants, like the course with an extra book). */
function soldAs(id: unknown): { course: Course; sale: Sale; spec?: Spec } | undefined {
  const wanted = Number(id)
  for (const course of courses) {
    const sale = sales[course.id] ?? { feature: usualFeature(course) }
    const spec = sale.specs?.find(spec => spec.id === wanted)
    if (spec || course.id === wanted) return { course, sale, spec }
  }
  return undefined
}

export const taglineOf = (id: number) => soldAs(id)!.sale.feature

/** The titles of the courses that buyers of a course get for free. */
export const presentsOf = (id: number) => (sales[id]?.presents ?? []).map(present => courseOf(present)!.title)

/** Whether a course can only be bought as part of a combo, not by itself. */
export const isSoldInCombos = (id: number) => !!sales[id]?.combos

/** What members pay for a course. Empty if they pay the same as other users. */
export const memberPrice = (id: number) => sales[id]?.vip_price ?? ''

/** How much less members pay for a course, in cents. They also save this amount on each of its specs and combos. */
const memberSaving = ({ id, price }: Course) => inCents(price) - inCents(memberPrice(id) || price)

/**
 * What this user pays for a course: `price`, less the discount if the user is a member. If the user buys a spec (a
 * variant of the course) or a combo (a bundle with the course), pass its own `price`.
 */
export const priceFor = (user: User, course: Course, price = course.price) =>
  inYuan(inCents(price) - (user.level ? memberSaving(course) : 0))

/** Finds the course that a page sells. The page can name the course by its own id or by the id of one of its specs. */
export const courseSoldAs = (id: unknown) => soldAs(id)?.course

export function combosOf(id: unknown, user: User) {
  const { course, sale } = soldAs(id)!
  return (sale.combos ?? []).map(({ courses, sale_price, ...combo }) => ({
    ...combo,
    sale_price: priceFor(user, course, sale_price),
  }))
}

export function addOnsOf(id: unknown, user: User) {
  const sold = soldAs(id)
  return pickAddOns(user, (sold?.spec ?? sold?.sale)?.addOns ?? [])
}

const mayBuy = (user: User, course: Course, sale: Sale) =>
  sale.renewable || !ownedCourses(user).has(course.id)

const comesWith = (id: number) => {
  const presents = presentsOf(id)
  return presents.length ? `<h3>购买即送</h3><p>${presents.join('、')}</p>` : ''
}

/** The data for the sale page of a course. `composes` lists the specs of the course, like one with an extra book. */
export function saleInfo(user: User, id: unknown) {
  const found = soldAs(id)
  if (!found) return undefined
  const { course, sale } = found
  const { sold, ...item } = course
  return {
    info: {
      ...item,
      price: priceFor(user, course),
      common_price: course.price,
      vip_price: memberPrice(course.id),
      vip_status: user.level ? 1 : 0,
      buy_status: mayUse(user, course.id) ? 1 : 0,
      combo_status: sale.combos ? 1 : 0,
      collocation_status: addOnsOf(sale.specs?.[0]?.id ?? course.id, user).length ? 1 : 0,
      forever_status: mayBuy(user, course, sale) ? 0 : 1,
      banner: [course.title, sale.feature, '岚川教育\n陪你一次通过'].map(text =>
        picture('course', text.replace(/[ ，]/g, '\n')),
      ),
      newest: ['李同学 2分钟前购买了本课程', '王护士 8分钟前购买了本课程', '陈同学 15分钟前购买了本课程'],
      feature: sale.feature,
      ...soldCounts(sold),
      su_type: course.type === 7 ? 2 : 1,
      su_desc: course.type === 7 ? '购买后在“学习”中阅读' : '不过退费 · 终身答疑',
      down_seconds: secondsLeft(course.id),
      icon2: sale.activity?.icon2 ?? '',
      icon_url: sale.activity?.icon_url ?? '',
      content: `<h3>课程介绍</h3><p>${course.title}。${sale.feature}。</p>${comesWith(course.id)}<h3>适合谁</h3><p>准备护理类资格考试的同学，在职备考也跟得上。</p><p><img src="${course.cover_img}"></p>`,
    },
    composes: (sale.specs ?? []).map(({ addOns, courses, ...spec }) => ({
      ...spec,
      price: priceFor(user, course, spec.price),
      cover_img: picture('course', spec.title.replaceAll('+', '\n')),
      collocation_status: pickAddOns(user, addOns).length ? 1 : 0,
    })),
  }
}

/**
 * The lines and prices of an order for a course or one of its specs, with the chosen add-ons. Undefined if the user
 * can't buy the course.
 */
export function courseBasket(user: User, fields: Record<string, any>) {
  const sold = soldAs(fields.id)
  if (!sold || !mayBuy(user, sold.course, sold.sale)) return undefined
  const { course, sale, spec } = sold
  const chosen = pickAddOns(user, (spec ?? sale).addOns ?? [], fields.purchase_ids ?? '')
  const line = {
    id: Number(fields.id),
    cover_img: course.cover_img,
    title: spec ? `${course.title} ${spec.title}` : course.title,
    price: (spec ?? course).price,
    num: 1,
    promotion_money: sale.promotion ?? '0.00',
  }
  const lists = [
    line,
    ...chosen.map(({ id, cover_img, title, price }) => ({
      id,
      cover_img,
      title,
      price,
      num: 1,
      promotion_money: '0.00',
    })),
  ]
  const total = lists.reduce((sum, { price }) => sum + inCents(price), 0)
  const promotion = inCents(sale.promotion)
  return {
    lists,
    basket: basketOf(
      user,
      course,
      { total, promotion },
      [...(spec?.courses ?? []), ...chosen.flatMap(({ course_id }) => course_id ?? [])],
      line,
    ),
  }
}

export function comboBasket(user: User, fields: Record<string, any>) {
  const sold = soldAs(fields.id)
  const combo = sold?.sale.combos?.find(({ id }) => id === Number(fields.combo_id))
  if (!sold || !combo || !mayBuy(user, sold.course, sold.sale)) return undefined
  const { name, sale_price, origin_price } = combo
  return {
    combo: { name, sale_price, origin_price },
    course: { cover_img: sold.course.cover_img, title: sold.course.title },
    basket: basketOf(user, sold.course, { total: inCents(sale_price), promotion: 0 }, combo.courses ?? [], {
      cover_img: sold.course.cover_img,
      title: `${sold.course.title} ${name}`,
      price: sale_price,
    }),
  }
}

function basketOf(
  user: User,
  course: Course,
  { total, promotion }: Pick<Basket, 'total' | 'promotion'>,
  alsoUnlocked: number[],
  sold: Sold,
): Basket {
  const vip = memberSaving(course)
  return {
    total,
    promotion,
    vip,
    sold,
    coupons: bestCoupons(user, course, total - promotion - (user.level ? vip : 0)),
    deliver: () => {
      for (const id of [course.id, ...(sales[course.id]?.presents ?? []), ...alsoUnlocked])
        giveCourse(user, id)
    },
  }
}
