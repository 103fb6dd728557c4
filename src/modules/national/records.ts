import type { PaperCover, PaperPart } from '@/modules/mock/records'

/** An exam of the campaign, as its lists show it. */
export interface NationalExam {
  id: number
  name: string
  exam_time?: string
  /** 1 not started, 2 in progress, 3 over: its answer key is open. */
  status: number
  /** Of candidates. */
  exam_num?: number
  chapter_id: number
}

/** The cover of a national paper. */
export interface NationalPaper extends PaperCover {
  title: string
  /** 0: not started. */
  status: number
  /** Of the exam handed in last. */
  score?: number
  /** Make-up attempts left. */
  bu_num?: number
  /** The teacher whose link led here. */
  tid?: number
}

export interface NationalCover {
  info?: NationalPaper
  lists?: PaperPart[]
}

/** What a candidate hands in once, before the first exam. Fields that no form shows travel back as they came. */
export interface Registration {
  username?: string
  mobile?: string
  wx?: string
  unit?: string
  [field: string]: unknown
}
