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
  /** Its chapters, once they were loaded. */
  children?: ChapterRow[]
  /** They are on their way. */
  isLoading?: boolean
  open?: boolean
}

/** A list across all courses. */
export interface TopRow {
  /** What the server calls it. */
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
  /** How an entry is taken away, where the user may do so. */
  removal?: { path: string; text: string; byYear?: boolean }
}

/** The lists that a candidate's questions come to stand in, by their numbers in links. */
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
