import { recordOf, type ServerAnswer } from '@/request/api'

export interface QuestionOption {
  /** The letter in the bubble. */
  name: string
  /** What an answer holds for this option. */
  value: string
  text: string
}

/** 1 single choice, 2 multiple choice, 4 one line of text, 5 several lines. */
type QuestionType = 1 | 2 | 4 | 5

/** 0 none, 1 picture (stems only), 2 audio, 3 video, 4 protected video, whose address is an id. */
export type MediaKind = 0 | 1 | 2 | 3 | 4

/** In the server's fields, "exam" mostly means a question, and "chapter" the set that it belongs to. */
export interface QuestionItem {
  id: number | string
  /** Of an entry in a record list, whose `id` is its own: the question's. */
  exam_id?: number | string
  /** Where questions of several sets may come together. */
  course_id?: number | string
  chapter_id?: number | string
  name: string
  type: QuestionType
  option: QuestionOption[]
  /** Option values joined by ",". */
  answer: string
  analyze: string
  knowledge_point?: string
  /** Difficulty, 0 to 5. */
  star: number
  image?: string
  iv_type: MediaKind
  img_video?: string
  file_type: MediaKind
  analyze_file?: string
  collect_status: 0 | 1
  /** The answer handed in; comes with an analysis. */
  check_answer?: string
  /** The earlier answer; comes with a record list. */
  done_answer?: string
  /** The values chosen, in the order of the taps, or the one typed text. Added by the pages. */
  userAnswer: string[]
  /** Answer and analysis are revealed. Added by the pages. */
  showAnswer?: boolean
}

/** How a page names a question to the server: pages take the course and the chapter from different places. */
export type IdsOf = (question: QuestionItem) => Record<string, string | number | undefined>

export interface QuestionSetInfo {
  /** Keys the answer cache; may differ from the chapter that the page was opened with. */
  chapter_id: number | string
  chapter_name: string
  /** Of a set that a user composed, which is no chapter. */
  name?: string
  top_name: string
  index_name?: string
  index_url?: string
  id?: number | string
  course_id?: number | string
  doubt_status?: 0 | 1
}

export interface QuestionSet {
  info: QuestionSetInfo
  lists: QuestionItem[]
}

export interface AnswerEntry {
  id: number | string
  answer: string
}

/** What is handed in of a set. */
export interface AnswerSheet {
  /** The longest run of right answers. */
  right_num: number
  exams: AnswerEntry[]
}

/** Question ids with their answers; the exam's cache also holds the clock under `exam_time`. */
export type CachedAnswers = Record<string, string | number | null>

/** Fields that are texts even when they read like numbers. */
export const questionTexts = [
  'analyze',
  'knowledge_point',
  'check_answer',
  'done_answer',
  'image',
  'img_video',
  'analyze_file',
  'top_name',
  'chapter_name',
]

/** The record of an answer that brings questions; nothing where they are missing. `texts`: further fields that are. */
export function questionsIn<T extends { lists?: QuestionItem[] }>(res: ServerAnswer<T>, ...texts: string[]) {
  const record = recordOf(res, questionTexts, texts)
  return record?.lists && (record as T & { lists: QuestionItem[] })
}
