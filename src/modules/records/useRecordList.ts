import { reactive } from 'vue'
import { answerText } from '@/modules/answering/answers'
import type { QuestionItem } from '@/modules/answering/records'
import { $http } from '@/request/api'
import type { Fields } from '@/request/core'
import type { RecordKind } from './records'

interface PageOfRecords {
  lists: QuestionItem[]
  more: boolean
  total_num: number
}

const pageSize = 10

const isRight = ({ userAnswer, answer }: QuestionItem) =>
  [...userAnswer].sort().join() === answer.split(',').sort().join()

/**
 * A list of the candidate's questions on the server. It shrinks while one reads it, and its later pages move up, so the
 * next page is the one on which the first question not seen yet stands now.
 */
export function useRecordList({ exams, action, removal }: RecordKind, scope: Fields, year: string) {
  const seen = new Set<number | string>()
  /** Answered rightly and taken off the list, but still on the page. */
  const solved = new Set<number | string>()
  let removed = 0
  let last: Promise<unknown> = Promise.resolve()

  /** One request at a time: an entry that goes while a page is read would hide another one. */
  function inTurn<T>(send: () => Promise<T>): Promise<T> {
    const turn = last.then(send)
    last = turn
    return turn
  }

  /** The next questions, none at the end; nothing after a failure, and the next call asks again. */
  async function readOn(): Promise<QuestionItem[] | undefined> {
    let page = Math.floor((seen.size - solved.size - removed) / pageSize) + 1
    const lastPage = Math.floor(seen.size / pageSize) + 1
    for (; page <= lastPage; page++) {
      const res = await $http<PageOfRecords>(exams, { ...scope, page })
      if (res?.code !== 1 || !res.data?.lists) return undefined
      const { lists, more, total_num } = res.data
      const news = lists.filter(({ id }) => !seen.has(id))
      for (const { id } of news) seen.add(id)
      if (total_num) records.total = Number(total_num) + solved.size
      records.isMore = more
      if (news.length || !more) return news
    }
    records.isMore = false
    return []
  }

  async function postAnswer(question: QuestionItem, answer: string, status: 0 | 1) {
    const goes = status === 1 && isRight(question)
    const res = await $http(action, { id: question.id, answer, status, year }, { type: 'post' })
    if (goes && res?.code === 1) solved.add(question.id)
  }

  async function remove({ id }: QuestionItem): Promise<boolean> {
    const { path, byYear } = removal!
    const res = await $http(path, { id, ...(byYear && { year }) }, { type: 'post' })
    if (res?.code !== 1) return false
    solved.delete(id)
    removed++
    records.total--
    return true
  }

  const records = reactive({
    /** Questions of the list, those included that are only gone from the server's. */
    total: 0,
    isMore: true,
    next: () => inTurn(readOn),
    /** `status` 1: the server takes the question off the list if the answer is right. */
    answer(question: QuestionItem, status: 0 | 1) {
      const answer = answerText(question)
      return inTurn(() => postAnswer(question, answer, status))
    },
    remove: (question: QuestionItem) => inTurn(() => remove(question)),
  })
  return records
}
