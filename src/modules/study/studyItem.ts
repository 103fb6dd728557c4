import { courseOfEntry, openCourse, type StudyEntry } from '@/modules/courses/courses'
import { push } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

/** An entry in the list of what a user studies: a course, an exam point or a class package. */
export interface StudyItem extends StudyEntry {
  id: number
  course_type: number
  course_title?: string
  /** The title of an exam point. Question banks, video courses and e-books have only a `course_title`. */
  title?: string
  cover_img?: string
  effective_day?: string
  evaluation_status?: number
  /** 1 if there are mock exams for this course. Its row then has a button that leads to them. */
  everyday_status?: number
  /** 0 if the entry isn't pinned to the top of the list, otherwise another number. */
  top_num?: number
  /** The id of the article that opens when the user taps an exam point. */
  material_id?: number
  study_num?: number
  class_num?: number
  study_rate?: number
  exam_num?: number
  exercise_num?: number
  exercise_rate?: number
  done_num?: number
  done_rate?: number
  ebook_num?: number
  ebook_page?: number
  /**
   * The name of a class package. Only class packages have this field and the next two: how many video courses and
   * question banks they contain.
   */
  name?: string
  video_course_num?: number
  exam_course_num?: number
}

/**
 * Where a user's course is listed: in the study tab or on the page with the full list. Its row looks different in each
 * of the two.
 */
export type Look = 'tab' | 'list'

type Part = 'kind' | 'title' | 'pin' | 'until' | 'mock' | 'buy' | 'review'

/**
 * What the row of a user's course can show, like a title or a button to buy: in the study tab (`tab`) and on the page
 * with the full list (`list`). Both have one list of these parts for each category, in the order of the categories'
 * tabs.
 */
const parts: Record<Look, Part[][]> = {
  tab: [['kind', 'title', 'pin', 'until', 'mock', 'buy', 'review'], [], ['kind', 'title']],
  list: [
    ['title', 'pin', 'until', 'mock', 'buy', 'review'],
    ['title', 'mock', 'buy', 'review'],
    ['title', 'mock', 'buy', 'review'],
  ],
}

/**
 * The parts that the row of a course or exam point shows besides the user's progress. Undefined for a class package,
 * which isn't shown as a row but as a card.
 */
export function partsOf(item: StudyItem, position: number, look: Look): Part[] | undefined {
  const fits: { [part in Part]?: boolean } = {
    mock: !!item.everyday_status,
    buy: item.buy_status === 0,
    review: !!item.buy_status && item.evaluation_status === 0,
  }
  return parts[look][position]?.filter(part => fits[part] ?? true)
}

type Kind = 'bank' | 'video' | 'quizzes' | 'book'

const kinds: Record<number, Kind> = { 1: 'bank', 2: 'bank', 6: 'bank', 3: 'video', 4: 'quizzes', 7: 'book' }

const labels: Partial<Record<Kind, string>> = { bank: '题库', book: '电子书' }

export const kindLabel = (item: StudyItem) => labels[kinds[item.course_type]!] ?? '视频'

/**
 * A short text in a row, mostly about the user's progress. `rate` is a percentage. It is drawn as a bar or, if `mark`
 * names an icon, written as a number beside this icon.
 */
export interface Figure {
  text: string
  rate?: number
  mark?: 'ring' | 'practice' | 'exam'
}

export const percentOf = (done?: number, total?: number) =>
  total ? Math.round((100 * (done ?? 0)) / total) : 0

/** Builds a text in which missing values stay empty instead of reading "undefined". */
const text = (texts: TemplateStringsArray, ...values: unknown[]) =>
  String.raw({ raw: texts }, ...values.map(value => value ?? ''))

const bookFigures = (item: StudyItem): Figure[] => [
  { text: text`章节：${item.ebook_num}` },
  { text: text`页数：${item.ebook_page}` },
]

const lessonBar = (item: StudyItem): Figure => ({
  text: text`已学课时：${item.study_num}/${item.class_num}`,
  rate: item.study_rate,
})

const lessonRing = (item: StudyItem): Figure => ({
  text: text`已学：${item.study_num}课时`,
  rate: item.study_rate,
  mark: 'ring',
})

type Figures = Record<Kind, (item: StudyItem) => Figure[]>

const tabFigures: Figures = {
  video: item => [lessonBar(item), { text: text`进度：${item.study_rate}%`, rate: item.study_rate }],
  quizzes: item => [
    lessonBar(item),
    {
      text: text`测验课时：${item.exercise_num}/${item.exam_num}`,
      rate: percentOf(item.exercise_num, item.exam_num),
    },
  ],
  bank: item => [
    {
      text: text`练习模式：${item.exercise_num}/${item.exam_num}`,
      rate: percentOf(item.exercise_num, item.exam_num),
    },
    { text: text`正确率：${item.exercise_rate}%`, rate: item.exercise_rate },
    {
      text: text`考试模式：${item.done_num}/${item.exam_num}`,
      rate: percentOf(item.done_num, item.exam_num),
    },
    { text: text`正确率：${item.done_rate}%`, rate: item.done_rate },
  ],
  book: bookFigures,
}

const listFigures: Figures = {
  video: item => [lessonRing(item)],
  quizzes: item => [
    lessonRing(item),
    { text: text`测验：${item.exercise_num}/${item.exam_num}课时`, rate: item.done_rate, mark: 'exam' },
  ],
  bank: item => [
    { text: text`练习：${item.exercise_num}/${item.exam_num}`, rate: item.exercise_rate, mark: 'practice' },
    { text: text`考试：${item.done_num}/${item.exam_num}`, rate: item.done_rate, mark: 'exam' },
  ],
  book: bookFigures,
}

/**
 * The functions that make the short texts in a course's row, like the user's progress. They differ by the list that the
 * row stands in. `shop`: a list of courses on sale.
 */
const figures: Record<Look | 'shop', Figures> = {
  tab: tabFigures,
  list: listFigures,
  shop: {
    ...listFigures,
    quizzes: item => [
      lessonRing(item),
      {
        text: `测验：${item.exercise_num ?? 0}/${item.exam_num ?? 0}`,
        rate: item.exercise_rate,
        mark: 'exam',
      },
    ],
  },
}

/**
 * The short texts in the row of a course, like the user's progress. Undefined for an exam point: its row shows a title
 * instead.
 */
export const figuresOf = (item: StudyItem, look: keyof typeof figures): Figure[] | undefined =>
  figures[look][kinds[item.course_type]!]?.(item)

/**
 * Opens a course. `look` tells where the user has tapped it: in the study tab or a class package ("tab"), or on the
 * page with the full list ("list"). The address of the course page gets different query parameters in the two cases.
 */
export function openStudy(item: StudyItem, look: Look = 'tab') {
  const { course_title } = item
  const keys =
    look === 'tab'
      ? { after: { list: ['avatar' as const], tree: ['avatar' as const] } }
      : { pairs: { list: { course_title }, tree: { course_title } } }
  openCourse(courseOfEntry(item), { web: true, ...keys })
}

export const openPoint = ({ material_id, course_title }: StudyItem) =>
  push(buildUrl('/pages/point/point', { id: material_id, course_title }))
