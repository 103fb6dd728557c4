import { leaveAfter } from '@/platform/webView'
import { $quiet, apis } from '@/request/api'
import { within } from '@/utils/clock'

let lastAnswer: Promise<unknown> = Promise.resolve()

interface Position {
  /** The lesson. */
  id: number
  seconds: number
  definition: string
}

export interface Watched {
  /** Percent of the lesson. */
  rate: number | string
}

/** Tells the server where the user left a lesson. This works even while the page is being closed. */
export function keepPosition(position: Position) {
  const answer = $quiet<Watched>(apis.courseVideoStudy, { ...position }, { type: 'post', keepalive: true })
  lastAnswer = answer
  leaveAfter(answer)
  return answer
}

/** Waits until the server has the last position: before that its figures are old. At most two seconds. */
export const positionKept = () => within(2000, lastAnswer)
