import { remembered } from '../respond'
import { regulars, type User } from '../users'
import { campaignPlan } from './campaign'
import {
  type Course,
  campaignCourses,
  courseOf,
  courses,
  lectures,
  mayUse,
  wholeCourses,
  womenCourses,
} from './courses'
import { freeLessons } from './freeZone'
import { inYuan } from './money'
import { bankQuestions, type Question, questionsOn } from './questions'
import { hasLesson, lessonPrice, remainingBasket } from './singleLessons'
import { isPlanned, planLessons, planQuiz } from './studyPlans'
import { lessonSeconds, rateOf, watchedBy } from './watched'

/**
 * Where a lesson's video comes from: a plain file address, the video cloud ("protected": encrypted there), or a stream
 * in several picture qualities. "none": the lesson has no video.
 */
type Place = 'address' | 'cloud' | 'protected' | 'stream' | 'none'

interface Lesson {
  id: number
  course_id: number
  name: string
  /** The video's length in seconds. */
  length: number
  /** How many seconds of the video users may watch without having the course. */
  trial: number
  place: Place
}

interface Chapter {
  id: number
  name: string
  /** The kind of chapter. 1: the chapter has lessons, 2: the chapter is itself one lesson */
  node_type: 1 | 2
  lessons: Lesson[]
}

const special: Record<number, Partial<Lesson>> = {
  // Everybody may watch a minute of each course's first lesson. The lesson's id ends in 11 if the lesson belongs to a
  // chapter, and in 10 if it is itself a chapter.
  ...Object.fromEntries(
    courses.flatMap(({ id }) => [100 * id + 11, 100 * id + 10].map(lesson => [lesson, { trial: 60 }])),
  ),
  20111: { place: 'protected', trial: 60 },
  20112: { place: 'cloud' },
  20113: { place: 'stream', length: 60 },
  20115: { place: 'none' },
  20203: { trial: 60 },
  // Everybody may watch the first 60 seconds. As this video lasts only 4, all of it is free.
  20204: { trial: 60, length: 4 },
  20311: { trial: 30 },
  // This lesson is only a quiz.
  20425: { place: 'none', length: 0 },
}

const lesson = (course_id: number, id: number, name: string): Lesson => ({
  id,
  course_id,
  name,
  length: lessonSeconds,
  trial: 0,
  place: 'address',
  ...special[id],
})

type Outline = [name: string, lessons?: string[]][]

const chaptersFrom = (course: number, outline: Outline): Chapter[] =>
  outline.map(([name, lessons], i) => {
    const id = 100 * course + 10 * (i + 1)
    return {
      id,
      name,
      node_type: lessons ? 1 : 2,
      lessons: lessons
        ? lessons.map((name, n) => lesson(course, id + n + 1, name))
        : [lesson(course, id, name)],
    }
  })

const medicine: Outline = [
  [
    '第一章 绪论与常见症状',
    ['内科护理学怎么学', '发热病人的护理', '水肿病人的护理', '咯血与窒息的急救', '疼痛的评估'],
  ],
  [
    '第二章 循环系统疾病病人的护理',
    [
      '心脏的泵血与血压',
      '心力衰竭：左右怎么分',
      '心律失常的识别',
      '冠心病与心肌梗死',
      '高血压病人的健康教育',
    ],
  ],
  [
    '第三章 呼吸系统疾病病人的护理',
    ['慢性阻塞性肺疾病：为什么只能低流量吸氧', '支气管哮喘', '肺炎', '肺结核', '呼吸衰竭'],
  ],
  ['第四章 消化系统疾病病人的护理', ['消化性溃疡', '肝硬化', '急性胰腺炎', '上消化道出血']],
  ['考前串讲：内科护理学五十个必考点'],
]

const skills: Outline = [
  ['第一章 无菌技术与给药', ['无菌技术基本操作', '静脉输液', '肌内注射', '青霉素皮试']],
  ['第二章 急救操作', ['心肺复苏', '吸氧与吸痰', '洗胃', '止血包扎', '急救操作 小结测试']],
]

const revision: Outline = [
  ['第一章 开课之前', ['今年大纲变了什么', '三周怎么安排', '错题本怎么用']],
  [
    '第二章 逐个考点过',
    [
      '病因与发病机制',
      '症状与体征',
      '辅助检查怎么看',
      '治疗原则',
      '护理评估',
      '护理诊断',
      '病情观察与护理措施',
      '用药护理：剂量、速度和不良反应一次记住',
      '急救配合',
      '健康教育',
      '易错考点对比',
      '近五年真题精讲',
    ],
  ],
]

const surgery = freeLessons.map(({ id, name }) => lesson(202, id, name))

const outlines: Record<number, Chapter[]> = {
  201: chaptersFrom(201, medicine),
  202: [
    { id: 20210, name: '第一章 外科总论', node_type: 1, lessons: surgery.slice(0, 4) },
    ...surgery
      .slice(4)
      .map(only => ({ id: only.id, name: only.name, node_type: 2 as const, lessons: [only] })),
  ],
  203: chaptersFrom(203, campaignPlan),
  204: chaptersFrom(204, skills),
  1674: chaptersFrom(1674, [['第一讲 三个月怎么安排'], ['第二讲 真题怎么用'], ['第三讲 考场上的时间']]),
  ...Object.fromEntries(
    [...campaignCourses, ...wholeCourses, ...womenCourses].map(({ id }) => [id, chaptersFrom(id, revision)]),
  ),
  ...Object.fromEntries(
    lectures.map(({ id }) => [
      id,
      chaptersFrom(
        id,
        ['上篇 疾病与护理评估', '下篇 护理措施与健康教育'].map(name => [
          name,
          ['一', '二', '三', '四', '五'].map(n => `第${n}讲`),
        ]),
      ),
    ]),
  ),
}

export const lessonsOf = (course: number) => (outlines[course] ?? []).flatMap(({ lessons }) => lessons)

const allLessons = [...Object.keys(outlines).flatMap(course => lessonsOf(Number(course))), ...planLessons]

export const lessonOf = (id: unknown) => allLessons.find(lesson => lesson.id === Number(id))

const owns = (user: User, { course_id }: Lesson) => mayUse(user, course_id)

/** Whether a user may watch a lesson without having the course, because the lesson is free or was bought singly. */
const isUnlocked = (user: User, lesson: Lesson) =>
  !owns(user, lesson) && hasLesson(user, lesson.course_id, lesson.id)

/** Whether a user may watch a lesson, or at least its beginning. */
export const mayWatch = (user: User, lesson: Lesson) =>
  isPlanned(user, lesson.id) ?? (owns(user, lesson) || isUnlocked(user, lesson) || lesson.trial > 0)

const average = (numbers: number[]) => numbers.reduce((sum, n) => sum + n, 0) / (numbers.length || 1)

/** How much the user has watched of each lesson, in percent. Lessons that are only a quiz are left out. */
const ratesOf = (user: User, lessons: Lesson[]) =>
  lessons.filter(({ length }) => length).map(({ id }) => rateOf(user, id))

function headOf(user: User, { id, title, cover_img, sold }: Course) {
  const isOwned = mayUse(user, id)
  const isSoldSingly = !isOwned && !!remainingBasket(user, id)
  return {
    id,
    title,
    cover_img,
    virtual_sale_num: sold,
    node_num: lessonsOf(id).length,
    buy_status: isOwned ? 1 : 0,
    single_price: isSoldSingly ? inYuan(lessonPrice) : '',
  }
}

/** The chapters of a video course, with how much of each the user has watched. */
export function videoChapters(user: User, course_id: unknown) {
  const course = courseOf(course_id)
  const chapters = course && outlines[course.id]
  if (!chapters) return undefined
  return {
    info: headOf(user, course),
    lists: chapters.map(({ lessons, ...chapter }) => ({
      ...chapter,
      node_num: lessons.length,
      view_rate: average(ratesOf(user, lessons)) || '',
      try_num: lessons.filter(({ trial }) => trial).length,
    })),
  }
}

/** The lessons of a chapter. `chapter_id` can also be the id of one of its lessons. */
export function videoLessons(user: User, course_id: unknown, chapter_id: unknown) {
  const course = courseOf(course_id)
  const wanted = Number(chapter_id)
  const lessons = outlines[Number(course_id)]?.find(
    ({ id, lessons }) => id === wanted || lessons.some(lesson => lesson.id === wanted),
  )?.lessons
  if (!course || !lessons) return undefined
  const left = remainingBasket(user, course.id)
  return {
    info: headOf(user, course),
    lists: lessons.map(lesson => ({
      id: lesson.id,
      name: lesson.name,
      video_length: lesson.length,
      view_rate: rateOf(user, lesson.id) || '',
      try_num: lesson.trial,
      lock_status: isUnlocked(user, lesson) ? 1 : 0,
    })),
    ...(left && { single: { remaining_price: inYuan(left.total) } }),
  }
}

const plain = { url_type: 0, encrypt: '', video_id: '', video_url: '' }

const sources: Record<Place, (lesson: Lesson) => Partial<typeof plain> | undefined> = {
  address: ({ length }) => ({ video_url: `/files/media/${length < 60 ? 'preview' : 'lesson'}.webm` }),
  cloud: ({ id }) => ({ url_type: 1, video_id: `vod-${id}`, video_url: '/files/media/lesson.webm' }),
  protected: ({ id }) => ({
    url_type: 1,
    video_id: `vod-${id}`,
    encrypt: 'AliyunVoDEncryption',
    video_url: '/files/media/lesson.webm',
  }),
  stream: () => ({ encrypt: 'HLSEncryption' }),
  none: () => undefined,
}

const streams = ['流畅', '高清'].map((Definition, i) => ({
  Definition,
  PlayURL: `/files/media/stream.m3u8?quality=${i}`,
}))

/** What a player needs for a lesson. Undefined when there is no video yet. */
export function videoOf(user: User, lesson: Lesson) {
  const source = sources[lesson.place](lesson)
  if (!source) return undefined
  return {
    info: {
      id: 900_000 + lesson.id,
      ...plain,
      ...source,
      cover_img: '',
      view_length: watchedBy(user).get(lesson.id)?.seconds ?? 0,
    },
    lists: lesson.place === 'stream' ? streams : [],
  }
}

/** The quizzes of the skills course, by the ids of their lessons. The third lesson of each chapter has no quiz. */
const quizzes: Record<number, Question[]> = {
  20411: [...bankQuestions(22), ...questionsOn('无菌技术')],
  20412: questionsOn('静脉输液'),
  20414: questionsOn('青霉素过敏'),
  20421: [...bankQuestions(23, 6), ...questionsOn('心肺复苏')],
  20422: questionsOn('吸氧与吸痰'),
  20424: questionsOn('止血包扎'),
  20425: bankQuestions(23, 6),
}

/** The questions of the quiz that follows a lesson. Empty if the lesson has no quiz. */
export const quizOf = ({ id }: Lesson): Question[] => planQuiz(id) ?? quizzes[id] ?? []

/** How many percent of the answers were right in each quiz that a user has done, by the lesson's id. */
export const quizzesOf = (user: User) =>
  remembered(
    user,
    'lesson quizzes',
    () =>
      new Map<number, number>(
        regulars.includes(user)
          ? [
              [20411, 75],
              [20412, 80],
            ]
          : [],
      ),
  )

/** A user's progress in a video course: the lessons watched and the quizzes done. Study lists show these figures. */
export function videoFigures(user: User, course: number) {
  const lessons = lessonsOf(course)
  const rates = ratesOf(user, lessons)
  const quizzes = lessons.filter(lesson => quizOf(lesson).length)
  const done = quizzes.flatMap(({ id }) => quizzesOf(user).get(id) ?? [])
  return {
    class_num: rates.length,
    study_num: rates.filter(rate => rate > 0).length,
    study_rate: Math.round(average(rates)),
    exam_num: quizzes.length,
    exercise_num: done.length,
    exercise_rate: Math.round(average(done)),
    done_rate: Math.round(average(done)),
  }
}
