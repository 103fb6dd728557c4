import { reactive } from 'vue'
import { usePagedList } from '@/modules/lists/usePagedList'
import { answerText } from '@/modules/questions/answers'
import { type QuestionItem, questionsIn } from '@/modules/questions/questions'
import { $http, type Http } from '@/request/api'
import { type Fields, pageSize, shownFailure } from '@/request/core'
import type { RecordKind } from './recordKinds'

interface PageOfRecords {
  lists: QuestionItem[]
  more: boolean
  total_num: number
}

/**
 * A list of the user's questions on the server. It may shrink while the user reads it, and its later pages then move
 * up.
 */
export function useRecordList(
  { exams, action, removal }: RecordKind,
  scope: Fields,
  year: string,
  /** The length of the list, in case the server doesn't send it. */
  total: number,
) {
  let unread = 0
  /** Once the user has seen the dialog about a failed network, further lost answers don't show it on this visit. */
  const options = { type: 'post' as const, knownOffline: false }

  const list = usePagedList<QuestionItem>(async (page, request) => {
    const answer = questionsIn(await request<PageOfRecords>(exams, { ...scope, page }))
    if (!answer) return undefined
    const { lists, more, total_num } = answer
    unread = Math.max(0, (total_num || total) - pageSize * (page - 1) - lists.length)
    return { items: lists, last: !more }
  })

  /** Gives the next questions: none at the end, undefined after a failure. Then the next call tries again. */
  async function next(request?: Http): Promise<QuestionItem[] | undefined> {
    const known = list.items.value.length
    await list.next(request)
    if (list.state.value === 'failed') return undefined
    records.isMore = list.state.value !== 'end'
    records.unread = unread
    return list.items.value.slice(known)
  }

  async function remove(question: QuestionItem): Promise<boolean> {
    const { path, byYear } = removal!
    const request = $http(path, { id: question.id, ...(byYear && { year }) }, { type: 'post' })
    list.shrink(request)
    return (await request)?.code === 1
  }

  const records = reactive({
    /** How many questions of the list aren't loaded yet. */
    unread: 0,
    isMore: true,
    next,
    shrink: list.shrink,
    /** `status` 1: the server takes the question off the list if the answer is right. */
    async answer(question: QuestionItem, status: 0 | 1) {
      const fields = { id: question.id, answer: answerText(question), status, year }
      const request = $http(action, fields, options)
      if (status) list.shrink(request)
      await request
      options.knownOffline ||= !!shownFailure()
    },
    remove,
  })
  return records
}
