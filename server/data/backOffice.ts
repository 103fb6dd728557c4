import { timeText } from './dates'

/** What the back office has to review, like an agreement. `due`: when it decides; none, if nothing waits for it. */
export interface Reviewed {
  due?: number
}

export const handIn = (record: Reviewed, wait = 5000) => {
  record.due = Date.now() + wait
}

export const isWaiting = ({ due = 0 }: Reviewed) => due > Date.now()

/** The back office refuses names and remarks with this word, so that testers can see a refusal. */
export const isRefused = (text: string) => text.includes('拒绝')

/**
 * Lets the back office decide, if its time has come. Call this before each look at the record, because nothing runs in
 * the background.
 */
export function review(record: Reviewed, decide: (time: string) => void) {
  if (!record.due || isWaiting(record)) return
  const { due } = record
  record.due = undefined
  decide(timeText(due))
}
