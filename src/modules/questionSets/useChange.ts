import { $http } from '@/request/api'
import type { Fields } from '@/request/core'
import { msg } from '@/runtime/feedback'

/**
 * Sends changes one at a time, and tells the user what has worked. The result says whether it did. `renew`: an answer was
 * lost and the next attempt refused, so the first one may have worked, and what is on screen is old.
 */
export function useChange(renew?: () => void) {
  let busy = false
  let lost = false

  return async (path: string, fields: Fields): Promise<boolean> => {
    if (busy) return false
    busy = true
    const res = await $http(path, fields, { type: 'post', showLoading: true })
    busy = false
    if (res?.code === 1) msg(res.msg)
    else if (res && lost) renew?.()
    lost = !res
    return res?.code === 1
  }
}
