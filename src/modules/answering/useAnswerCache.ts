import { ref } from 'vue'
import { $http, apis } from '@/request/api'
import type { Fields } from '@/request/core'
import { answerText } from './answers'
import type { CachedAnswers, QuestionItem } from './records'

const paths = {
  practice: { answers: apis.cachePractice, del: apis.cachePracticeDel },
  exam: { answers: apis.cacheExamination, del: apis.cacheExaminationDel },
}

/** The answers of a set as the server keeps them until the next visit. */
export function useAnswerCache(kind: keyof typeof paths) {
  const { answers, del } = paths[kind]
  /** The server is known to hold nothing. */
  const isReset = ref(false)
  let chapter_id: number | string = 0
  /** Questions whose saving got no reply. */
  let missing = new Set<QuestionItem>()

  /** Nothing: there are none, or they can't be read. */
  async function load(chapter: number | string): Promise<CachedAnswers | undefined> {
    chapter_id = chapter
    const res = await $http<{ lists?: CachedAnswers | null } | null>(answers, { chapter_id })
    if (res?.code !== 1) return undefined
    isReset.value = !res.data?.lists
    return res.data?.lists ?? undefined
  }

  /** Sends the answer of a question, and those that got lost on the way. */
  async function save(question: QuestionItem, more: Fields = {}) {
    const unsaved = missing
    unsaved.add(question)
    await Promise.all(
      [...unsaved].map(async lost => {
        unsaved.delete(lost)
        const res = await $http(
          answers,
          { ...more, chapter_id, exam_id: lost.id, answer: answerText(lost) },
          { type: 'post' },
        )
        if (res?.code === undefined) unsaved.add(lost)
        else isReset.value = false
      }),
    )
  }

  async function clear(): Promise<boolean> {
    const res = await $http(del, { chapter_id }, { type: 'post' })
    if (res?.code !== 1) return false
    missing = new Set()
    isReset.value = true
    return true
  }

  return { isReset, load, save, clear }
}

export type AnswerCache = ReturnType<typeof useAnswerCache>
