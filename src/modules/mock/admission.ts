import { insideApp } from '@/config/edition'
import { type MockPaper, tellAdmissionEnds } from '@/platform/webView'
import { leftover } from '@/request/leftovers'
import type { Query } from '@/runtime/url'
import { randomInt } from '@/utils/numbers'
import { isText, recordWith } from '@/utils/shapes'

/**
 * The admission ticket that a candidate gets at the login to a mock exam. All fields are texts, so that numbers keep
 * their leading zeros.
 */
export interface AdmissionRecord {
  number: string
  /** The number of the seat. */
  set: string
  /** The number of the time slot in which the candidate takes the exam. */
  changci: string
  /** The number of the exam room, in Chinese like "三". */
  shishi: string
  sex: '女' | '男' | ''
  name: string
  /** The id of the paper that the admission is for. */
  id: string
  /**
   * "1" for monthly and national papers, "" for all others, which may have the same ids. Missing if an older version of
   * the app has stored the admission.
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

/**
 * The user's admission ticket to a mock exam. It is stored on the device when the user logs in to the exam, and deleted
 * when they hand in the answers or log out. The device never stores more than one.
 */
export const admission = {
  get: kept.read,
  set: kept.store,

  to(paper: MockPaper) {
    const record = kept.read()
    return record && isFor(record, paper) ? record : undefined
  },

  /**
   * The admission for an exam room that was opened with these query parameters. If the app shows the exam room as a web
   * page, it passes the admission in the parameter `mock`. Otherwise, the stored admission counts.
   */
  forRoom: ({ mock, ...paper }: Query) => parseRecord(mock) ?? admission.to(paper),

  /**
   * Deletes the stored admission ticket if it is for this paper. If this runs in a web page inside the app, the app may
   * have stored the ticket, too, and is told to delete it.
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
