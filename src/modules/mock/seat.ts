import { randomInt } from '@/utils/numbers'

const rooms = '一二三四五六七八九'

/** A seat or slot: two digits, never "00". */
function place(): string {
  const tens = randomInt(0, 9)
  return `${tens}${randomInt(tens ? 0 : 1, 9)}`
}

/** Where and when a candidate sits, as the exam centre would draw it. */
export const drawPlace = () => ({
  set: place(),
  changci: place(),
  shishi: rooms[randomInt(0, rooms.length - 1)]!,
})

export const drawNumber = () => Array.from({ length: 6 }, () => randomInt(0, 9)).join('')
