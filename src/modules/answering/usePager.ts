import { type Ref, ref, shallowRef } from 'vue'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'

export type Step = 1 | -1

interface Options<Item> {
  /** false: moves by buttons only */
  swipe?: boolean
  /** Takes the place of the toasts at the list's ends. */
  onEnd?: (side: Step) => void
  /** Runs before a neighbour is drawn. */
  prepare?: (question: Item) => void
  /** After a move; 0 after a try past an end. */
  onArrive?: (question: Item, step: Step | 0) => void
}

/** A drawn question. Each drawing has a key of its own. */
interface Slide {
  key: number
  at: number
}

interface Move {
  slide: Slide
  step: Step
  /** Where the neighbour begins: at the top of what is on screen, however far the page is scrolled. */
  top: number
  /** Whether it comes or goes back; not known while a finger holds it. */
  arrives?: boolean
}

export const moveTime = 300

export const sayEnd = (side: Step) => msg(side < 0 ? '已经是第一题' : '已经是最后一题')

/**
 * One question at a time out of a list. Only the current one is drawn, and its neighbour while it moves in.
 * `QuestionPager` shows it. The list may grow in place.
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

  /** Takes a question out. Who looks at another one notices nothing. */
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

  /** Moves to a neighbour the way a finger does. The neighbour is the current question from now on. */
  function go(step: Step) {
    if (pull(step)) return release(true)
    onEnd(step)
    if (list.value.length) onArrive?.(list.value[index.value]!, 0)
  }

  /** Draws a neighbour beside the current question; false: there is none. */
  function pull(step: Step): boolean {
    finish()
    const at = index.value + step
    const question = list.value[at]
    if (!question) return false
    prepare?.(question)
    move.value = { slide: slideAt(at), step, top: page.scroller?.scrollTop ?? 0 }
    return true
  }

  /** Lets the neighbour slide in, or back out. */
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
