import { leaveAfter } from '@/platform/webView'
import { $quiet, apis } from '@/request/api'
import { within } from '@/utils/clock'

let lastAnswer: Promise<unknown> = Promise.resolve()

interface Position {
  /** The id of the lesson. */
  id: number
  seconds: number
  definition: string
}

export interface Watched {
  /** How much of the lesson the user has watched, in percent. */
  rate: number | string
}

/** Tells the server where the user left a lesson. This works even while the page is being closed. */
export function keepPosition(position: Position) {
  const answer = $quiet<Watched>(apis.courseVideoStudy, { ...position }, { type: 'post', keepalive: true })
  lastAnswer = answer
  leaveAfter(answer)
  return answer
}

/**
 * Waits until the server has stored at which second the user left the lesson video that they watched last, but at most
 * two seconds. To be called before a page loads the user's progress: otherwise the server might still send the old
 * progress.
 */
export const positionKept = () => within(2000, lastAnswer)
