import { remembered } from '../respond'
import { sampleUser, type User } from '../users'

/** The first-run guides that a user has already tapped through. 1: home tab, 2: members tab, 3: short videos */
export const seenGuides = (user: User) =>
  remembered(user, 'guides', () => new Set(user === sampleUser ? [1, 2, 3] : []))
