import { shallowReactive } from 'vue'
import { $http, apis, recordOf } from '@/request/api'
import { msg } from '@/runtime/feedback'

const adding = shallowReactive(new Set<number | string>())

export const isAdding = (exam_id: number | string) => adding.has(exam_id)

/**
 * Adds a question to the basket, from which the user can put together a set, and shows a message about the result.
 * Resolves to true if the question was newly added.
 */
export async function addToBasket(exam_id: number | string, { showLoading = false } = {}): Promise<boolean> {
  if (adding.has(exam_id)) return false
  adding.add(exam_id)
  const res = await $http<{ status: boolean | number }>(
    apis.compose_wait_action,
    { exam_id },
    { type: 'post', showLoading },
  )
  adding.delete(exam_id)
  if (res?.code !== 1) return false
  const isNew = !!recordOf(res)?.status
  msg(isNew ? res.msg : '已在待组题')
  return isNew
}
