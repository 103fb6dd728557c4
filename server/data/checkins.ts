import { remembered } from '../respond'
import { companions, regulars, sampleUser, type User } from '../users'
import { dayText, pastTime } from './dates'

/** These sample users do the daily practice each day, as soon as the day begins. */
const earlyBirds = [10004, 10011, 10012]

/** The hour at which a sample user does the daily practice: 0 for early birds, 7 to 22 for all others. */
const hourOf = ({ id }: User) => (earlyBirds.includes(id) ? 0 : 7 + (id % 16))

/**
 * The last day for which the server invents daily practices of this user. It does so for sample users who never sign
 * in, so that they seem to go on practising. Empty for users who do sign in: from the server's start on, only their
 * real practice counts.
 */
export const goesOnUntil = (user: User) =>
  companions.includes(user) || (regulars.includes(user) && !user.mobile)
    ? dayText(new Date(Date.now() - 3_600_000 * hourOf(user)))
    : ''

/**
 * When a user joined, and the days for which the daily practice counts as done. The result also has a field `before`.
 * It holds only the days that the server has invented as sample data, not those on which somebody has really practised.
 */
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
    // Whether this sample user has practised on a day depends on the day's number, counted from the day of joining. If
    // the days were counted back from today, their numbers would change at midnight, and so would the days of practice.
    for (let i = 1; dayText(joined, i) <= last; i++)
      if (isEarly || (user.id + 3 * i) % 7 > user.id % 5) days.add(dayText(joined, i))
    return { joined, days }
  }

  // The sample user has practised on 42 days: on each of the six days up to yesterday, and on some days before them.
  const rhythm = '..xx.x.xx'
  for (let ago = 1; days.size < 42; ago++) {
    if (ago <= 6 || rhythm[(ago - 7) % rhythm.length] === 'x') days.add(dayText(begin, -ago))
  }
  return { joined: new Date(begin.getFullYear(), begin.getMonth() - 3, begin.getDate()), days }
}

/** How many of these days are in a row up to today. If today is missing, the days up to yesterday count. */
export function streakOf(days: Set<string>) {
  const today = new Date()
  let streak = days.has(dayText(today)) ? 1 : 0
  for (let ago = 1; days.has(dayText(today, -ago)); ago++) streak++
  return streak
}
