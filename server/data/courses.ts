import { remembered } from '../answers'
import { picture } from '../pictures'
import type { User } from '../users'
import { nursingNotes } from './bookNotes'
import { dayText } from './dates'

/** `type` 1, 2, 6: question bank (`temp_type` 1: list, else tree); 3, 4: video course; 7: e-book. */
export interface Course {
  id: number
  type: number
  temp_type: number
  title: string
  cover_img: string
  price: string
  original_price: string
  label: string[]
  sales: number
}

const course = (
  id: number,
  [type, temp_type]: [number, number],
  title: string,
  cover: string,
  [price, original_price]: [string, string],
  label: string[],
  sales: number,
): Course => ({
  id,
  type,
  temp_type,
  title,
  cover_img: picture(type === 7 ? 'book' : 'course', cover),
  price,
  original_price,
  label,
  sales,
})

/** Taught together, as a class. */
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
  course(
    211 + i,
    [3, 0],
    `${subject} 精讲课`,
    `${subject}\n精讲课`,
    ['99.00', '139.00'],
    ['讲义'],
    420 - 17 * i,
  ),
)

/** The exams as campaigns count them. */
export const campaignExams = [
  { type: 2, title: '护士资格' },
  { type: 3, title: '初级护师' },
  { type: 4, title: '主管护师' },
]

/** Made for campaigns, which give them away: seven for each exam. */
export const campaignCourses = campaignExams.flatMap(({ type, title }) =>
  ['基础护理', '内科护理', '外科护理', '妇产科护理', '儿科护理', '考点速记', '考前押题'].map((subject, i) =>
    course(
      400 + 10 * type + i,
      [3, 0],
      `${title} ${subject}冲刺课`,
      `${subject}\n冲刺课`,
      ['9.90', '99.00'],
      ['讲义'],
      3120 - 60 * i * type,
    ),
  ),
)

/** The whole of an exam in one course, to be tried from a campaign. */
export const wholeCourses = campaignExams.map(({ type, title }) =>
  course(
    229 + type,
    [3, 0],
    `${title} 一站通关课`,
    `${title}\n一站通关`,
    ['299.00', '499.00'],
    ['讲义', '可试看'],
    2140 - 130 * type,
  ),
)

/** The little books of campaigns, one for each subject of the notes. */
export const campaignBooks = Object.keys(nursingNotes).map((subject, i) =>
  course(311 + i, [7, 0], `${subject} 口袋笔记`, `${subject}\n口袋笔记`, ['6.00', '12.00'], [], 980 - 43 * i),
)

/** What the page of the video courses leads to. */
export const womenCourses = [
  { id: 124, subject: '内科护理学' },
  { id: 148, subject: '外科护理学' },
  { id: 149, subject: '妇产科护理学' },
].map(({ id, subject }) =>
  course(
    id,
    [3, 0],
    `${subject} 单科精讲课`,
    `${subject}\n单科精讲`,
    ['99.00', '199.00'],
    ['讲义', '回放'],
    1310 + id,
  ),
)

export const courses = [
  course(
    101,
    [1, 2],
    '2027护士资格考试 章节题库精讲精练',
    '护士资格\n章节题库',
    ['199.00', '299.00'],
    ['含解析', '可重做'],
    2368,
  ),
  course(
    102,
    [2, 1],
    '护士资格 历年真题（2016-2026）',
    '历年真题\n逐题解析',
    ['99.00', '159.00'],
    ['真题', '含解析'],
    5120,
  ),
  course(103, [6, 1], '主管护师 考前冲刺密卷', '主管护师\n考前冲刺', ['68.00', '128.00'], ['冲刺'], 930),
  course(104, [1, 1], '初级护师 高频考点题库', '初级护师\n高频考点', ['129.00', '199.00'], ['含解析'], 746),
  course(
    105,
    [1, 2],
    '2027护士资格考试 全程备考班',
    '护士资格\n全程备考',
    ['269.00', '399.00'],
    ['章节题库', '模考', '含解析'],
    1503,
  ),
  course(
    106,
    [6, 1],
    '2028护士资格考试 新大纲题库（更新中）',
    '2028新大纲\n题库',
    ['159.00', '199.00'],
    ['新大纲'],
    36,
  ),
  course(
    107,
    [6, 1],
    '2027护士资格考试 人机模拟卷',
    '护士资格\n人机模拟',
    ['88.00', '128.00'],
    ['模考', '含解析'],
    1207,
  ),
  course(
    179,
    [6, 1],
    '护士资格 考前押题三套卷',
    '考前押题\n三套卷',
    ['39.90', '99.00'],
    ['押题', '含解析'],
    8264,
  ),
  course(
    201,
    [3, 0],
    '内科护理学 系统精讲班',
    '内科护理学\n系统精讲',
    ['399.00', '599.00'],
    ['直播回放', '讲义'],
    1874,
  ),
  course(202, [4, 0], '外科护理学 考点串讲', '外科护理学\n考点串讲', ['259.00', '359.00'], ['可试看'], 655),
  course(
    203,
    [3, 0],
    '护士资格考试 名师直播冲刺班',
    '名师直播\n考前冲刺',
    ['499.00', '699.00'],
    ['直播', '回放', '讲义'],
    988,
  ),
  course(204, [4, 0], '护理操作视频课 含随堂测验', '护理操作\n随堂测验', ['139.00', '199.00'], ['测验'], 274),
  course(301, [7, 0], '内科护理学 高频考点电子书', '内科护理\n重点笔记', ['39.90', '59.90'], ['可试读'], 812),
  course(302, [7, 0], '护理三基 考前速记口诀', '护理三基\n速记口诀', ['6.00', '12.00'], [], 3410),
  ...lectures,
  course(1674, [3, 0], '护士资格考试 备考公开课', '备考公开课\n免费听', ['0.00', '59.00'], ['免费'], 20_456),
  ...campaignCourses,
  ...wholeCourses,
  ...campaignBooks,
  ...womenCourses,
]

/** Videos and books stay with those who bought them, question banks until their exam. */
export const isForGood = ({ type }: Course) => [3, 4, 7].includes(type)

const slogans: Record<number, string> = { 3: '跟着老师一步步学', 4: '跟着老师一步步学', 7: '随身带着读' }

/** What a course is good for, in a word. */
export const sloganOf = ({ type }: Course) => slogans[type] ?? '每道题都有解析'

export const courseOf = (id: unknown) => courses.find(course => course.id === Number(id))

/** What the sample user has by a class: all lectures but the last. */
export const ownClass = lectures.slice(0, -1).map(({ id }) => id)

/** The courses that a user owns, by their ids, with the day each of them came. */
export const ownedCourses = (user: User) =>
  remembered(user, 'courses', () => {
    const bought = user.id === 10001 ? [101, 102, 106, 107, 201, 204, 301, ...ownClass] : []
    return new Map(bought.map(id => [id, dayText(new Date(), -120)]))
  })

export const giveCourse = (user: User, id: number) => ownedCourses(user).set(id, dayText(new Date()))

/** What membership includes: 2 the whole course, 1 its first chapter. */
export const forMembers: Record<number, 1 | 2> = { 201: 2, 202: 1, 203: 2, 102: 2, 103: 2, 104: 2, 301: 2 }

/** What of a course a user's membership opens: as above, or 0 nothing. */
export const openedTo = (user: User, course: number) => (user.level && forMembers[course]) || 0

/** Whether a whole course is open to a user: by its purchase or by a membership. */
export const mayUse = (user: User, course: number) =>
  ownedCourses(user).has(course) || openedTo(user, course) === 2

/** Chapters that others opened for a user by following a shared link. */
export const sharedChapters = (user: User) => remembered(user, 'sharedChapters', () => new Set<number>())

/** What lists show as sold, in the two counts that sale pages add up. */
export function soldCounts(sales: number) {
  const virtual_sale_num = Math.floor(sales / 5)
  return { sale_num: String(sales - virtual_sale_num), virtual_sale_num }
}

/** A course as lists send it. */
export const courseItem = (user: User, { sales, ...item }: Course) => ({
  ...item,
  buy_status: mayUse(user, item.id) ? 1 : 0,
  buy_num: sales,
})
