import type { Ref } from 'vue'
import { $http, apis, refused } from '@/request/api'

export interface CountedLine {
  id: number
  /** In its field, which may be empty. */
  num: number | ''
  /** The number that the server last took. */
  taken: number
  /** By now the server may have yet another one. */
  doubted?: boolean
}

/**
 * Brings the server the numbers of the cart's lines, one request a line at a time, until both agree. What the server
 * refuses stays in its field. While a field is empty nothing is sent.
 */
export function useQuantities(lines: Ref<CountedLine[]>) {
  const underWay = new Map<number, Promise<void>>()

  const held = () => lines.value.some(({ num }) => num === '')
  const agrees = ({ num, taken, doubted }: CountedLine) => num === taken && !doubted

  async function sendUntilAgreed(line: CountedLine) {
    do {
      const { id, num } = line
      const res = await $http(apis.integralCartNum, { id, num }, { type: 'post' })
      if (res?.code === 1) {
        line.taken = Number(num)
        line.doubted = false
      } else {
        if (!refused(res)) line.doubted = true
        if (line.num === num) break
      }
    } while (!agrees(line) && !held())
    underWay.delete(line.id)
  }

  function send(line: CountedLine) {
    if (!underWay.has(line.id) && !agrees(line) && !held()) underWay.set(line.id, sendUntilAgreed(line))
    return underWay.get(line.id)
  }

  /** Acts, and sends what an empty field has held back if that is filled now. */
  function release(fill: () => void) {
    const waiting = held() ? lines.value.filter(({ num, taken }) => num !== taken) : []
    fill()
    waiting.forEach(send)
  }

  function change(line: CountedLine, num: number | '') {
    release(() => {
      line.num = num
    })
    send(line)
  }

  /** An empty field gets the number that the server has. */
  const restoreEmpty = () =>
    release(() => {
      for (const line of lines.value) if (line.num === '') line.num = line.taken
    })

  /** Whether the server has the numbers of these lines, once all is sent. */
  async function sendAll(wanted: CountedLine[]): Promise<boolean> {
    restoreEmpty()
    await Promise.all(wanted.map(send))
    return wanted.every(agrees)
  }

  return {
    change,
    restoreEmpty,
    sendAll,
    /** Once nothing is on its way for the line. */
    whenSent: (line: CountedLine) => underWay.get(line.id),
  }
}
