import { remembered } from '../respond'
import { companions, regulars, sampleUser, type User } from '../users'
import { dayText, pastTime } from './dates'

/** They practise every day, and before anybody looks. */
const earlyBirds = [10004, 10011, 10012]

/** The others begin between 7 and 22 o'clock. */
const hourOf = ({ id }: User) => (earlyBirds.includes(id) ? 0 : 7 + (id % 16))

/**
 * The day up to which those practise whom nobody signs in as: they go on as they did before the server began. Empty: what
 * the user does counts from there.
 */
export const goesOnUntil = (user: User) =>
  companions.includes(user) || (regulars.includes(user) && !user.mobile)
    ? dayText(new Date(Date.now() - 3_600_000 * hourOf(user)))
    : ''

/** When a user joined, and the days with a finished daily practice: now, and when the server began. */
export const checkinsOf = (user: User) =>
  remembered(user, `checkins ${goesOnUntil(user)}`, () => {
    const { joined, days } = firstCheckins(user)
    return { joined, days, before: new Set(days) }
  })

function firstCheckins(user: User) {
  if (!regulars.includes(user) && !companions.includes(user))
    return { joined: new Date(), days: new Set<string>() }
  const begin = new Date(pastTime(0))
  const days = new Set<string>()
  if (user !== sampleUser) {
    const since = 20 + ((user.id * 7) % 60)
    const joined = new Date(begin.getFullYear(), begin.getMonth(), begin.getDate() - since)
    const isEarly = earlyBirds.includes(user.id)
    const last = goesOnUntil(user) || dayText(begin, isEarly ? 0 : -1)
    // Counted from a fixed day, so that what was done stays done.
    for (let i = 1; dayText(joined, i) <= last; i++)
      if (isEarly || (user.id + 3 * i) % 7 > user.id % 5) days.add(dayText(joined, i))
    return { joined, days }
  }

  // A streak of six days up to yesterday; before it good days and gaps, 42 days in all.
  const rhythm = '..xx.x.xx'
  for (let ago = 1; days.size < 42; ago++) {
    if (ago <= 6 || rhythm[(ago - 7) % rhythm.length] === 'x') days.add(dayText(begin, -ago))
  }
  return { joined: new Date(begin.getFullYear(), begin.getMonth() - 3, begin.getDate()), days }
}

/** Days in a row up to today, or to yesterday while today is still open. */
export function streakOf(days: Set<string>) {
  const today = new Date()
  let streak = days.has(dayText(today)) ? 1 : 0
  for (let ago = 1; days.has(dayText(today, -ago)); ago++) streak++
  return streak
}
