import { ref } from 'vue'
import { answerText, restore } from '@/modules/questions/answers'
import type { CachedAnswers, QuestionItem, QuestionSet } from '@/modules/questions/questions'
import { $quiet, holdsNothing, refused } from '@/request/api'
import type { Fields } from '@/request/core'
import { onHide, onUnload } from '@/runtime/page'
import { type CacheKind, cachePaths, type KeptAnswers, keeperOf } from './answerKeeper'

/** A question set, with the answers that the user gave when they worked on it before. */
export interface ResumedSet extends QuestionSet {
  /** The index of the question at which the user goes on. */
  at: number
  cached?: CachedAnswers | null
}

/**
 * Keeps the user's answers to a question set until the user opens the set again. `composed` is only for sets that were
 * put together by or for the user, for example of questions answered wrong. It identifies such a set.
 */
export function useAnswerCache(kind: CacheKind, composed?: number | string) {
  /** Whether the server is known to have no answers of the user to this question set, so that none need deleting. */
  const isEmpty = ref(false)
  let chapter_id: number | string | undefined
  let saves = 0
  let isHandedIn = false
  /**
   * The value of `keeper().visits` when this page last loaded the answers. If `keeper().visits` is higher later, the
   * user has opened the set again on another page.
   */
  let visit = 0

  const keeper = () => keeperOf(kind, chapter_id, composed)
  const leave = () => keeper().leave()
  onHide(leave)
  onUnload(leave)

  /**
   * Loads the user's earlier answers to a set. The result is null if there are none, and undefined if they can't be
   * loaded. The server refuses this request to guests and new users, for whom it has no answers. So a refusal also
   * gives null. With `mustKnow`, a refusal gives null only if `holdsNothing` confirms that there are no answers, else
   * undefined.
   */
  async function load(
    set: number | string | undefined,
    { mustKnow = false } = {},
  ): Promise<CachedAnswers | null | undefined> {
    chapter_id = set
    const before = saves
    const isFirst = !visit
    let isHidden = false
    const cached = await keeper().load(async () => {
      const res: KeptAnswers = await $quiet(cachePaths[kind].keep, { chapter_id })
      isHidden = refused(res)
      const isKnown = res?.code === 1 || (mustKnow ? holdsNothing(res) : res?.code !== undefined)
      return isKnown ? res : undefined
    })
    visit = keeper().visits
    // If the server no longer has any answers when they are loaded again, the page still shows those loaded before.
    if (cached !== undefined && saves === before)
      isEmpty.value = !cached && !isHidden && (isFirst || isEmpty.value)
    return cached
  }

  /**
   * Loads the user's earlier answers and fills them into the questions. Without any, the set begins at its first
   * question.
   */
  async function resume({ info, lists }: QuestionSet): Promise<ResumedSet | undefined> {
    const cached = await load(info.chapter_id)
    return cached === undefined ? undefined : { info, lists, cached, at: restore(lists, cached) }
  }

  /** Saves the answer to a question. `figures`: values that belong to the whole set, like the time spent */
  function save(question: QuestionItem, figures?: Fields) {
    if (isHandedIn) return
    saves++
    isEmpty.value = false
    keeper().save({ exam_id: question.id, answer: answerText(question) }, figures)
  }

  async function clear(): Promise<boolean> {
    const isCleared = await keeper().clear()
    if (isCleared) isEmpty.value = true
    return isCleared
  }

  /**
   * Call this after the hand-in. It deletes the saved answers, so that the next attempt begins without them. Returns
   * false if the server hasn't replied to that yet. `set`: the set's id, if the server expects another one here than
   * for saving answers.
   */
  async function end(set = chapter_id): Promise<boolean> {
    isHandedIn = true
    await keeper().clear({ set, quiet: true })
    return !keeper().isClearing
  }

  /** Whether the set was opened again, on another page, since this page loaded it. */
  const isTakenUp = () => visit !== keeper().visits

  return { isEmpty, load, resume, save, clear, end, isTakenUp }
}

export type AnswerCache = ReturnType<typeof useAnswerCache>
