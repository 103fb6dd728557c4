import { qrPicture } from '../pictures'
import { remembered } from '../respond'
import type { User } from '../users'
import { bankQuestions, type Question } from './questions'
import { lessonSeconds, rateOf } from './watched'

/** The state of a day in a study plan. 0: still to come, 1: over, 2: open, 3: opens when the user shares it */
type DayState = 0 | 1 | 2 | 3

interface PlanLesson {
  id: number
  course_id: number
  name: string
  /** The length of the lesson's video in seconds, or 0 if the lesson is a quiz. */
  length: number
  trial: number
  place: 'address'
  questions: Question[]
}

interface Day {
  id: number
  name: string
  state: DayState
  /** The kind of day. 1: the day has lessons, 2: the day is itself one lesson */
  node_type: 1 | 2
  lessons: PlanLesson[]
}

interface Plan {
  course_id: number
  title: string
  /** The number of the exam that the plan prepares for. Each exam has its own poster. */
  type: number
  days: Day[]
}

/** `content` is the length of a video in seconds, or for a quiz the ids of its questions. */
type LessonOutline = [name: string, content: number | number[]]

const plan = (
  course_id: number,
  title: string,
  type: number,
  days: [string, DayState, LessonOutline[]?][],
): Plan => ({
  course_id,
  title,
  type,
  days: days.map(([name, state, lessons], i) => {
    const id = 100 * course_id + 10 * (i + 1)
    const outline: LessonOutline[] = lessons ?? [[name, lessonSeconds]]
    return {
      id,
      name,
      state,
      node_type: lessons ? 1 : 2,
      lessons: outline.map(([name, content], n) => ({
        id: id + n + 1,
        course_id,
        name,
        length: typeof content === 'number' ? content : 0,
        trial: 0,
        place: 'address',
        questions: typeof content === 'number' ? [] : bankQuestions(...content),
      })),
    }
  }),
})

const newYearPlan = plan(1701, '新春七天备考冲刺', 2, [
  ['备考指南：怎么用好这七天', 2],
  ['第一天 基础护理', 1, [['无菌技术与给药', lessonSeconds]]],
  [
    '第二天 循环系统',
    2,
    [
      ['心力衰竭：左右怎么分', lessonSeconds],
      ['循环系统 小结测试', [1, 7, 8]],
      ['心电图速记', lessonSeconds],
    ],
  ],
  [
    '第三天 呼吸系统',
    2,
    [
      ['慢阻肺为什么只能低流量吸氧', lessonSeconds],
      ['呼吸系统 小结测试', [9, 11, 14]],
      ['呼吸系统 拓展练习', []],
    ],
  ],
  [
    '第四天 消化系统',
    3,
    [
      ['肝硬化腹水病人的护理', lessonSeconds],
      ['消化系统 小结测试', [16, 21]],
    ],
  ],
  ['第五天 外科护理', 3, [['外科休克', lessonSeconds]]],
  ['第六天 妇产与儿科', 0, [['新生儿黄疸', lessonSeconds]]],
  ['第七天 错题复盘', 0, [['题干里的关键词', lessonSeconds]]],
])

const holiday = (course_id: number, type: number) =>
  plan(
    course_id,
    '放假不停学',
    type,
    [
      ['第一天 循环系统', [1, 7, 8]],
      ['第二天 呼吸系统', [9, 11, 14]],
      ['第三天 消化系统', [16, 21]],
      ['第四天 外科护理', [32, 37]],
    ].map(([name, questions]) => [
      name as string,
      2,
      [
        ['名师精讲', lessonSeconds],
        ['随堂测试', questions as number[]],
      ],
    ]),
  )

/**
 * The teachers with their study plans. Links from a teacher contain the teacher's place in this list, and users without
 * such a link get the first teacher. `status` 1: all days of the plan are open, 0: only the first day.
 */
const teachers = [
  { plan: holiday(1710, 2), status: 0, name: '岚川教务老师' },
  { plan: holiday(1711, 3), status: 1, name: '陈静老师' },
  { plan: holiday(1712, 4), status: 0, name: '周敏老师' },
]

const plans = [newYearPlan, ...teachers.map(({ plan }) => plan)]

export const planLessons = plans.flatMap(({ days }) => days.flatMap(({ lessons }) => lessons))

export const planQuiz = (id: number) => planLessons.find(lesson => lesson.id === id)?.questions

const sharedDays = (user: User) => remembered(user, 'shared plan days', () => new Set<number>())

const stateOf = (user: User, { id, state }: Day) => (sharedDays(user).has(id) ? 2 : state)

/** Whether a lesson of a study plan is open to the user. Undefined if the lesson belongs to no plan. */
export function isPlanned(user: User, lesson: number): boolean | undefined {
  for (const { days } of plans) {
    const at = days.findIndex(({ lessons }) => lessons.some(({ id }) => id === lesson))
    if (at < 0) continue
    const teacher = teachers.find(({ plan }) => plan.days === days)
    return teacher ? !at || teacher.status === 1 : stateOf(user, days[at]!) === 2
  }
  return undefined
}

/** Opens a day of the study plan to a user who has shared it. False if this day doesn't open by sharing. */
export function shareDay(user: User, id: unknown): boolean {
  const day = newYearPlan.days.find(day => day.id === Number(id))
  if (day?.state !== 3) return false
  sharedDays(user).add(day.id)
  return true
}

/** The user's latest result in each quiz, by the id of its lesson. */
const quizFigures = (user: User) =>
  remembered(user, 'plan quizzes', () => new Map<number, { done_num: number; done_rate: number }>())

export const planQuizDone = (user: User, lesson: number, done_num: number, done_rate: number) =>
  quizFigures(user).set(lesson, { done_num, done_rate })

const lessonsOf = (user: User, day: Day) =>
  day.lessons.map(({ id, name, length, questions }) => ({
    id,
    name,
    video_length: length,
    view_rate: Math.round(rateOf(user, id)),
    exam_num: questions.length,
    ...(quizFigures(user).get(id) ?? { done_num: 0, done_rate: 0 }),
  }))

export const currentPlan = { course_id: newYearPlan.course_id, type: newYearPlan.type }

export function planChapters(user: User, course_id: unknown) {
  const plan = plans.find(plan => plan.course_id === Number(course_id))
  return (
    plan && {
      info: { id: plan.course_id, title: plan.title },
      lists: plan.days.map(day => ({
        id: day.id,
        name: day.name,
        status: stateOf(user, day),
        node_type: day.node_type,
      })),
    }
  )
}

export function planChapter(user: User, id: unknown) {
  const day = plans.flatMap(({ days }) => days).find(day => day.id === Number(id))
  return day && { lists: lessonsOf(user, day) }
}

/** A teacher's plan with all its lessons. */
export function teacherPlan(user: User, tid: unknown) {
  const teacher = teachers[Number(tid)]
  if (!teacher) return undefined
  const { plan, status, name } = teacher
  return {
    info: { course_id: plan.course_id, type: plan.type, status, wx_code: qrPicture(name) },
    lists: plan.days.map(day => ({ id: day.id, name: day.name, children: lessonsOf(user, day) })),
  }
}
