import { $http, apis, recordOf } from '@/request/api'
import type { IdsOf, QuestionItem } from './records'

/** "收藏" of a page. The server toggles and tells the new state. The result is its message about it. */
export function useCollect(ids: IdsOf) {
  /** A second tap would undo the first. */
  const underWay = new Set<QuestionItem>()

  return async (question: QuestionItem) => {
    if (underWay.has(question)) return ''
    underWay.add(question)
    const res = await $http<{ type: 0 | 1 }>(apis.talkCollectAction, ids(question), { type: 'post' })
    underWay.delete(question)
    question.collect_status = recordOf(res)?.type ?? question.collect_status
    return res?.code === 1 ? res.msg : ''
  }
}
