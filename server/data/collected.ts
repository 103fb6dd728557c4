import { remembered } from '../respond'
import type { User } from '../users'

/** Ids of the questions that a user has collected. */
export const collectedQuestions = (user: User) =>
  remembered(
    user,
    'collected',
    () => new Set<number>(user.id === 10001 ? [8, 12, 16, 20, 25, 29, 33, 34, 37, 40, 43, 46] : []),
  )
