import { timeText } from './dates'

/**
 * Something that the back office reviews, like an agreement. `due`: when the back office decides about it, as a Unix
 * time in milliseconds. Missing if there is nothing to decide.
 */
export interface Reviewed {
  due?: number
}

export const handIn = (record: Reviewed, wait = 5000) => {
  record.due = Date.now() + wait
}

export const isWaiting = ({ due = 0 }: Reviewed) => due > Date.now()

/**
 * Whether the back office, which the sample server only simulates, refuses a record with this name or remark. It does
 * so if the text contains "拒绝" (refuse), so that testers can see a refusal.
 */
export const isRefused = (text: string) => text.includes('拒绝')

/**
 * Lets the back office decide about a record, if the decision is due. Nothing runs in the background, so call this each
 * time before you read the record.
 */
export function review(record: Reviewed, decide: (time: string) => void) {
  if (!record.due || isWaiting(record)) return
  const { due } = record
  record.due = undefined
  decide(timeText(due))
}
