import { remembered } from '../respond'
import { regulars, type User } from '../users'

interface Watched {
  /** The second of the video at which the user stopped last. */
  seconds: number
  /** How far into the video the user has ever got, in percent of its length. */
  rate: number
}

/** The length of the sample video that most lessons show. */
export const lessonSeconds = 120

const whole = { seconds: lessonSeconds, rate: 100 }

const run = (first: number, count: number) => Array.from({ length: count }, (_, i) => first + i)

/** Lessons that all `regulars` (users with a history) have watched to the end, and two that they have only begun. */
const seen = [...run(20113, 2), ...run(20121, 5), ...run(20411, 4), ...run(21111, 5), ...run(21211, 3)]
const begun: [number, Watched][] = [
  [20112, { seconds: 64, rate: (100 * 64) / lessonSeconds }],
  [20201, { seconds: 77, rate: (100 * 77) / lessonSeconds }],
]

/** How far a user has watched each lesson, by the lesson's id. */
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

/**
 * Saves the second at which a user has stopped a lesson's video. Returns how much the user has ever seen of it, in
 * percent.
 */
export function stoppedAt(
  user: User,
  { id, length }: { id: number; length: number },
  seconds: number,
): number {
  const rate = Math.max(rateOf(user, id), Math.min(100, (100 * seconds) / length))
  watchedBy(user).set(id, { seconds: Math.min(seconds, length), rate })
  return rate
}
