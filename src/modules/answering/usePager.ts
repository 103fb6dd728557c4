import { type Ref, ref, shallowRef } from 'vue'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'

export type Step = 1 | -1

interface Options<Item> {
  /** false: only buttons change the question */
  swipe?: boolean
  /** Called when the user tries to go past either end of the list, in place of a toast. */
  onEnd?: (side: Step) => void
  /** Called before the next or previous question is drawn. */
  prepare?: (question: Item) => void
  /** Called after a move. `step` is 0 if the user tried to go past an end of the list. */
  onArrive?: (question: Item, step: Step | 0) => void
}

/** A question on screen. Each time a question is drawn, it gets a new key. */
interface Slide {
  key: number
  at: number
}

interface Move {
  slide: Slide
  step: Step
  /** The top of the incoming question, in px: the page's scroll position, so that its beginning is in sight. */
  top: number
  /** true: the question slides in; false: it slides back out; undefined: a finger still holds it */
  arrives?: boolean
}

export const moveTime = 300

export const sayEnd = (side: Step) => msg(side < 0 ? '已经是第一题' : '已经是最后一题')

/**
 * Shows a list of questions one at a time. Only the current one is drawn, and the next one while it slides in.
 * `QuestionPager` draws them. Questions may be added to the list in place.
 */
export function usePager<Item extends object>({
  swipe = true,
  onEnd = sayEnd,
  prepare,
  onArrive,
}: Options<Item> = {}) {
  const page = usePage()
  const list = ref([]) as Ref<Item[]>
  const index = shallowRef(0)
  const resting = shallowRef<Slide>({ key: 0, at: 0 })
  const move = shallowRef<Move>()
  let lastKey = 0
  let stopTimer = () => {}

  const slideAt = (at: number): Slide => ({ key: ++lastKey, at })

  /** Shows a question at once, from its top. */
  function jump(at: number) {
    finish()
    index.value = at
    resting.value = slideAt(at)
    page.scrollTo(0)
  }

  function open(questions: Item[], at = 0) {
    stopTimer()
    move.value = undefined
    list.value = questions
    jump(at)
  }

  /** Removes a question. If another one is on screen, nothing changes there. */
  function remove(question: Item) {
    finish()
    const at = list.value.indexOf(question)
    if (at < 0) return
    list.value.splice(at, 1)
    if (at === index.value) return jump(Math.min(at, list.value.length - 1))
    if (at > index.value) return
    index.value--
    resting.value = { ...resting.value, at: index.value }
  }

  /** Slides to the next or previous question, as a swipe does. `current` changes as soon as the slide begins. */
  function go(step: Step) {
    if (pull(step)) return release(true)
    onEnd(step)
    if (list.value.length) onArrive?.(list.value[index.value]!, 0)
  }

  /** Draws the next or previous question beside the current one; false if there is none. */
  function pull(step: Step): boolean {
    finish()
    const at = index.value + step
    const question = list.value[at]
    if (!question) return false
    prepare?.(question)
    move.value = { slide: slideAt(at), step, top: page.scroller?.scrollTop ?? 0 }
    return true
  }

  /** Lets the question beside the current one slide in, or back out. */
  function release(arrives: boolean) {
    if (!move.value) return
    move.value = { ...move.value, arrives }
    if (arrives) index.value = move.value.slide.at
    stopTimer = page.later(moveTime, finish)
  }

  function finish() {
    const ended = move.value
    if (!ended) return
    stopTimer()
    move.value = undefined
    if (!ended.arrives) return
    resting.value = ended.slide
    if (ended.top) page.scrollTo(Math.max(0, page.scroller!.scrollTop - ended.top))
    onArrive?.(list.value[ended.slide.at]!, ended.step)
  }

  return {
    swipe,
    get list() {
      return list.value
    },
    get index() {
      return index.value
    },
    get current(): Item | undefined {
      return list.value[index.value]
    },
    get isLast() {
      return index.value === list.value.length - 1
    },
    get resting() {
      return resting.value
    },
    get move() {
      return move.value
    },
    open,
    jump,
    remove,
    go,
    pull,
    release,
  }
}

export type Pager<Item extends object> = ReturnType<typeof usePager<Item>>
