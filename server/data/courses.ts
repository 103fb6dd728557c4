import { picture } from '../pictures'
import { remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { nursingNotes } from './bookNotes'
import { dayText, pastTime, today } from './dates'

/**
 * `type`: the kind of course. 1, 2, 6: question bank, 3, 4: video course, 7: e-book. `temp_type` 1: a question bank
 * whose chapters the app shows as a list, not as a tree
 */
export interface Course {
  id: number
  type: number
  temp_type: number
  title: string
  cover_img: string
  price: string
  original_price: string
  label: string[]
  sold: number
}

/** Makes a course. `cover` is the text on its picture. */
const course = ({
  cover,
  ...fields
}: Omit<Course, 'temp_type' | 'cover_img' | 'label'> & Partial<Course> & { cover: string }): Course => ({
  temp_type: 0,
  cover_img: picture(fields.type === 7 ? 'book' : 'course', cover),
  label: [],
  ...fields,
})

/** The video courses of a class, one for each subject. */
export const lectures = [
  '基础护理学',
  '循环系统疾病护理',
  '呼吸系统疾病护理',
  '消化系统疾病护理',
  '泌尿系统疾病护理',
  '血液系统疾病护理',
  '神经系统疾病护理',
  '内分泌与代谢疾病护理',
  '妊娠、分娩和产褥期疾病护理',
  '新生儿与儿科疾病护理',
  '精神障碍护理',
  '护理管理与伦理',
].map((subject, i) =>
  course({
    id: 211 + i,
    type: 3,
    title: `${subject} 精讲课`,
    cover: `${subject}\n精讲课`,
    price: '99.00',
    original_price: '139.00',
    label: ['讲义'],
    sold: 420 - 17 * i,
  }),
)

/** The exams, each with the number (`type`) that campaigns use for it. */
export const campaignExams = [
  { type: 2, title: '护士资格' },
  { type: 3, title: '初级护师' },
  { type: 4, title: '主管护师' },
]

/** Courses that campaigns give away: seven for each exam. */
export const campaignCourses = campaignExams.flatMap(({ type, title }) =>
  ['基础护理', '内科护理', '外科护理', '妇产科护理', '儿科护理', '考点速记', '考前押题'].map((subject, i) =>
    course({
      id: 400 + 10 * type + i,
      type: 3,
      title: `${title} ${subject}冲刺课`,
      cover: `${subject}\n冲刺课`,
      price: '9.90',
      original_price: '99.00',
      label: ['讲义'],
      sold: 3120 - 60 * i * type,
    }),
  ),
)

/** For each exam, one course on all its subjects. Campaigns let users try it. */
export const wholeCourses = campaignExams.map(({ type, title }) =>
  course({
    id: 229 + type,
    type: 3,
    title: `${title} 一站通关课`,
    cover: `${title}\n一站通关`,
    price: '299.00',
    original_price: '499.00',
    label: ['讲义', '可试看'],
    sold: 2140 - 130 * type,
  }),
)

/** Small books for campaigns, one for each subject in `nursingNotes`. */
export const campaignBooks = Object.keys(nursingNotes).map((subject, i) =>
  course({
    id: 311 + i,
    type: 7,
    title: `${subject} 口袋笔记`,
    cover: `${subject}\n口袋笔记`,
    price: '6.00',
    original_price: '12.00',
    sold: 980 - 43 * i,
  }),
)

/**
 * Video courses that each teach a single subject. The name comes from a campaign that advertises them: its path on the
 * server is `single/women`.
 */
export const womenCourses = [
  { id: 124, subject: '内科护理学' },
  { id: 148, subject: '外科护理学' },
  { id: 149, subject: '妇产科护理学' },
].map(({ id, subject }) =>
  course({
    id,
    type: 3,
    title: `${subject} 单科精讲课`,
    cover: `${subject}\n单科精讲`,
    price: '99.00',
    original_price: '199.00',
    label: ['讲义', '回放'],
    sold: 1310 + id,
  }),
)

export const courses = [
  course({
    id: 101,
    type: 1,
    temp_type: 2,
    title: '2027护士资格考试 章节题库精讲精练',
    cover: '护士资格\n章节题库',
    price: '199.00',
    original_price: '299.00',
    label: ['含解析', '可重做'],
    sold: 2368,
  }),
  course({
    id: 102,
    type: 2,
    temp_type: 1,
    title: '护士资格 历年真题（2016-2026）',
    cover: '历年真题\n逐题解析',
    price: '99.00',
    original_price: '159.00',
    label: ['真题', '含解析'],
    sold: 5120,
  }),
  course({
    id: 103,
    type: 6,
    temp_type: 1,
    title: '主管护师 考前冲刺密卷',
    cover: '主管护师\n考前冲刺',
    price: '68.00',
    original_price: '128.00',
    label: ['冲刺'],
    sold: 930,
  }),
  course({
    id: 104,
    type: 1,
    temp_type: 1,
    title: '初级护师 高频考点题库',
    cover: '初级护师\n高频考点',
    price: '129.00',
    original_price: '199.00',
    label: ['含解析'],
    sold: 746,
  }),
  course({
    id: 105,
    type: 1,
    temp_type: 2,
    title: '2027护士资格考试 全程备考班',
    cover: '护士资格\n全程备考',
    price: '269.00',
    original_price: '399.00',
    label: ['章节题库', '模考', '含解析'],
    sold: 1503,
  }),
  course({
    id: 106,
    type: 6,
    temp_type: 1,
    title: '2028护士资格考试 新大纲题库（更新中）',
    cover: '2028新大纲\n题库',
    price: '159.00',
    original_price: '199.00',
    label: ['新大纲'],
    sold: 36,
  }),
  course({
    id: 107,
    type: 6,
    temp_type: 1,
    title: '2027护士资格考试 人机模拟卷',
    cover: '护士资格\n人机模拟',
    price: '88.00',
    original_price: '128.00',
    label: ['模考', '含解析'],
    sold: 1207,
  }),
  course({
    id: 179,
    type: 6,
    temp_type: 1,
    title: '护士资格 考前押题三套卷',
    cover: '考前押题\n三套卷',
    price: '39.90',
    original_price: '99.00',
    label: ['押题', '含解析'],
    sold: 8264,
  }),
  course({
    id: 201,
    type: 3,
    title: '内科护理学 系统精讲班',
    cover: '内科护理学\n系统精讲',
    price: '399.00',
    original_price: '599.00',
    label: ['直播回放', '讲义'],
    sold: 1874,
  }),
  course({
    id: 202,
    type: 4,
    title: '外科护理学 考点串讲',
    cover: '外科护理学\n考点串讲',
    price: '259.00',
    original_price: '359.00',
    label: ['可试看'],
    sold: 655,
  }),
  course({
    id: 203,
    type: 3,
    title: '护士资格考试 名师直播冲刺班',
    cover: '名师直播\n考前冲刺',
    price: '499.00',
    original_price: '699.00',
    label: ['直播', '回放', '讲义'],
    sold: 988,
  }),
  course({
    id: 204,
    type: 4,
    title: '护理操作视频课 含随堂测验',
    cover: '护理操作\n随堂测验',
    price: '139.00',
    original_price: '199.00',
    label: ['测验'],
    sold: 274,
  }),
  course({
    id: 301,
    type: 7,
    title: '内科护理学 高频考点电子书',
    cover: '内科护理\n重点笔记',
    price: '39.90',
    original_price: '59.90',
    label: ['可试读'],
    sold: 812,
  }),
  course({
    id: 302,
    type: 7,
    title: '护理三基 考前速记口诀',
    cover: '护理三基\n速记口诀',
    price: '6.00',
    original_price: '12.00',
    sold: 3410,
  }),
  ...lectures,
  course({
    id: 1674,
    type: 3,
    title: '护士资格考试 备考公开课',
    cover: '备考公开课\n免费听',
    price: '0.00',
    original_price: '59.00',
    label: ['免费'],
    sold: 20_456,
  }),
  ...campaignCourses,
  ...wholeCourses,
  ...campaignBooks,
  ...womenCourses,
]

/** Whether a course never expires: true for videos and books, false for question banks. */
export const isForGood = ({ type }: Course) => [3, 4, 7].includes(type)

const slogans: Record<number, string> = { 3: '跟着老师一步步学', 4: '跟着老师一步步学', 7: '随身带着读' }

export const sloganOf = ({ type }: Course) => slogans[type] ?? '每道题都有解析'

export const courseOf = (id: unknown) => courses.find(course => course.id === Number(id))

/** The courses that a user has as a member of a class. The sample user has all lectures but the last. */
export const classCourses = (user: User) =>
  user === sampleUser ? lectures.slice(0, -1).map(({ id }) => id) : []

/** The courses that a user has bought, by id, each with the day from which it is valid. */
export const boughtCourses = (user: User) =>
  remembered(user, 'courses', () => {
    // 212 and 216 are lectures that the sample user has bought in campaigns, although members of their class get these
    // lectures anyway.
    const bought = user === sampleUser ? [101, 102, 106, 107, 201, 204, 301, 212, 216] : []
    // Course 102 was bought almost a year ago, so that testers see a course that expires soon.
    return new Map(bought.map(id => [id, pastTime(id === 102 ? 345 : 120).slice(0, 10)]))
  })

/** If a question bank's title begins with a year, like "2027", this is the last day of that year. Otherwise empty. */
export function examEndOf({ title }: Course) {
  const [year] = title.match(/^20\d\d/) ?? []
  return year ? `${year}-12-31` : ''
}

/** The last day of a question bank: a year after the purchase, or the end of its exam year if that is later. */
export function lastDayOf(bank: Course, bought: string): string {
  return [dayText(new Date(`${bought}T00:00:00`), 365), examEndOf(bank)].sort()[1]!
}

/**
 * All courses that a user has: for the id of each course, the day from which it is valid. The day is empty for courses
 * that come with the user's class. Bought courses that have expired are left out.
 */
export const ownedCourses = (user: User) =>
  new Map([
    ...classCourses(user).map(id => [id, ''] as const),
    ...[...boughtCourses(user)].filter(([id, bought]) => {
      const course = courseOf(id)!
      return isForGood(course) || lastDayOf(course, bought) >= today()
    }),
  ])

/** Gives a user a course. If it is a question bank that the user still has, it lasts a year longer. */
export function giveCourse(user: User, id: number) {
  const course = courseOf(id)!
  const since = ownedCourses(user).get(id)
  const isLonger = since && !isForGood(course)
  boughtCourses(user).set(id, isLonger ? lastDayOf(course, since) : today())
}

/** The courses that sample users have begun without buying them, by user id. */
const trials: Record<number, number[]> = {
  10001: [103, 104, 105, 202, 203, 302],
  10003: [101, 201, 301, 204],
  10004: [102, 202],
  10011: [101, 302],
}

/** The courses that a user has begun: tried, watched, or bought in part. */
export const triedCourses = (user: User) => remembered(user, 'trials', () => new Set(trials[user.id]))

const forMembers = [201, 202, 203, 102, 103, 104, 301]

export const isForMembers = (course: number) => forMembers.includes(course)

/** Whether a user's membership opens a course. */
export const openedTo = (user: User, course: number) => user.level > 0 && isForMembers(course)

/** Whether a course is open to a user: by its purchase or by a membership. */
export const mayUse = (user: User, course: number) => ownedCourses(user).has(course) || openedTo(user, course)

/** The chapters that a user has unlocked by sharing a link that a friend then followed. */
export const sharedChapters = (user: User) => remembered(user, 'sharedChapters', () => new Set<number>())

/** Splits the number of sales into the two fields that sale pages add up. */
export function soldCounts(sold: number) {
  const virtual_sale_num = Math.floor(sold / 5)
  return { sale_num: String(sold - virtual_sale_num), virtual_sale_num }
}

/** A course as lists show it. */
export const courseItem = (user: User, { sold, ...item }: Course) => ({
  ...item,
  buy_status: mayUse(user, item.id) ? 1 : 0,
  buy_num: sold,
})
