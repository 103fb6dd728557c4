import { insideApp } from '@/config/edition'
import { type MockPaper, tellAdmissionEnds } from '@/platform/webView'
import { leftover } from '@/request/leftovers'
import type { Query } from '@/runtime/url'
import { randomInt } from '@/utils/numbers'
import { isText, recordWith } from '@/utils/shapes'

/** What a candidate gets at the login of a mock exam. All fields are texts: numbers keep their leading zeros. */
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
  /** The paper it was made for. */
  id: string
  /** "1": a monthly or national paper, whose ids are counted apart. Missing in records of former versions. */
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

  /** The record for an exam room that was opened with this query: the app's own login sends it along. */
  forRoom: ({ mock, ...paper }: Query) => parseRecord(mock) ?? admission.to(paper),

  /** An admission to another paper stays. Inside the app, the app removes its copy, too. */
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

/** Seat, time slot and room by chance, as an exam centre would assign them. */
export const drawPlace = () => ({
  set: drawTwoDigits(),
  changci: drawTwoDigits(),
  shishi: rooms[randomInt(0, rooms.length - 1)]!,
})

export const drawNumber = () => Array.from({ length: 6 }, () => randomInt(0, 9)).join('')
