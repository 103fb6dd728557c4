import { $http, type Http } from '@/request/api'
import { makeCertain } from '@/request/certain'
import type { Fields } from '@/request/core'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'

/**
 * Sends changes one at a time, and tells the user what has worked. The result says whether it did. `renew`: an answer was
 * lost, so what is on screen may be old. `isDone`: whether it then shows the change.
 */
export function useChange(renew: (request: Http) => unknown = () => {}, isDone?: () => boolean) {
  const { alone } = oneAtATime()
  const certain = makeCertain(renew, isDone)

  return async (path: string, fields: Fields): Promise<boolean> => {
    const res = await alone(() => certain($http(path, fields, { type: 'post', showLoading: true })))
    if (res?.code === 1) msg(res.msg)
    return res?.code === 1
  }
}
