import { remembered } from '../respond'
import { sampleUser, type User } from '../users'

/** Numbers of the first-run guides that a user has tapped through: 1 home, 2 members, 3 short videos. */
export const seenGuides = (user: User) =>
  remembered(user, 'guides', () => new Set(user === sampleUser ? [1, 2, 3] : []))
