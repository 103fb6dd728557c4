import { openWeb } from '@/modules/webpages/webpages'
import { insideApp, postToHost } from '@/platform/webView'
import { push, replace } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

/** What decides where a course leads. */
export interface CourseCard {
  id: number | string
  /** 1, 2, 6: question bank; 7: e-book; else a video course */
  type: number | string
  /** Of question banks; 1: their chapters as a list, else as a tree. */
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

/** What a tap on a course opens; `owned` skips the question whether it was bought. */
export function courseTarget({ type, temp_type, buy_status }: CourseCard, owned = false): CourseTarget {
  if (!owned && !Number(buy_status)) return 'sale'
  if ([1, 2, 6].includes(Number(type))) return Number(temp_type) === 1 ? 'list' : 'tree'
  return Number(type) === 7 ? 'book' : 'video'
}

type Pairs = Parameters<typeof openWeb>[1]
type After = Parameters<typeof openWeb>[2]

interface Way {
  /** An owned course opens as a web page. */
  web?: boolean
  owned?: boolean
  /** Further link keys, by target; `after` stand behind the session of a web link. */
  pairs?: Partial<Record<CourseTarget, Pairs>>
  after?: Partial<Record<CourseTarget, After>>
}

export function openCourse(card: CourseCard, { web, owned, pairs = {}, after = {} }: Way = {}) {
  const target = courseTarget(card, owned)
  const route = courseRoutes[target]
  const query = { id: card.id, ...pairs[target] }
  if (web && target !== 'sale') openWeb(route, query, after[target])
  else push(buildUrl(`/${route}`, query))
}

/** An entry of the study lists: the same fields, two of them by other names. */
export interface StudyEntry extends Omit<CourseCard, 'id' | 'type'> {
  course_id: CourseCard['id']
  course_type: CourseCard['type']
}

export const studyCard = ({ course_id, course_type, ...rest }: StudyEntry): CourseCard => ({
  ...rest,
  id: course_id,
  type: course_type,
})

/**
 * To the sale page of a course from its other pages, in place of them unless `open` is `push`; the phone app opens it for
 * its web pages.
 */
export function buyCourse(id: number | string, sce = '', open: typeof push = replace) {
  if (insideApp()) postToHost('购买课程', { id })
  else open(buildUrl(`/${courseRoutes.sale}`, { id, sce }))
}
