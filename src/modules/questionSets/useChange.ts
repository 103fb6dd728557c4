import { $http, type Http } from '@/request/api'
import { makeCertain } from '@/request/certain'
import type { Fields } from '@/request/core'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'

/**
 * Returns a function that sends a change to the server, like a new name for a set. After a success, the function shows
 * the server's message. It resolves to whether the server has confirmed the change, and does nothing while another
 * change is being sent. If the server's answer is lost, `renew` loads the data on screen again, and `isDone` tells from
 * the new data whether the change was made.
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
