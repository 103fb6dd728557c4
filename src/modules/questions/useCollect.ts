import { $http, apis, recordOf } from '@/request/api'
import { makeOnce } from '@/request/certain'
import type { IdsOf, QuestionItem } from './questions'

/** "收藏" of a page. The server toggles and tells the new state. The result is its message about it. */
export function useCollect(ids: IdsOf) {
  /** A second tap would undo the first. */
  const underWay = new Set<QuestionItem>()
  const post = makeOnce()

  /** null: the server has what the question shows. */
  async function newStatus({ collect_status }: QuestionItem, id: unknown) {
    const res = await $http<{ info?: QuestionItem }>(apis.examInfo, { id })
    if (res?.code === undefined) return undefined
    const type = recordOf(res)?.info?.collect_status ?? collect_status
    return type === collect_status ? null : { type }
  }

  return async (question: QuestionItem) => {
    if (underWay.has(question)) return ''
    underWay.add(question)
    const fields = ids(question)
    const res = await post<{ type: 0 | 1 }>(apis.talkCollectAction, fields, () =>
      newStatus(question, fields.exam_id),
    )
    underWay.delete(question)
    question.collect_status = recordOf(res)?.type ?? question.collect_status
    return res?.code === 1 ? res.msg : ''
  }
}
