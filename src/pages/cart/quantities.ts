import { type Ref, reactive, shallowReactive, watchEffect } from 'vue'
import { changeCart } from '@/modules/mall/cart'
import { $http, apis, refused } from '@/request/api'
import { usePage } from '@/runtime/page'

export interface CountedLine {
  id: number
  /** The quantity that the server last sent or confirmed. */
  num: number
  /** True if the server may have another quantity than `num` by now, for example because its reply was lost. */
  unsure?: boolean
}

/**
 * Saves the quantities of the cart's lines on the server, with at most one request per line at a time. A quantity that
 * the server refuses stays in its field. While any field is empty, nothing is sent.
 */
export function useQuantities(lines: Ref<CountedLine[]>) {
  const page = usePage()
  /** Quantities that the user has typed and that aren't saved yet, by cart line id. They stay when the cart reloads. */
  const typed = reactive(new Map<number, number | ''>())
  const underWay = shallowReactive(new Map<number, Promise<void>>())

  const shownNum = ({ id, num }: CountedLine) => typed.get(id) ?? num
  const hasEmptyField = () => lines.value.some(line => shownNum(line) === '')
  const isSaved = (line: CountedLine) => shownNum(line) === line.num && !line.unsure

  // Forgets a typed quantity once it is saved. From then on the field shows the server's quantity.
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

  /**
   * Lets `apply` change quantity fields. While a field is empty, no quantity is sent. So if `apply` fills the last
   * empty field, the quantities that had to wait are sent afterwards.
   */
  function update(apply: () => void) {
    const waiting = hasEmptyField() ? lines.value.filter(line => shownNum(line) !== line.num) : []
    apply()
    waiting.forEach(send)
  }

  function change(line: CountedLine, num: number | '') {
    update(() => typed.set(line.id, num))
    send(line)
  }

  /** Puts the server's quantity back into empty fields. */
  const restoreEmpty = () =>
    update(() => {
      for (const [id, num] of typed) if (num === '') typed.delete(id)
    })

  /** Saves the quantities of the cart lines `wanted`, unless they are saved already. Returns whether all are saved. */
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
    /** Resolves when no quantity of these cart lines is being sent to the server any more. */
    whenSent: (some: CountedLine[]) => Promise.all(some.map(({ id }) => underWay.get(id))),
  }
}
