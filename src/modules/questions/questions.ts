import { recordOf, type ServerAnswer } from '@/request/api'

export interface QuestionOption {
  /** The letter shown for the option, like "A". */
  name: string
  /** The text that stands for this option in the right answer and in the answers of users. */
  value: string
  text: string
}

/** How the user answers a question. 1: single choice, 2: multiple choice, 4: one line of text, 5: several lines. */
type QuestionType = 1 | 2 | 4 | 5

/**
 * The kind of file that belongs to a question or its analysis. 0: none, 1: picture, 2: audio, 3: video, 4: protected
 * video, for which the server sends an id instead of a URL.
 */
export type MediaKind = 0 | 1 | 2 | 3 | 4

/** A question. In the names of server fields, "exam" mostly means a question, and "chapter" a set of questions. */
export interface QuestionItem {
  id: number | string
  /** The question's id in the user's own lists, like "wrong questions", where `id` is the id of the list entry. */
  exam_id?: number | string
  /** In lists that mix questions of several sets, `course_id` and `chapter_id` tell where each question belongs. */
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
  /** What the user answered in a set that they have handed in. The server sends it for the analysis, for example. */
  check_answer?: string
  /**
   * What the user answered earlier. The server sends this, for example, in the list of the questions that the user got
   * wrong.
   */
  done_answer?: string
  /**
   * The values of the chosen options, in the order of the taps. For a typed answer, its text is the only entry. Set by
   * the app, not by the server.
   */
  userAnswer: string[]
  /** Whether the page shows the right answer and its explanation. Set by the app, not by the server. */
  showAnswer?: boolean
}

/**
 * Returns the ids by which the server finds a question. Each page has its own function for that, because the ids of the
 * course and the chapter come from different places.
 */
export type IdsOf = (question: QuestionItem) => Record<string, string | number | undefined>

export interface QuestionSetInfo {
  /** The id under which the user's answers to this set are saved. The id in the page's address may be another one. */
  chapter_id: number | string
  chapter_name: string
  /** The name of the set if a user has put it together. Such a set is no chapter, so it has no `chapter_name`. */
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

/** The data that the app sends when the user hands in the answers to a question set. */
export interface AnswerSheet {
  /** The largest number of right answers in a row. */
  right_num: number
  exams: AnswerEntry[]
}

/** The user's saved answers by question id, and values of the whole set, like `exam_time`, the seconds spent on it. */
export type CachedAnswers = Record<string, string | number | null>

/** `recordOf` turns texts that look like numbers into numbers. These fields must stay text. */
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

/**
 * Returns the data of a server's answer, or `undefined` if it has no list of questions. `texts`: the names of fields,
 * besides `questionTexts`, whose texts must not be turned into numbers.
 */
export function questionsIn<T extends { lists?: QuestionItem[] }>(res: ServerAnswer<T>, ...texts: string[]) {
  const record = recordOf(res, questionTexts, texts)
  return record?.lists && (record as T & { lists: QuestionItem[] })
}
