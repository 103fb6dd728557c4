import { remembered } from '../answers'
import { companions, regulars, sampleUser, type User } from '../users'

/** "YYYY-MM-DD", as check-ins are kept, some days before or after a date. */
export function dayText(date: Date, offset = 0): string {
  const day = new Date(date.getFullYear(), date.getMonth(), date.getDate() + offset)
  return [day.getFullYear(), day.getMonth() + 1, day.getDate()]
    .map(part => String(part).padStart(2, '0'))
    .join('-')
}

/** "YYYY-MM-DD hh:mm:ss", some days ago. */
export const timeText = (daysAgo = 0) => new Date(Date.now() - 86_400_000 * daysAgo).toLocaleString('sv')

/**
 * The same for what was done before the server began: on earlier days while one is awake, and each day at another
 * hour. What came first stays first.
 */
export function pastTime(daysAgo: number): string {
  const time = new Date(Date.now() - 86_400_000 * daysAgo)
  if (dayText(time) === dayText(new Date())) return time.toLocaleString('sv')
  const minutes = 60 * time.getHours() + time.getMinutes()
  const shift = 97 * time.getDate() + 31 * time.getMonth()
  time.setHours(7, (minutes * 3) / 8 + (shift % 420), shift % 60)
  return time.toLocaleString('sv')
}

/** Whether a text is a day that there is, as "YYYY-MM-DD". */
export const isDay = (text: unknown) =>
  /^\d{4}-\d\d-\d\d$/.test(String(text)) && dayText(new Date(`${text}T00:00:00`)) === text

/** Who has done today's practice before anybody looks. */
const earlyBirds = [10004, 10011, 10012]

/** When a user joined, and the days with a finished daily practice: now, and when the server began. */
export const checkinsOf = (user: User) =>
  remembered(user, 'checkins', () => {
    const { joined, days } = firstCheckins(user)
    return { joined, days, before: new Set(days) }
  })

function firstCheckins(user: User) {
  const today = new Date()
  const days = new Set<string>(earlyBirds.includes(user.id) ? [dayText(today)] : [])
  if (user !== sampleUser) {
    if (!regulars.includes(user) && !companions.includes(user)) return { joined: today, days }
    const since = 20 + ((user.id * 7) % 60)
    for (let ago = 1; ago < since; ago++)
      if ((user.id + ago * 3) % 7 > user.id % 5) days.add(dayText(today, -ago))
    return { joined: new Date(today.getFullYear(), today.getMonth(), today.getDate() - since), days }
  }

  // A streak of six days up to yesterday; before it good days and gaps, 42 days in all.
  const rhythm = '..xx.x.xx'
  for (let ago = 1; days.size < 42; ago++) {
    if (ago <= 6 || rhythm[(ago - 7) % rhythm.length] === 'x') days.add(dayText(today, -ago))
  }
  return { joined: new Date(today.getFullYear(), today.getMonth() - 3, today.getDate()), days }
}

/** Days in a row up to today, or to yesterday while today is still open. */
export function streakOf(days: Set<string>) {
  const today = new Date()
  let streak = days.has(dayText(today)) ? 1 : 0
  for (let ago = 1; days.has(dayText(today, -ago)); ago++) streak++
  return streak
}
