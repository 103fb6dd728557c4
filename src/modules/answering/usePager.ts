import { type Ref, ref, shallowRef } from 'vue'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'

export type Step = 1 | -1

interface Options<Item> {
  /** Whether the user can swipe to the next question. If not, only buttons lead there. */
  swipe?: boolean
  /**
   * Called when the user tries to go past the first or last question. By default, a toast says that this is the first
   * or last one.
   */
  onEnd?: (side: Step) => void
  /** Called before the next or previous question is drawn. */
  prepare?: (question: Item) => void
  /**
   * Called when the user has moved to the next question (`step` 1) or the previous one (-1). If there is no such
   * question, it is called with `step` 0 and the question that stays on screen.
   */
  onArrive?: (question: Item, step: Step | 0) => void
}

/**
 * A question on screen. `at` is its index in the list. Each time it comes on screen, it gets a new key, so that it is
 * drawn anew.
 */
interface Slide {
  key: number
  at: number
}

interface Move {
  slide: Slide
  step: Step
  /**
   * How far the page is scrolled, in px, when the user begins to move to another question. The new question is drawn
   * that far down, so that its beginning is in sight.
   */
  top: number
  /** Whether the new question slides in (true) or back out (false). Undefined while a finger still holds it. */
  arrives?: boolean
}

export const moveTime = 300

export const sayEnd = (side: Step) => msg(side < 0 ? '已经是第一题' : '已经是最后一题')

/**
 * Shows a list of questions one at a time. `QuestionPager` draws only the current question, and the next one while it
 * slides in. More questions can be added by `list.push`.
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

  /** Shows the question with the index `at` without a slide, and scrolls to its beginning. */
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

  /** Removes a question from the list. If another question is on screen, that one stays there. */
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

  /** Draws the next or previous question beside the current one, ready to slide in. Returns false if there is none. */
  function pull(step: Step): boolean {
    finish()
    const at = index.value + step
    const question = list.value[at]
    if (!question) return false
    prepare?.(question)
    move.value = { slide: slideAt(at), step, top: page.scroller?.scrollTop ?? 0 }
    return true
  }

  /** Slides in the question that `pull` has put beside the current one, or slides it back out if `arrives` is false. */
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
