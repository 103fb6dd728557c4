import { timeText } from './dates'

/** Waits for the back office, until then if it has been handed in. */
export interface Reviewed {
  due?: number
}

export const handIn = (record: Reviewed, wait = 5000) => {
  record.due = Date.now() + wait
}

export const isWaiting = ({ due = 0 }: Reviewed) => due > Date.now()

/** Whoever writes this into a name or a remark is refused. */
export const isRefused = (text: string) => text.includes('拒绝')

/** Decides, at the first look after its time, what has been handed in. */
export function review(record: Reviewed, decide: (time: string) => void) {
  if (!record.due || isWaiting(record)) return
  const { due } = record
  record.due = undefined
  decide(timeText(due))
}
