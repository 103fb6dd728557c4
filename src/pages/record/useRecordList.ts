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
 * Loads one of the user's lists of questions, like the wrong ones, page by page. Between two pages, questions may leave
 * the server's list, for example when the user answers them right. The later ones then move up, but none is skipped.
 */
export function useRecordList(
  { exams, action, removal }: RecordKind,
  scope: Fields,
  year: string,
  /** How many questions the list has, as far as the calling page knows. Used if the server doesn't send the number. */
  total: number,
) {
  let unread = 0
  /**
   * Options for sending the user's answers. Once a dialog has told the user that the network failed, `knownOffline`
   * keeps further failures from showing the dialog again.
   */
  const options = { type: 'post' as const, knownOffline: false }

  const list = usePagedList<QuestionItem>(async (page, request) => {
    const answer = questionsIn(await request<PageOfRecords>(exams, { ...scope, page }))
    if (!answer) return undefined
    const { lists, more, total_num } = answer
    unread = Math.max(0, (total_num || total) - pageSize * (page - 1) - lists.length)
    return { items: lists, last: !more }
  })

  /**
   * Returns the next questions of the list: an empty array at its end, `undefined` if the request failed. After a
   * failure, the next call tries again.
   */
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
    /**
     * Sends the user's answer to a question. With `status` 1, the server removes the question from the list if the
     * answer is right.
     */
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
