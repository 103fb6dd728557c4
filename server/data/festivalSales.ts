/*
 * Supplies the posters and page data of four sales: New Year goods, year end, double twelve and
 * National Day. In each sale, one list of ids feeds both the poster and the `lists` field of the
 * page, so the two match only as long as they share that list and its order. Helpers turn the ids
 * into words and rows for `salePoster`, while the page functions add countdowns, prices, exam
 * choices and sharing data when they are called.
 */
import { picture, qrPicture } from '../pictures'
import { answerDrawing } from '../respond'
import type { User } from '../users'
import { campaignShare } from './campaignOffers'
import { campaignExams, courseOf } from './courses'
import { campaignDays, countdown } from './dates'
import { productOf } from './goods'
import { inRows, offerWords, salePoster } from './salePosters'

const teacher = qrPicture('https://example.com/teacher')
const materials = qrPicture('https://example.com/materials')

const yearBooksDays = campaignDays(8, 2)
const yearBooksEnd = countdown(5 * 24)
const yearEndEnds = countdown(73)

/**
 * Registers the SVG under a path without a leading slash, but returns the path with one, for use
 * in the page data. The path depends only on `name`, so two drawings must not have the same name.
 */
function drawing(name: string, width: number, height: number, shapes: string): string {
  // There is a `viewBox` but no width or height, so the page decides how large the drawing
  // appears.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${shapes}</svg>`
  answerDrawing(`files/sales/${name}.svg`, () => svg)
  return `/files/sales/${name}.svg`
}

const flame = drawing(
  'flame',
  48,
  48,
  `<path d="M25 2c3 9 15 14 15 27a16 16 0 0 1-32 0c0-7 4-10 6-16 2 3 3 5 3 8 5-5 8-11 8-19z" fill="#ffb02e"/>
<path d="M25 24c1 5 7 7 7 13a8 8 0 0 1-16 0c0-6 8-7 9-13z" fill="#fff3c4"><animate attributeName="opacity" values="1;.4;1" dur="1s" repeatCount="indefinite"/></path>`,
)

/**
 * The flakes are computed from their index instead of being random, so the picture is the same
 * after each start. The remainders keep the centres inside 750 × 1400. Flake 10, for example, gets
 * x = 3700 % 750 = 700, y = 5270 % 1400 = 1070 and the radius 3 + 2 * 2 = 7.
 */
const snow = drawing(
  'snow',
  750,
  1400,
  Array.from(
    { length: 70 },
    (_, i) =>
      `<circle cx="${(i * i * 37) % 750}" cy="${(i * 397 + i * i * 13) % 1400}" r="${3 + (i % 4) * 2}" fill="#fff"/>`,
  ).join(''),
)

/** For each exam, the revision course that users take shortly before it. */
const finals = campaignExams.map(({ type, title }) => ({ id: 406 + 10 * type, title }))

/**
 * An id alone doesn't tell where to look it up, so `course` says whether it belongs to a course or
 * to goods. The pages translate this flag into their own `type` values.
 */
interface Offer {
  id: number
  course: boolean
}
const course = (id: number): Offer => ({ id, course: true })
const goods = (id: number): Offer => ({ id, course: false })

const wordsOf = ({ id, course }: Offer) => offerWords(course, id)

/**
 * Even positions take their right neighbour along, and odd ones return an empty array, which
 * `flatMap` drops: four offers become [[1, 2], [3, 4]]. The number of offers must be even, or the
 * last one would be paired with undefined and `wordsOf` would throw.
 */
const inPairs = (offers: Offer[]) =>
  offers.flatMap((offer, i) => (i % 2 ? [] : [[offer, offers[i + 1]!].map(wordsOf)]))

/** An offer without its price, for posters on which the page itself draws a button with the price. */
const unpriced = ({ title, cover, notes }: ReturnType<typeof offerWords>) => ({ title, cover, notes })

const books = [511, 512, 513, 514, 518, 520]

/**
 * The six books fill three rows of two, and course 105 gets a row of its own. It is the course
 * whose price `yearBooksPage` returns.
 */
const yearBooks = salePoster('files/sales/year-books.svg', () => ({
  height: 5100,
  tint: ['#d2441f', '#b3161c'],
  title: '年货节',
  line: '把考点搬回家',
  offers: [
    ...inRows(
      1840,
      300,
      inPairs(books.map(goods)).map(row => row.map(unpriced)),
    ),
    ...inRows(2900, 800, [[unpriced(offerWords(true, 105))]]),
  ],
  panels: [
    {
      y: 300,
      height: 480,
      lines: ['新年第一单，从书桌开始', '免费资料先拿走', '书籍题库一起降价', '课程先试后买'],
      full: true,
    },
    { y: 930, height: 580, lines: ['考点思维导图', '护理三基速记口诀', '历年真题考点分布'] },
    {
      y: 3880,
      height: 1060,
      lines: ['考前押题冲刺课', '护士资格', '初级护师', '主管护师', '每门十五讲，随时回看', '先试学，再决定'],
    },
  ],
}))

export function yearBooksPage(user: User) {
  const { price, original_price } = courseOf(105)!
  // Turns a day like 2027-01-08 into 1月8日. `0?` swallows a leading zero, but the zero in 10 stays.
  // Text of another form would pass unchanged.
  const days = yearBooksDays().map(day => day.replace(/^\d+-0?(\d+)-0?(\d+)$/, '$1月$2日'))
  return {
    info: {
      back_img: yearBooks,
      fire_img: flame,
      begin_str: days[0],
      end_str: days.at(-1),
      millisecond: String(yearBooksEnd()),
      price,
      origin_price: original_price,
      course_id: 105,
      er_code: materials,
    },
    types: finals.map(({ id, title }) => ({ id, name: title })),
    lists: books.map(id => {
      // These names hide the course's prices from above, so each entry carries the prices of its
      // own book.
      const { price, original_price } = productOf(id)!
      return { id, price, origin_price: original_price }
    }),
    share: campaignShare(user, '年货节，把考点搬回家'),
  }
}

/**
 * Neighbours share a row on the poster: courses 203 and 105 come first, goods 518 and 525 last.
 * Keep the number of entries even for `inPairs`.
 */
const yearEndOffers = [
  ...[203, 105, 202, 104, 103, 302].map(course),
  ...[501, 502, 503, 504, 518, 525].map(goods),
]

/**
 * Positions are fixed numbers and don't follow the number of offers. The last panel ends at 4800 +
 * 1160 = 5960, just inside the height of 6060.
 */
const yearEnd = salePoster('files/sales/year-end.svg', () => ({
  height: 6060,
  tint: ['#2b8362', '#0f4a37'],
  title: '年终盛典',
  line: '这一年的最后一次冲刺',
  panels: [
    {
      y: 640,
      height: 760,
      lines: ['会员体验，免费开通', '会员题库随便刷', '全场课程享会员价', '每月模考免费参加'],
    },
    {
      y: 4800,
      height: 1160,
      lines: [
        '一站通关，书课同行',
        '教材先寄到家',
        '老师带着学',
        '每周一次答疑',
        '考前押题冲刺',
        '选好专业，马上开始',
      ],
    },
  ],
  offers: inRows(1480, 535, inPairs(yearEndOffers)),
}))

/**
 * The button "立即报班" (join a class) asks the user for their exam, and then opens the page that sells a book for it.
 * These are the ids of the books, one for each exam in `campaignExams`.
 */
const majorBooks = [525, 520, 526]

/**
 * `majorBooks` is matched to `campaignExams` by position, so both need the same order. Despite its
 * name, `course_id` holds the id of a book here. The types in `lists` are strings, unlike on the
 * other pages.
 */
export const yearEndPage = () => ({
  info: {
    millisecond: yearEndEnds(),
    back_img: yearEnd,
    back1: snow,
    back2: picture('medal', '27'),
    er_code: materials,
    er_code2: teacher,
  },
  lists: yearEndOffers.map(({ id, course }) => ({ id, type: course ? '1' : '2' })),
  types: campaignExams.map(({ title }, i) => ({ title, course_id: majorBooks[i] })),
})

const twelveOffers = [
  ...[302, 103, 124, 148, 149, 222].map(course),
  ...[504, 516, 517, 521, 522, 524].map(goods),
]

/**
 * The last panel names one price for the whole group, that of the first course in `finals`, so the
 * text fits only if those courses cost the same.
 */
const doubleTwelve = salePoster('files/sales/double-twelve.svg', () => ({
  height: 6060,
  tint: ['#cf3a74', '#b81f5c'],
  title: '双12狂欢',
  line: '好课好书，一年最低',
  headings: [
    ['超低价格', 330],
    ['献礼公主', 3680],
    ['一站通关', 4790],
  ],
  offers: inRows(370, 535, inPairs(twelveOffers)),
  panels: [
    {
      y: 3730,
      height: 920,
      lines: [
        '备考公开课，整套免费看',
        '基础护理学',
        '内科护理学',
        '外科护理学',
        '妇产科护理学',
        '儿科护理学',
      ],
    },
    {
      y: 4840,
      height: 620,
      lines: ['考前押题冲刺课', '护士资格 · 初级护师 · 主管护师', '先试学一节，听懂了再买'],
    },
    {
      y: 5500,
      height: 270,
      lines: [`¥${courseOf(finals[0]!.id)!.price} 带走一门冲刺课`, '点这里选择专业'],
      full: true,
    },
  ],
}))

export const doubleTwelvePage = () => ({
  info: { back_img: doubleTwelve, types: finals, er_code: materials },
  lists: twelveOffers.map(({ id, course }) => ({ id, type: course ? 1 : 2 })),
})

/**
 * The first course is sold in two versions, each for another exam, and the buyer chooses one. The second course has no
 * versions to choose from, so its `items` are empty.
 */
const nationalOffers = [
  { ...course(426), items: finals.slice(0, 2).map(({ id, title }) => ({ id, name: title })) },
  { ...course(203), items: [] },
  ...[501, 503, 518, 519].map(goods),
]

/**
 * Each offer is wrapped in an array of its own and so gets a full row. Unlike the paired posters,
 * this one also works with an odd number of offers.
 */
const national = salePoster('files/sales/national.svg', () => ({
  height: 5300,
  tint: ['#d23b22', '#b5121b'],
  title: '国庆不打烊',
  pictured: true,
  line: '七天，拿下一门',
  headings: [
    ['通关课程', 1030],
    ['限时抢购', 2210],
    ['会员权益', 4300],
  ],
  panels: [
    { y: 300, height: 580, lines: ['国庆备考资料包', '考点思维导图', '护理三基速记口诀'] },
    {
      y: 1080,
      height: 960,
      lines: ['考前押题冲刺课', '护士资格', '初级护师', '主管护师', '每门十五讲，随时回看'],
    },
    {
      y: 4350,
      height: 700,
      lines: ['会员有什么', '会员题库随便刷', '全场课程享会员价', '专属辅导老师', '每月模考免费参加'],
      full: true,
    },
  ],
  offers: inRows(
    2260,
    320,
    nationalOffers.map(offer => [wordsOf(offer)]),
  ),
}))

/**
 * Takes the `course` flag out and passes on the rest, so courses keep their `items` and goods have
 * none. A course is type 2 here and goods are type 1, the reverse of the year-end and double
 * twelve pages.
 */
export const nationalPage = (user: User) => ({
  info: { ...campaignShare(user, '国庆不打烊，七天拿下一门'), back_img: national, er_code: materials },
  types: finals.map(({ id, title }) => ({ id, name: title })),
  lists: nationalOffers.map(({ course, ...offer }) => ({ ...offer, type: course ? 2 : 1 })),
})
