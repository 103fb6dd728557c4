/*
 * Builds the data for the pages that present a membership: sample courses with counts, price
 * comparisons, help texts, a searchable course list, pictures, and the contents of one course.
 * Most of it is constant and is computed once, when the module loads, from ids that `rowOf` turns
 * into rows. `exclusiveMaterials` filters such rows on each call. Only `memberGoods` depends on
 * the user: it looks up the course, then brings video lessons, printed contents or question sets
 * into one common shape of chapters with items.
 */
import { picture, qrPicture } from '../pictures'
import type { User } from '../users'
import { printedIn } from './books'
import { outlineOf, questionCount, setCount } from './chapterTree'
import { courseOf, openedTo, ownedCourses } from './courses'
import { memberPrice } from './sales'
import { lessonsOf, videoChapters, videoLessons } from './videoCourses'

/** The video courses and question banks that the membership pages show. */
const videoIds = [201, 202, 203]
/**
 * The order here is the order in which `memberExams` and the category 'VIP题库' list the question
 * banks. `memberTotals` also sums over these ids, so another id raises the totals too.
 */
const examIds = [104, 102, 103]

/**
 * Every id must belong to an existing course. For an unknown id the destructuring throws, which
 * for the constants below happens while the module loads. Keep it to one parameter:
 * `ids.map(rowOf)` would pass the index as a second one.
 */
const rowOf = (id: number) => {
  const { title, label, sold, cover_img } = courseOf(id)!
  return { id, title, label, sale_num: sold, cover_img }
}

export const memberVideos = videoIds.map(id => ({ ...rowOf(id), video_num: lessonsOf(id).length }))
export const memberExams = examIds.map(id => ({ ...rowOf(id), exam_num: questionCount(id) }))

/** How many videos and questions membership offers in all. Some pages count questions ("道题"), others sets ("套题"). */
export const memberTotals = (unit: 'questions' | 'sets') => ({
  video_num: memberVideos.reduce((sum, { video_num }) => sum + video_num, 0),
  exam_num: examIds.reduce((sum, id) => sum + (unit === 'sets' ? setCount : questionCount)(id), 0),
})

/**
 * `discount_price` is what a member saves. With a price of 50 and a member price of 39.9, the
 * subtraction gives 10.100000000000001, and `toFixed(2)` turns it into the string '10.10'.
 */
export const memberOffers = [105, 302].map(id => {
  const price = Number(courseOf(id)!.price)
  const vip_price = memberPrice(id)
  return { ...rowOf(id), vip_price, discount_price: (price - Number(vip_price)).toFixed(2) }
})

export const memberRights = [
  {
    title: 'VIP专属客服',
    subtitle: '长按识别，添加专属老师',
    wx_path: qrPicture('会员专属客服'),
    applet_path: '',
  },
  {
    title: 'VIP专属答疑群',
    subtitle: '长按识别，加入答疑群',
    wx_path: qrPicture('会员专属答疑群'),
    applet_path: '',
  },
]

/**
 * The answer about renewals describes what `extendMembership` does, so change both together. Its
 * example, 31 January plus 30 days, gives 2 March when February has 28 days; in a leap year it
 * would be 1 March.
 */
export const memberProblems = [
  { title: '会员包含哪些内容？', content: 'VIP视频、VIP题库、每月模考、专属辅导和全场会员价。' },
  {
    title: '会员到期后，学习记录还在吗？',
    content: '都在。做题记录、错题和笔记会一直保留，续费后可以接着学。',
  },
  {
    title: '续费时，有效期怎么计算？',
    content:
      '会员有效期内续费，新的天数从原来的到期日开始累加，不会浪费。\n\n已经过期的会员，从付款当天开始计算。\n\n' +
      '例如：会员到期日是1月31日，在1月10日续费30天，新的到期日就是3月2日。\n\n续费不同的套餐，会员等级以最近一次购买为准，' +
      '天数照样累加。\n\n如果付款后有效期没有变化，请先退出页面重新进入，仍有疑问请联系专属客服，并提供支付凭证。',
  },
  { title: '赠送的书籍什么时候寄出？', content: '付款后3个工作日内寄出，包邮到家。' },
  { title: '开通后可以退款吗？', content: '会员开通后即时生效，不支持退款。可以先领取免费体验再决定。' },
]

/**
 * The array's order decides the order of the categories, not `value`. An id may stand in several
 * categories, as 102 and 103 do.
 */
const materials = [
  { name: 'VIP视频', value: 1, ids: videoIds },
  { name: '在线模考', value: 3, ids: [103, 102] },
  { name: '随身笔记', value: 4, ids: [301] },
  { name: 'VIP题库', value: 2, ids: examIds },
]

/**
 * Categories without a match stay in the result with empty `items`. An empty keyword matches every
 * title.
 */
export const exclusiveMaterials = (keyword: string) =>
  materials.map(({ ids, ...category }) => ({
    ...category,
    items: ids.map(rowOf).filter(({ title }) => title.includes(keyword)),
  }))

/** The chapters of a video course with their lessons. */
const lessonsIn = (user: User, course: number) =>
  videoChapters(user, course)?.lists.map(({ id, name }) => ({
    id,
    name,
    items: videoLessons(user, course, id)!.lists,
  }))

/**
 * The chapters of a question bank, each with its sets of questions. A chapter that is itself a set has an empty list.
 */
const setsIn = (course: number) =>
  outlineOf(course).map(({ id, name, isParent, sets }) => ({
    id,
    name,
    items: isParent ? sets.map(set => ({ id: set.id, name: set.name })) : [],
  }))

/**
 * Returns undefined for an unknown course. `lessonsIn` is tried first; only if it finds no video
 * chapters does `type` decide between `printedIn` and `setsIn`.
 */
export function memberGoods(user: User, id: unknown) {
  // `id` may have any type, so everything below uses `course.id`: a string such as '104' would
  // never match a number in `ownedCourses`.
  const course = courseOf(id)
  if (!course) return undefined
  const { type } = course
  return {
    info: {
      id: course.id,
      type,
      title: course.title,
      cover_img: course.cover_img,
      vip_type: openedTo(user, course.id) ? 2 : 0,
      buy_status: ownedCourses(user).has(course.id) ? 1 : 0,
    },
    lists: (lessonsIn(user, course.id) ?? (type === 7 ? printedIn(course.id) : setsIn(course.id))).map(
      ({ id, name, items }) => ({
        id,
        type,
        name,
        vip_status: 1,
        items: items.map(({ id, name }) => ({ id, type, name, vip_status: 1 })),
      }),
    ),
  }
}

/**
 * `dominant-baseline` centres a text vertically. It is set on each text, because WebKit ignores it on the group `<g>`.
 */
const pill = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">
<defs><linearGradient id="g" x2="1" y2=".4"><stop stop-color="#4a4340"/><stop offset="1" stop-color="#2b2727"/></linearGradient>
<linearGradient id="gold"><stop stop-color="#ffefc9"/><stop offset="1" stop-color="#f3cd92"/></linearGradient></defs>
<g font-family="PingFang SC,Noto Sans CJK SC,sans-serif">${content.replaceAll('<text', '<text dominant-baseline="central"')}</g></svg>`

/** Pictures in the members tab that lead to the page for buying a membership, by their paths. */
export const memberPictures = {
  'files/member/prompt.svg': pill(
    184,
    48,
    `<rect width="184" height="48" rx="24" fill="url(#gold)"/><text x="92" y="25" fill="#5c3a12" font-size="24" text-anchor="middle">开通会员 ›</text>`,
  ),
  'files/member/offer.svg': pill(
    702,
    112,
    `<rect width="702" height="112" rx="24" fill="url(#g)"/><path transform="translate(28 30) scale(2.2)" d="M3.7 7.8l4.1 3.5L12 5l4.2 6.3 4.1-3.5-1.7 10.7H5.4z" fill="url(#gold)"/>
<text x="100" y="42" fill="#ffedb8" font-size="30" font-weight="600">开通臻享会员</text><text x="100" y="78" fill="#c9bfb5" font-size="22">视频、题库、模考、辅导全部畅享</text>
<rect x="514" y="26" width="160" height="60" rx="30" fill="url(#gold)"/><text x="594" y="57" fill="#5c3a12" font-size="26" font-weight="600" text-anchor="middle">立即开通</text>`,
  ),
}

/**
 * The day in the banner's text is fixed wording, not derived from `monthlyExamDay`.
 */
export const memberBanner = [
  {
    image: picture('banner', '会员月考 每月16号更新\n全真计时，考后出分析'),
    url: '/pages/examination_mock/month',
  },
]
