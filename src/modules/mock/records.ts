import { type QuestionItem, questionTexts } from '@/modules/answering/records'
import { insideApp, tellAdmissionEnds } from '@/platform/webView'
import { type Answer, recordOf } from '@/request/api'
import { storage } from '@/runtime/storage'
import type { Query } from '@/runtime/url'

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
  /** Attempts left. An answer without it sets no limit. */
  surplus_num?: number
}

/** Whether no attempt is left; a counter that an answer lacks sets no limit. */
export const isUsedUp = (left: PaperCover['surplus_num']) => typeof left === 'number' && left < 1

export interface ExamQuestion extends QuestionItem {
  /** Its number on the answer card. */
  num: number
  /** Its place in the whole paper. Added by the room. */
  index: number
}

/** A part as the exam room takes it. */
export interface ExamPart {
  id: number
  name: string
  alias_name: string
  /** Its instructions. */
  remark: string
  exams: ExamQuestion[]
}

export interface ExamPaper {
  /** `id` keeps the answers of this paper apart from those of others. */
  info: { id: number; exam_minutes: number; er_code?: string }
  lists: ExamPart[]
}

/** The paper of an answer. Parts without questions would be a dead end. */
export function paperIn(res: Answer<ExamPaper>): ExamPaper | undefined {
  const paper = recordOf(res, 'alias_name', 'remark', ...questionTexts)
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

/** Under which a candidate sits a mock exam. All fields are texts: numbers keep their leading zeros. */
export interface AdmissionRecord {
  number: string
  /** The seat. */
  set: string
  /** The slot. */
  changci: string
  /** The room. */
  shishi: string
  sex: '女' | '男' | ''
  name: string
  /** The paper it was made for. */
  id: string
  cardNumber: ''
}

function recordIn(text: string | undefined): AdmissionRecord | undefined {
  try {
    return JSON.parse(text ?? '') ?? undefined
  } catch {
    return undefined
  }
}

/** The one admission record that this device keeps, from the login to the hand-in. */
export const admission = {
  get: () => storage.get<AdmissionRecord>('mock'),
  /** For a room with this query: the app's own login sends its record along. */
  forRoom: ({ mock }: Query) => recordIn(mock) ?? admission.get(),
  set: (record: AdmissionRecord) => storage.set('mock', record),
  /** Inside the app, the app drops its copy, too. */
  remove() {
    storage.remove('mock')
    if (insideApp()) tellAdmissionEnds()
  },
}
