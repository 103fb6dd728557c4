import { insideApp } from '@/config/edition'
import { type MockPaper, tellAdmissionEnds } from '@/platform/webView'
import { leftover } from '@/request/leftovers'
import type { Query } from '@/runtime/url'
import { randomInt } from '@/utils/numbers'
import { isText, recordWith } from '@/utils/shapes'

/**
 * The admission that a candidate gets at the login of a mock exam. All fields are texts, so that numbers keep their
 * leading zeros.
 */
export interface AdmissionRecord {
  number: string
  /** The seat. */
  set: string
  /** The time slot. */
  changci: string
  /** The room. */
  shishi: string
  sex: '女' | '男' | ''
  name: string
  /** The id of the paper that the admission is for. */
  id: string
  /**
   * "1" for monthly and national papers, whose ids may equal those of other papers. Missing in records that older
   * versions of the app have stored.
   */
  type?: '1' | ''
  cardNumber: ''
}

const isRecord = recordWith<AdmissionRecord>({ id: isText, number: isText })
const kept = leftover('mock', isRecord)

const isFor = (record: AdmissionRecord, { id, type }: MockPaper) =>
  record.id === id && (record.type === undefined || !record.type === !type)

function parseRecord(text: string | undefined): AdmissionRecord | undefined {
  try {
    const record: unknown = JSON.parse(text ?? '')
    return isRecord(record) ? record : undefined
  } catch {
    return undefined
  }
}

/** This device keeps one admission record, from the login to the hand-in. */
export const admission = {
  get: kept.read,
  set: kept.store,

  to(paper: MockPaper) {
    const record = kept.read()
    return record && isFor(record, paper) ? record : undefined
  },

  /**
   * The admission for the exam room that was opened with this query. If the app shows the room as a web page, it passes
   * the admission in `mock`. Otherwise, the stored one counts.
   */
  forRoom: ({ mock, ...paper }: Query) => parseRecord(mock) ?? admission.to(paper),

  /**
   * Removes the admission to this paper, but keeps one to another paper. Inside the app, the app removes its copy, too.
   */
  remove(paper: MockPaper) {
    if (admission.to(paper)) kept.forget()
    if (insideApp()) tellAdmissionEnds(paper)
  },
}

const rooms = '一二三四五六七八九'

/** The number of a seat or time slot: two digits, never "00". */
function drawTwoDigits(): string {
  const tens = randomInt(0, 9)
  return `${tens}${randomInt(tens ? 0 : 1, 9)}`
}

/** A random seat, time slot and room, as an exam centre would assign them. */
export const drawPlace = () => ({
  set: drawTwoDigits(),
  changci: drawTwoDigits(),
  shishi: rooms[randomInt(0, rooms.length - 1)]!,
})

export const drawNumber = () => Array.from({ length: 6 }, () => randomInt(0, 9)).join('')
