import { insideApp, tellAdmissionEnds } from '@/platform/webView'
import { storage } from '@/runtime/storage'
import type { Query } from '@/runtime/url'
import { randomInt } from '@/utils/numbers'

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
  cardNumber: ''
}

function parseRecord(text: string | undefined): AdmissionRecord | undefined {
  try {
    return JSON.parse(text ?? '') ?? undefined
  } catch {
    return undefined
  }
}

/** This device keeps one admission record, from the login to the hand-in. */
export const admission = {
  get: () => storage.get<AdmissionRecord>('mock'),
  /** The record for an exam room that was opened with this query: the app's own login sends it along. */
  forRoom: ({ mock }: Query) => parseRecord(mock) ?? admission.get(),
  set: (record: AdmissionRecord) => storage.set('mock', record),
  /** Inside the app, the app removes its copy, too. */
  remove() {
    storage.remove('mock')
    if (insideApp()) tellAdmissionEnds()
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
