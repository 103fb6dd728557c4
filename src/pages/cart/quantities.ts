import type { Ref } from 'vue'
import { $http, apis, refused } from '@/request/api'

export interface CountedLine {
  id: number
  /** In its field, which may be empty. */
  num: number | ''
  /** The last number that the server has confirmed. */
  savedNum: number
  /** The server may have another number by now. */
  unsure?: boolean
}

/**
 * Saves the numbers of the cart's lines on the server, with one request a line at a time. What the server refuses
 * stays in its field. While any field is empty, nothing is sent.
 */
export function useQuantities(lines: Ref<CountedLine[]>) {
  const underWay = new Map<number, Promise<void>>()

  const hasEmptyField = () => lines.value.some(({ num }) => num === '')
  const isSaved = ({ num, savedNum, unsure }: CountedLine) => num === savedNum && !unsure

  async function sendUntilSaved(line: CountedLine) {
    do {
      const { id, num } = line
      const res = await $http(apis.integralCartNum, { id, num }, { type: 'post' })
      if (res?.code === 1) {
        line.savedNum = Number(num)
        line.unsure = false
      } else {
        if (!refused(res)) line.unsure = true
        if (line.num === num) break
      }
    } while (!isSaved(line) && !hasEmptyField())
    underWay.delete(line.id)
  }

  function send(line: CountedLine) {
    if (!underWay.has(line.id) && !isSaved(line) && !hasEmptyField())
      underWay.set(line.id, sendUntilSaved(line))
    return underWay.get(line.id)
  }

  /** Changes numbers, then sends those that an empty field has held back, if none is empty any more. */
  function update(apply: () => void) {
    const waiting = hasEmptyField() ? lines.value.filter(({ num, savedNum }) => num !== savedNum) : []
    apply()
    waiting.forEach(send)
  }

  function change(line: CountedLine, num: number | '') {
    update(() => {
      line.num = num
    })
    send(line)
  }

  /** Empty fields get the number that the server has. */
  const restoreEmpty = () =>
    update(() => {
      for (const line of lines.value) if (line.num === '') line.num = line.savedNum
    })

  /** Whether the server has the numbers of these lines, once all is sent. */
  async function sendAll(wanted: CountedLine[]): Promise<boolean> {
    restoreEmpty()
    await Promise.all(wanted.map(send))
    return wanted.every(isSaved)
  }

  return {
    change,
    restoreEmpty,
    sendAll,
    /** Once nothing is on its way for the line. */
    whenSent: (line: CountedLine) => underWay.get(line.id),
  }
}
