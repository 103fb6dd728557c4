import { remembered } from '../respond'
import { sampleUser, type User } from '../users'

/** Ids of the questions that a user has collected. */
export const collectedQuestions = (user: User) =>
  remembered(
    user,
    'collected',
    () => new Set<number>(user === sampleUser ? [8, 12, 16, 20, 25, 29, 33, 34, 37, 40, 43, 46] : []),
  )
