import type { PaperCover, PaperPart } from '@/modules/mock/papers'

/** An exam in the lists of national mock exams. */
export interface NationalExam {
  id: number
  name: string
  exam_time?: string
  /** The state of the exam. 1: not started, 2: in progress, 3: over. The answer key can then be read. */
  status: number
  /** Number of candidates. */
  exam_num?: number
  chapter_id: number
}

/** The data on the cover page of a national mock exam. */
export interface NationalPaper extends PaperCover {
  title: string
  /** The state of the exam. 0: not started (in `NationalExam`, 1 stands for this), else: started. */
  status: number
  /** Score of the exam handed in last. */
  score?: number
  /** How many make-up attempts the user has left. */
  bu_num?: number
  /** The id of the teacher whose link the user followed. */
  tid?: number
}

export interface NationalCoverAnswer {
  info?: NationalPaper
  lists?: PaperPart[]
}

/** What candidates fill in once, before their first exam. Fields that the form doesn't show are sent back unchanged. */
export interface Registration {
  username?: string
  mobile?: string
  wx?: string
  unit?: string
  [field: string]: unknown
}
