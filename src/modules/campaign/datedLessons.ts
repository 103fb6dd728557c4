import { leaveAfter } from '@/platform/webView'
import { $http, apis } from '@/request/api'
import type { Options } from '@/request/core'
import { within } from '@/utils/clock'

/** A lesson that opens on a certain day. */
export interface DatedLesson {
  id: number
  /** Whether the user has finished the lesson. 1: yes */
  status: number
  /** Whether the lesson is open. 0: no, it opens on the day in `section_name`, like "2027-04-05"; else: yes */
  can_status: number
  section_name: string
}

let lastCompletion: Promise<unknown> = Promise.resolve()

/** Tells the server that the user has finished a lesson. The request arrives even if the page is closed meanwhile. */
export function completeLesson(id: string, options: Options = {}) {
  const answer = $http(apis.dragon_complete, { id }, { ...options, type: 'post', keepalive: true })
  lastCompletion = answer
  leaveAfter(answer)
  return answer
}

/**
 * Waits for the server's answer to the last `completeLesson`, but no longer than two seconds. A page that loads its
 * lessons before that answer could still show the completed lesson as unfinished.
 */
export const lessonsCompleted = () => within(2000, lastCompletion)
