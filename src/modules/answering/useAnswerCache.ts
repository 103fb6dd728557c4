import { ref } from 'vue'
import { answerText, restore } from '@/modules/questions/answers'
import type { CachedAnswers, QuestionItem, QuestionSet } from '@/modules/questions/questions'
import { $quiet, holdsNothing, refused } from '@/request/api'
import type { Fields } from '@/request/core'
import { onHide, onUnload } from '@/runtime/page'
import { type CacheKind, cachePaths, type KeptAnswers, keeperOf } from './answerKeeper'

/** A question set with the answers that were kept at the last visit. */
export interface ResumedSet extends QuestionSet {
  /** The index of the question to go on from. */
  at: number
  cached?: CachedAnswers | null
}

/** Keeps the answers of a set until the next visit. `composed`: the set's own id, if the user composed it. */
export function useAnswerCache(kind: CacheKind, composed?: number | string) {
  /** It is certain that the server keeps no answers for this set. */
  const isEmpty = ref(false)
  let chapter_id: number | string | undefined
  let saves = 0
  let isHandedIn = false
  /** The keeper's count of visits when this page opened the set. If the count is higher, the set was opened again. */
  let visit = 0

  const keeper = () => keeperOf(kind, chapter_id, composed)
  const leave = () => keeper().leave()
  onHide(leave)
  onUnload(leave)

  /**
   * Loads the kept answers of a set: null if there are none, undefined if they can't be loaded. The server refuses
   * guests and new users, for whom it keeps nothing, so a refusal means that there are none. With `mustKnow`, a refusal
   * means that only if `holdsNothing` confirms it; after any other refusal, the result is undefined.
   */
  async function load(
    set: number | string | undefined,
    { mustKnow = false } = {},
  ): Promise<CachedAnswers | null | undefined> {
    chapter_id = set
    const before = saves
    let isHidden = false
    const cached = await keeper().load(async () => {
      const res: KeptAnswers = await $quiet(cachePaths[kind].keep, { chapter_id })
      isHidden = refused(res)
      const isKnown = res?.code === 1 || (mustKnow ? holdsNothing(res) : res?.code !== undefined)
      return isKnown ? res : undefined
    })
    visit = keeper().visits
    if (cached !== undefined && saves === before) isEmpty.value = !cached && !isHidden
    return cached
  }

  /** Fills in the kept answers. If there are none, the set begins at its first question. */
  async function resume({ info, lists }: QuestionSet): Promise<ResumedSet | undefined> {
    const cached = await load(info.chapter_id)
    return cached === undefined ? undefined : { info, lists, cached, at: restore(lists, cached) }
  }

  /** `figures`: values kept for the whole set, like the time spent. */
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
   * For a set that was handed in: deletes its kept answers, so that the next attempt begins without them. Returns
   * whether the server has deleted them by now. `set`: the id for the deletion, if it isn't the set's own.
   */
  async function end(set = chapter_id): Promise<boolean> {
    isHandedIn = true
    await keeper().clear({ set, quiet: true })
    return !keeper().isClearing
  }

  /** The set was opened again after this page had opened it. */
  const isTakenUp = () => visit !== keeper().visits

  return { isEmpty, load, resume, save, clear, end, isTakenUp }
}

export type AnswerCache = ReturnType<typeof useAnswerCache>
