import { type QuestionItem, questionTexts } from '@/modules/questions/questions'
import { recordOf, type ServerAnswer } from '@/request/api'

/** A part of a mock paper, as covers and logins describe it. */
export interface PaperPart {
  id: number
  name: string
  /** The type of its questions. */
  alias_name: string
  exam_num: number
}

/** What every cover of a mock paper shows. */
export interface PaperCover {
  id: number
  /** Set for monthly and national papers. */
  chapter_id?: number
  /** The subject. */
  name: string
  total_score: number
  exam_minutes: number
  /** The exam handed in last; none before the first. */
  exam_id?: number
  /** Attempts left; without it there is no limit. */
  surplus_num?: number
}

/** Whether no attempt is left. */
export const isUsedUp = (attemptsLeft: PaperCover['surplus_num']) =>
  typeof attemptsLeft === 'number' && attemptsLeft < 1

export interface ExamQuestion extends QuestionItem {
  /** Its number on the answer card. */
  num: number
  /** Its place in the whole paper. Added by the room. */
  index: number
}

/** A part with its questions, for the exam room. */
export interface ExamPart {
  id: number
  name: string
  alias_name: string
  /** Its instructions. */
  remark: string
  exams: ExamQuestion[]
}

export interface ExamPaper {
  /** `id`: under which the answers to this paper are kept. */
  info: { id: number; exam_minutes: number; er_code?: string }
  lists: ExamPart[]
}

/** The paper in the server's answer, without the parts that have no questions: nobody could get past those. */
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
