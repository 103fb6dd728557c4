import { leaveAfter } from '@/platform/webView'
import { $http, apis } from '@/request/api'
import type { Options } from '@/request/core'
import { within } from '@/utils/clock'

/** A lesson that opens on a certain day. */
export interface DatedLesson {
  id: number
  /** 1: learned */
  status: number
  /** 0: locked until the day in `section_name`, like "2027-04-05" */
  can_status: number
  section_name: string
}

let lastCompletion: Promise<unknown> = Promise.resolve()

/** Tells the server that a lesson was learned. The request arrives even if the page is closed meanwhile. */
export function completeLesson(id: string, options: Options = {}) {
  const answer = $http(apis.dragon_complete, { id }, { ...options, type: 'post', keepalive: true })
  lastCompletion = answer
  leaveAfter(answer)
  return answer
}

/** Waits until the server knows what was learned last, but no longer than two seconds. */
export const lessonsCompleted = () => within(2000, lastCompletion)
