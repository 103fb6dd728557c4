import { ref } from 'vue'
import { answerText, restore } from '@/modules/questions/answers'
import type { CachedAnswers, QuestionItem, QuestionSet } from '@/modules/questions/questions'
import { $quiet, holdsNothing, refused } from '@/request/api'
import type { Fields } from '@/request/core'
import { onHide, onUnload } from '@/runtime/page'
import { type CacheKind, cachePaths, type KeptAnswers, keeperOf } from './answerKeeper'

/** A set as it was left. */
export interface ResumedSet extends QuestionSet {
  /** The position to go on from. */
  at: number
  cached?: CachedAnswers | null
}

/** The answers of a set as they are kept until the next visit. `composed`: its own id, if a user composed it. */
export function useAnswerCache(kind: CacheKind, composed?: number | string) {
  /** The server is known to hold nothing. */
  const isEmpty = ref(false)
  let chapter_id: number | string | undefined
  let saves = 0
  let isHandedIn = false
  /** Of the keeper's visits, the one on this page. */
  let visit = 0

  const keeper = () => keeperOf(kind, chapter_id, composed)
  const leave = () => keeper().leave()
  onHide(leave)
  onUnload(leave)

  /**
   * What is kept of a set: null for nothing, undefined where that can't be read. The server refuses guests and newcomers,
   * for whom it keeps nothing. `mustKnow`: a refusal has to say so.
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

  /** Fills in the answers. Where the server keeps none for such a set, it begins anew. */
  async function resume({ info, lists }: QuestionSet): Promise<ResumedSet | undefined> {
    const cached = await load(info.chapter_id)
    return cached === undefined ? undefined : { info, lists, cached, at: restore(lists, cached) }
  }

  /** `figures`: what is kept with the whole set, like its clock. */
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
   * The set is handed in: nothing of it may come back with the next attempt. Gives whether the server has forgotten its
   * answers by now. `set`: where it is deleted by another id.
   */
  async function end(set = chapter_id): Promise<boolean> {
    isHandedIn = true
    await keeper().clear({ set, quiet: true })
    return !keeper().isClearing
  }

  /** Another page has opened the set since. */
  const isTakenUp = () => visit !== keeper().visits

  return { isEmpty, load, resume, save, clear, end, isTakenUp }
}

export type AnswerCache = ReturnType<typeof useAnswerCache>
