import { apis, type Http, recordOf } from '@/request/api'
import { postOrFind } from '@/request/certain'
import type { IdsOf, QuestionItem } from './questions'

/**
 * Returns a function for the button "收藏". It adds a question to the favourites, or removes it if it is already there,
 * and resolves to the server's message.
 */
export function useCollect(ids: IdsOf) {
  /**
   * Questions that are just being added to the favourites or removed from them. Until the server has answered, further
   * taps on "收藏" do nothing, as a second request would undo the first.
   */
  const underWay = new Set<QuestionItem>()

  async function newStatus({ collect_status }: QuestionItem, id: unknown, request: Http) {
    const type = recordOf(await request<{ info?: QuestionItem }>(apis.examInfo, { id }))?.info?.collect_status
    return type === undefined || type === collect_status ? undefined : { type }
  }

  return async (question: QuestionItem) => {
    if (underWay.has(question)) return ''
    underWay.add(question)
    const fields = ids(question)
    const res = await postOrFind<{ type: 0 | 1 }>(apis.talkCollectAction, fields, request =>
      newStatus(question, fields.exam_id, request),
    )
    underWay.delete(question)
    question.collect_status = recordOf(res)?.type ?? question.collect_status
    return res?.code === 1 ? res.msg : ''
  }
}
