import { appConfig } from '@/config/appConfig'
import { $http, $quiet, apis, type Http, recordOf, refused, type ServerAnswer } from '@/request/api'
import type { Page } from '@/runtime/page'
import { push, relaunch } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

export interface ChapterNode {
  id: number
  name: string
  /** 1: a parent of further chapters; else a question set. */
  node_type: number
  exam_num: number
  /** Done in practice, and how many percent of it were right. */
  exercise_num: number
  exercise_rate: number
  /** The same of exams. */
  done_num: number
  done_rate: number
  progress_rate: number
  /** 0: locked; anything else, or nothing: open. */
  lock_status?: number
  /** Above 0: a trial chapter. */
  try_num: number
  /** Above 0: a friend who gets it sent may open it. */
  share_status: number
}

export interface ChapterListInfo {
  id: number
  title: string
  /** 6: mock papers. */
  type: number
  buy_status: number
  /** The chapter worked on last, of whatever level, if any. */
  chapter_id: number | ''
  /** The chapter of this list that holds it, if any. */
  last_id: number | ''
}

/** One level of a question bank. */
export interface Chapters {
  lists: ChapterNode[]
  info: ChapterListInfo
}

function chaptersIn(res: ServerAnswer<Chapters>): Chapters | undefined {
  const chapters = recordOf(res)
  return chapters?.lists && chapters.info && chapters
}

/** The top chapters of a course. If the server refuses them, the home page takes the page's place. */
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

/** Opens without buying. */
export const isTrial = ({ try_num }: ChapterNode) => try_num > 0

/** Neither bought, nor opened by a friend. */
export const hasLock = ({ lock_status }: ChapterNode) => lock_status === 0

/** Nor is it a trial. */
export const isLocked = (chapter: ChapterNode) => hasLock(chapter) && !isTrial(chapter)

export type Mode = 'practice' | 'exam'

const setPages = { practice: 'pages/vip-subject/detail', exam: 'pages/vip-subject/examDetail' }

/** Opens a question set. */
export const openSet = (mode: Mode, query: Parameters<typeof buildUrl>[1]) =>
  push(buildUrl(`/${setPages[mode]}`, query))
