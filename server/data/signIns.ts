import { remembered } from '../answers'
import { sampleUser, type User } from '../users'
import { dayText } from './checkins'

/** The days ("YYYY-MM-DD") on which a user signed in for points. */
export const signInsOf = (user: User) =>
  remembered(
    user,
    'signIns',
    () => new Set(user === sampleUser ? [1, 2, 3].map(ago => dayText(new Date(), -ago)) : []),
  )

export const signedToday = (user: User) => signInsOf(user).has(dayText(new Date()))
