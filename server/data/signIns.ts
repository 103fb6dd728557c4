import { remembered } from '../answers'
import { sampleUser, type User } from '../users'
import { dayText } from './dates'

/** The days ("YYYY-MM-DD") on which a user signed in for points. */
export const signInsOf = (user: User) =>
  remembered(
    user,
    'signIns',
    () => new Set(user === sampleUser ? [1, 2, 3].map(ago => dayText(new Date(), -ago)) : []),
  )

export const signedToday = (user: User) => signInsOf(user).has(dayText(new Date()))

/** What signing in gives on each of seven days in a row. */
export const signInScores = [10, 10, 20, 20, 30, 40, 60]

/** How often the app has asked whether the user follows the official account. */
export const followChecks = (user: User) => remembered(user, 'followChecks', () => ({ times: 0 }))
