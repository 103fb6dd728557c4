import { $http, apis } from '@/request/api'
import { after } from '@/utils/clock'

let kept: Promise<unknown> = Promise.resolve()

interface Position {
  /** The lesson. */
  id: number
  seconds: number
  definition: string
}

/** Tells the server where a lesson was left, also while its page is being closed. */
export function keepPosition(position: Position) {
  kept = $http(apis.courseVideoStudy, { ...position }, { type: 'post', quiet: true, keepalive: true })
}

/** Until then the server's figures are old. A dead line isn't waited for. */
export const positionKept = () => Promise.race([kept, new Promise<void>(resolve => after(2000, resolve))])
