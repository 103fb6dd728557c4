import { remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { pastTime, today } from './dates'

/** The days ("YYYY-MM-DD") on which a user signed in for points. */
export const signInsOf = (user: User) =>
  remembered(
    user,
    'signIns',
    () => new Set(user === sampleUser ? [1, 2, 3].map(ago => pastTime(ago).slice(0, 10)) : []),
  )

export const signedToday = (user: User) => signInsOf(user).has(today())

/** The points that users get for signing in on the first to the seventh day in a row. */
export const signInScores = [10, 10, 20, 20, 30, 40, 60]

/**
 * Whether a user follows the official account. The server can't know this. But when the app asks again within a minute,
 * the server assumes that the user has scanned the account's QR code in between.
 */
export function followsNow(user: User): boolean {
  const known = remembered(user, 'official account', () => ({ asked: 0, follows: false }))
  known.follows ||= Date.now() - known.asked < 60_000
  known.asked = Date.now()
  return known.follows
}
