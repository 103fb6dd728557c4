import { type QuestionItem, questionTexts } from '@/modules/questions/questions'
import { recordOf, type ServerAnswer } from '@/request/api'

/** A part of a mock exam paper without its questions, for the pages before the exam. */
export interface PaperPart {
  id: number
  name: string
  /** The type of the questions in this part. */
  alias_name: string
  exam_num: number
}

/** The data on the cover page of every mock exam paper. */
export interface PaperCover {
  id: number
  /** A second id, which only monthly and national papers have. Requests about their exam need it instead of `id`. */
  chapter_id?: number
  /** The name of the paper's subject. */
  name: string
  total_score: number
  exam_minutes: number
  /** The id of the exam that the user handed in last. Missing or empty if the user hasn't handed in any. */
  exam_id?: number
  /**
   * The number of attempts left. Missing if there is no limit. Papers in a bank of mock papers have no limit either, but
   * 0 here. For a paper of a question bank, 0 means that no attempt is left.
   */
  surplus_num?: number
}

/** Whether the user has used up all attempts at a mock exam paper. Without a number, there is no limit. */
export const isUsedUp = (attemptsLeft: PaperCover['surplus_num']) =>
  typeof attemptsLeft === 'number' && attemptsLeft < 1

export interface ExamQuestion extends QuestionItem {
  /** The question's number on the answer card. */
  num: number
  /** The question's index in the whole paper. The app adds this field; the server doesn't send it. */
  index: number
}

/** A part of a mock exam paper with its questions, for the exam room. */
export interface ExamPart {
  id: number
  name: string
  alias_name: string
  /** The instructions that the exam room shows before this part of the paper begins. */
  remark: string
  exams: ExamQuestion[]
}

export interface ExamPaper {
  /** `id`: the id under which the user's answers to this paper are stored. */
  info: { id: number; exam_minutes: number; er_code?: string }
  lists: ExamPart[]
}

/**
 * Reads the paper from the server's answer. Parts without questions are left out, because nobody could get past them.
 */
export function paperIn(res: ServerAnswer<ExamPaper>): ExamPaper | undefined {
  const paper = recordOf(res, 'alias_name', 'remark', questionTexts)
  if (!paper?.info || !paper.lists) return undefined
  let index = 0
  const lists = paper.lists
    .filter(({ exams }) => exams?.length)
    .map(part => ({
      ...part,
      exams: part.exams.map(question => ({ ...question, index: index++, userAnswer: [] })),
    }))
  return { info: paper.info, lists }
}
