import { studyChanged } from '@/modules/study/studyChanged'
import { openWeb } from '@/modules/webpages/webpages'
import { push, replace } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

/** The fields of a course that decide which page it opens. */
export interface OpenableCourse {
  id: number | string
  /** The kind of course. 1, 2, 6: question bank. 7: e-book. Any other value: video course. */
  type: number | string
  /** Only for question banks. 1: the chapters are shown as a list; else as a tree. */
  temp_type?: number | string
  buy_status?: number | string
}

export type CourseTarget = 'sale' | 'list' | 'tree' | 'book' | 'video'

export const courseRoutes: Record<CourseTarget, string> = {
  sale: 'pages/course_purchase/course',
  list: 'pages/vip-subject/list',
  tree: 'pages/vip-subject/course',
  book: 'pages/books_index/books_index',
  video: 'pages/video_class/video_class',
}

/** The page that a tap on a course opens. `owned`: the course counts as bought, whatever `buy_status` says. */
export function courseTarget({ type, temp_type, buy_status }: OpenableCourse, owned = false): CourseTarget {
  if (!owned && !Number(buy_status)) return 'sale'
  if ([1, 2, 6].includes(Number(type))) return Number(temp_type) === 1 ? 'list' : 'tree'
  return Number(type) === 7 ? 'book' : 'video'
}

type Pairs = Parameters<typeof openWeb>[1]
type After = Parameters<typeof openWeb>[2]

interface OpenOptions {
  /** true: a course that the user owns opens as a web page. */
  web?: boolean
  /** true: the course counts as bought, whatever `buy_status` says. */
  owned?: boolean
  /**
   * What is added to the link, depending on the page that opens. `pairs`: keys and values for the query. `after`: names
   * of data about the user, like `avatar`, that go to the end of the link if the course opens as a web page.
   */
  pairs?: Partial<Record<CourseTarget, Pairs>>
  after?: Partial<Record<CourseTarget, After>>
}

export function openCourse(course: OpenableCourse, { web, owned, pairs = {}, after = {} }: OpenOptions = {}) {
  const target = courseTarget(course, owned)
  const route = courseRoutes[target]
  const query = { id: course.id, ...pairs[target] }
  if (web && target !== 'sale') openWeb(route, query, after[target])
  else push(buildUrl(`/${route}`, query))
  if (target !== 'sale') studyChanged()
}

/** A course in the lists of the study page, where the server gives its `id` and `type` other names. */
export interface StudyEntry extends Omit<OpenableCourse, 'id' | 'type'> {
  course_id: OpenableCourse['id']
  course_type: OpenableCourse['type']
}

export const courseOfEntry = ({ course_id, course_type, ...rest }: StudyEntry): OpenableCourse => ({
  ...rest,
  id: course_id,
  type: course_type,
})

/**
 * Opens the sale page of a course in place of the current page, to which the user can't return then. To keep the
 * current page, use `openOffer`.
 */
export const buyCourse = (id: number | string, sce?: string) =>
  replace(buildUrl(`/${courseRoutes.sale}`, { id, sce }))
