import { appConfig } from '@/config/appConfig'
import { $http, $quiet, apis, type Http, recordOf, refused, type ServerAnswer } from '@/request/api'
import type { Page } from '@/runtime/page'
import { push, relaunch } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

export interface ChapterNode {
  id: number
  name: string
  /** 1: the chapter contains further chapters. Any other value: it is a question set. */
  node_type: number
  exam_num: number
  /** How many questions were done in practice. `exercise_rate`: how many percent of them were right. */
  exercise_num: number
  exercise_rate: number
  /** How many questions were done in exams. `done_rate`: how many percent of them were right. */
  done_num: number
  done_rate: number
  progress_rate: number
  /** 0: the chapter is locked. Any other value, or none: it is open. */
  lock_status?: number
  /** Above 0: the user can try the chapter without buying the course. */
  try_num: number
  /** Above 0: the user can unlock the chapter by sharing it. It opens once a friend has followed the link. */
  share_status: number
}

export interface ChapterListInfo {
  id: number
  title: string
  /** The kind of course. 6: it consists of mock papers, else of ordinary question sets. */
  type: number
  buy_status: number
  /** The id of the chapter or question set, on any level, with which the user goes on. Empty if there is none. */
  chapter_id: number | ''
  /** The id of the entry in `lists` that is, or contains, the chapter `chapter_id`. Empty if there is none. */
  last_id: number | ''
}

/** The chapters on one level of a question bank: the top level, or the content of one parent chapter. */
export interface Chapters {
  lists: ChapterNode[]
  info: ChapterListInfo
}

function chaptersIn(res: ServerAnswer<Chapters>): Chapters | undefined {
  const chapters = recordOf(res)
  return chapters?.lists && chapters.info && chapters
}

/** Loads the top chapters of a course. If the server refuses them, the home page opens instead. */
export async function loadChapters(page: Page, id: string | undefined, request: Http) {
  const res = await request<Chapters>(apis.courseChapterExam, { id })
  if (refused(res) && request !== $quiet) page.later(1500, () => relaunch(`/${appConfig.entryPage}`))
  return chaptersIn(res)
}

export const loadSubChapters = async (
  course_id: string | undefined,
  chapter_id: number | string | undefined,
  request = $http,
) => chaptersIn(await request<Chapters>(apis.courseChapterExamChild, { course_id, chapter_id }))

export const isParent = ({ node_type }: Pick<ChapterNode, 'node_type'>) => node_type === 1

/** Whether the chapter is free to try. */
export const isTrial = ({ try_num }: ChapterNode) => try_num > 0

/** Whether the chapter is locked: the user has neither bought it nor unlocked it by sharing it with a friend. */
export const hasLock = ({ lock_status }: ChapterNode) => lock_status === 0

/** Whether the chapter is neither bought nor unlocked by sharing, nor free to try. */
export const isLocked = (chapter: ChapterNode) => hasLock(chapter) && !isTrial(chapter)

export type Mode = 'practice' | 'exam'

const setPages = { practice: 'pages/vip-subject/detail', exam: 'pages/vip-subject/examDetail' }

export const openSet = (mode: Mode, query: Parameters<typeof buildUrl>[1]) =>
  push(buildUrl(`/${setPages[mode]}`, query))
