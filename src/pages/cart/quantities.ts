import { type Ref, reactive, shallowReactive, watchEffect } from 'vue'
import { changeCart } from '@/modules/mall/cart'
import { $http, apis, refused } from '@/request/api'
import { usePage } from '@/runtime/page'

export interface CountedLine {
  id: number
  /** The last number that the server has told or confirmed. */
  num: number
  /** The server may have another number by now. */
  unsure?: boolean
}

/**
 * Saves the numbers of the cart's lines on the server, with one request a line at a time. What the server refuses
 * stays in its field. While any field is empty, nothing is sent.
 */
export function useQuantities(lines: Ref<CountedLine[]>) {
  const page = usePage()
  /** What was put into the fields and isn't saved, by line: no answer changes it. */
  const typed = reactive(new Map<number, number | ''>())
  const underWay = shallowReactive(new Map<number, Promise<void>>())

  const shownNum = ({ id, num }: CountedLine) => typed.get(id) ?? num
  const hasEmptyField = () => lines.value.some(line => shownNum(line) === '')
  const isSaved = (line: CountedLine) => shownNum(line) === line.num && !line.unsure

  // From then on the field shows what the server has.
  watchEffect(() => {
    for (const line of lines.value) if (isSaved(line) && !underWay.has(line.id)) typed.delete(line.id)
  })

  async function sendUntilSaved(line: CountedLine) {
    do {
      const num = shownNum(line)
      const res = await $http(apis.integralCartNum, { id: line.id, num }, { type: 'post' })
      if (res?.code === 1) {
        line.num = Number(num)
        line.unsure = false
      } else {
        if (!refused(res)) line.unsure = true
        if (shownNum(line) === num) break
      }
    } while (!isSaved(line) && !hasEmptyField())
    underWay.delete(line.id)
  }

  function send(line: CountedLine) {
    if (!underWay.has(line.id) && !isSaved(line) && !hasEmptyField())
      underWay.set(line.id, changeCart(page, sendUntilSaved(line)))
    return underWay.get(line.id)
  }

  /** Changes numbers, then sends those that an empty field has held back, if none is empty any more. */
  function update(apply: () => void) {
    const waiting = hasEmptyField() ? lines.value.filter(line => shownNum(line) !== line.num) : []
    apply()
    waiting.forEach(send)
  }

  function change(line: CountedLine, num: number | '') {
    update(() => typed.set(line.id, num))
    send(line)
  }

  /** Empty fields get the number that the server has. */
  const restoreEmpty = () =>
    update(() => {
      for (const [id, num] of typed) if (num === '') typed.delete(id)
    })

  /** Whether the server has the numbers of these lines, once all is sent. */
  async function sendAll(wanted: CountedLine[]): Promise<boolean> {
    restoreEmpty()
    await Promise.all(wanted.map(send))
    return wanted.every(isSaved)
  }

  return {
    shownNum,
    change,
    restoreEmpty,
    sendAll,
    /** Once nothing is on its way for these lines. */
    whenSent: (some: CountedLine[]) => Promise.all(some.map(({ id }) => underWay.get(id))),
  }
}
