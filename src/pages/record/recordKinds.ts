import { apis } from '@/request/api'

export interface SubChapterRow {
  id: number
  name: string
}

export interface ChapterRow extends SubChapterRow {
  total_num: number
  children?: SubChapterRow[]
  open?: boolean
}

export interface CourseRow {
  id: number
  title: string
  /** The chapters, once they are loaded. */
  children?: ChapterRow[]
  /** The chapters are loading. */
  isLoading?: boolean
  open?: boolean
}

/**
 * A list of questions from all courses, like "全部题目" (all questions). The page shows it as a button above the courses.
 */
export interface TopRow {
  /** The server's id for the list. */
  type: number | string
  title: string
  total_num: number
}

export interface RecordKind {
  title: string
  index: string
  chapters: string
  exams: string
  action: string
  /**
   * For deleting a question from the list: the path of the request, and the text that asks the user to confirm. Missing
   * if the user can't delete questions from such lists.
   */
  removal?: { path: string; text: string; byYear?: boolean }
}

/**
 * The three kinds of question lists: questions that the user got wrong, has written notes on, or has starred. Links
 * name a kind by its index in this array, so the order must stay.
 */
export const recordKinds: [RecordKind, RecordKind, RecordKind] = [
  {
    title: '错题',
    index: 'record/index',
    chapters: 'record/wrong_chapter',
    exams: apis.recordWrongExams,
    action: apis.recordWrongAction,
    removal: { path: apis.recordWrongDel, text: '请问是否删除此错题?', byYear: true },
  },
  {
    title: '笔记',
    index: 'record/note',
    chapters: 'record/note_chapter',
    exams: apis.recordNoteExams,
    action: apis.recordNoteAction,
    removal: { path: apis.recordNoteDel, text: '请问是否删除此笔记?' },
  },
  {
    title: '收藏',
    index: 'record/collect',
    chapters: 'record/collect_chapter',
    exams: apis.recordCollectExams,
    action: apis.recordCollectAction,
  },
]
