import { leaveAfter } from '@/platform/webView'
import { $http, apis } from '@/request/api'
import { within } from '@/utils/clock'

let kept: Promise<unknown> = Promise.resolve()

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

/** Tells the server where a lesson was left, also while its page is being closed. */
export function keepPosition(position: Position) {
  const answer = $http<Watched>(
    apis.courseVideoStudy,
    { ...position },
    { type: 'post', quiet: true, keepalive: true },
  )
  kept = answer
  leaveAfter(answer)
  return answer
}

/** Until then the server's figures are old. A dead line isn't waited for. */
export const positionKept = () => within(2000, kept)
