import { recordOf, type ServerAnswer } from '@/request/api'

export interface QuestionOption {
  /** The letter shown for the option, like "A". */
  name: string
  /** The text that stands for this option in an answer. */
  value: string
  text: string
}

/** 1 single choice, 2 multiple choice, 4 one line of text, 5 several lines. */
type QuestionType = 1 | 2 | 4 | 5

/** 0 none, 1 picture, 2 audio, 3 video, 4 protected video, which has an id in place of an address. */
export type MediaKind = 0 | 1 | 2 | 3 | 4

/** In the server's fields, "exam" mostly means a question, and "chapter" the set that it belongs to. */
export interface QuestionItem {
  id: number | string
  /** The id of the question in record lists. There, `id` is the id of the list entry. */
  exam_id?: number | string
  /** `course_id` and `chapter_id` come with lists that mix questions of several sets. */
  course_id?: number | string
  chapter_id?: number | string
  name: string
  type: QuestionType
  option: QuestionOption[]
  /** The right answer: option values joined by ",", or the text to type. */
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
  /** The answer that the user handed in. Only sent with an analysis. */
  check_answer?: string
  /** The answer that the user gave earlier. Only sent with record lists. */
  done_answer?: string
  /** The chosen values in the order of the taps, or the typed text alone. Set by the app, not by the server. */
  userAnswer: string[]
  /** Whether the answer and its analysis are revealed. Set by the app, not by the server. */
  showAnswer?: boolean
}

/**
 * Returns the ids by which the server finds a question. Each page has its own function for that, because the ids of the
 * course and the chapter come from different places.
 */
export type IdsOf = (question: QuestionItem) => Record<string, string | number | undefined>

export interface QuestionSetInfo {
  /** The id under which answers are cached. It may differ from the chapter that the page was opened with. */
  chapter_id: number | string
  chapter_name: string
  /** The name of a set that a user composed. Such a set is no chapter. */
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

/** The data that the app sends when the user hands in a set. */
export interface AnswerSheet {
  /** The longest run of right answers. */
  right_num: number
  exams: AnswerEntry[]
}

/** Answers by question id. The cache of an exam also holds the seconds passed, under `exam_time`. */
export type CachedAnswers = Record<string, string | number | null>

/** Fields that `recordOf` must not turn into numbers, even if their text looks like one. */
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

/** The record in a server's answer, or `undefined` if it holds no questions. `texts`: more fields to keep as text. */
export function questionsIn<T extends { lists?: QuestionItem[] }>(res: ServerAnswer<T>, ...texts: string[]) {
  const record = recordOf(res, questionTexts, texts)
  return record?.lists && (record as T & { lists: QuestionItem[] })
}
