import { ref } from 'vue'
import { $http, apis, recordOf } from '@/request/api'
import type { Fields } from '@/request/core'
import { within } from '@/utils/clock'
import { answerText, restore } from './answers'
import type { CachedAnswers, QuestionItem, QuestionSet } from './records'

const paths = {
  practice: { answers: apis.cachePractice, del: apis.cachePracticeDel },
  exam: { answers: apis.cacheExamination, del: apis.cacheExaminationDel },
  simulation: { answers: apis.cacheSimulation, del: apis.cacheSimulationDel },
}

/** Fields beside the answers that are texts: under what a mock exam is sat. */
const cachedTexts = ['number', 'room', 'play']

/** A set as it was left. */
export interface ResumedSet extends QuestionSet {
  /** The position to go on from. */
  at: number
  cached?: CachedAnswers | null
}

/** The answers of a set as the server keeps them until the next visit. `readOnly`: nothing is added to them. */
export function useAnswerCache(kind: keyof typeof paths, { readOnly = false } = {}) {
  const { answers, del } = paths[kind]
  /** The server is known to hold nothing. */
  const isReset = ref(false)
  let chapter_id: number | string | undefined
  /** Questions whose saving got no reply. */
  let missing = new Set<QuestionItem>()
  let saves = 0
  const underWay = new Set<Promise<unknown>>()
  /** The last answer got no reply, and the user was told. */
  let isOffline = false

  /** What is kept of a set: null for nothing; undefined where that can't be read. */
  async function load(set: number | string | undefined): Promise<CachedAnswers | null | undefined> {
    chapter_id = set
    const before = saves
    const res = await $http<{ lists?: CachedAnswers | null }>(answers, { chapter_id })
    if (res?.code !== 1) return undefined
    const lists = recordOf(res, ...cachedTexts)?.lists
    // An empty record comes as a list.
    const cached = Array.isArray(lists) ? null : (lists ?? null)
    if (saves === before) isReset.value = !cached
    return cached
  }

  /** Fills in the answers. Where they can't be read, the set begins anew. */
  async function resume({ info, lists }: QuestionSet): Promise<ResumedSet> {
    const cached = await load(info.chapter_id)
    return { info, lists, cached, at: restore(lists, cached) }
  }

  /** Sends the answer of a question, and those that got lost on the way. */
  async function save(question: QuestionItem, more: Fields = {}) {
    if (readOnly) return
    saves++
    isReset.value = false
    const unsaved = missing
    unsaved.add(question)
    const sending = Promise.all(
      [...unsaved].map(async lost => {
        unsaved.delete(lost)
        const res = await $http(
          answers,
          { ...more, chapter_id, exam_id: lost.id, answer: answerText(lost) },
          { type: 'post', keepalive: true, knownOffline: isOffline },
        )
        isOffline = !res
        if (res?.code === undefined) unsaved.add(lost)
      }),
    )
    underWay.add(sending)
    await sending
    underWay.delete(sending)
  }

  /**
   * Waits a moment for answers under way: one that arrives later is kept again. `set`: where it is deleted by another id.
   */
  async function clear(set = chapter_id): Promise<boolean> {
    await within(2000, Promise.all(underWay))
    const res = await $http(del, { chapter_id: set }, { type: 'post' })
    if (res?.code !== 1) return false
    missing = new Set()
    isReset.value = true
    return true
  }

  return { isReset, load, resume, save, clear }
}

export type AnswerCache = ReturnType<typeof useAnswerCache>
