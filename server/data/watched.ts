import { remembered } from '../respond'
import { regulars, type User } from '../users'

interface Watched {
  /** Where the user stopped last. */
  seconds: number
  /** How far the user has ever come, in percent. */
  rate: number
}

/** Of the sample video that most lessons show. */
export const lessonSeconds = 120

const whole = { seconds: lessonSeconds, rate: 100 }

const run = (first: number, count: number) => Array.from({ length: count }, (_, i) => first + i)

/** Lessons seen to their end before, and two that were left on the way. */
const seen = [...run(20113, 2), ...run(20121, 5), ...run(20411, 4), ...run(21111, 5), ...run(21211, 3)]
const begun: [number, Watched][] = [
  [20112, { seconds: 64, rate: (100 * 64) / lessonSeconds }],
  [20201, { seconds: 77, rate: (100 * 77) / lessonSeconds }],
]

/** How far a user has come in which lesson. */
export const watchedBy = (user: User) =>
  remembered(
    user,
    'watched',
    () =>
      new Map<number, Watched>(
        regulars.includes(user) ? [...seen.map(id => [id, whole] as const), ...begun] : [],
      ),
  )

export const rateOf = (user: User, lesson: number) => watchedBy(user).get(lesson)?.rate ?? 0

/** The user stopped at a second of a lesson; gives how much of it was seen. */
export function stoppedAt(
  user: User,
  { id, length }: { id: number; length: number },
  seconds: number,
): number {
  const rate = Math.max(rateOf(user, id), Math.min(100, (100 * seconds) / length))
  watchedBy(user).set(id, { seconds: Math.min(seconds, length), rate })
  return rate
}
