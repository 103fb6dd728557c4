import { atStart } from '../respond'

/** When the server started. Tests start it several times in the same process, and each start sets this again. */
let begin = Date.now()
atStart(() => {
  begin = Date.now()
})

/** The day that is `offset` days after `date`, as "YYYY-MM-DD". */
export function dayText(date: Date, offset = 0): string {
  const day = new Date(date.getFullYear(), date.getMonth(), date.getDate() + offset)
  return [day.getFullYear(), day.getMonth() + 1, day.getDate()]
    .map(part => String(part).padStart(2, '0'))
    .join('-')
}

export const today = () => dayText(new Date())

/** Turns a day like "2027-02-28" into a number. Subtract two of them to get the number of days in between. */
export const dayNumber = (day: string) => Date.parse(day) / 86_400_000

/** A time as "YYYY-MM-DD hh:mm:ss". */
export const timeText = (time = Date.now()) => new Date(time).toLocaleString('sv')

/**
 * A time before the server began, as "YYYY-MM-DD hh:mm:ss". Unless it is on the same day, it is between 7:00 and 23:00,
 * at another hour each day, so that sample data looks real. More days ago always means an earlier time.
 */
export function pastTime(daysAgo: number): string {
  const time = new Date(begin - 86_400_000 * daysAgo)
  if (dayText(time) === dayText(new Date(begin))) return time.toLocaleString('sv')
  const minutes = 60 * time.getHours() + time.getMinutes()
  const shift = 97 * time.getDate() + 31 * time.getMonth()
  time.setHours(7, (minutes * 3) / 8 + (shift % 420), shift % 60)
  return time.toLocaleString('sv')
}

export const thisYear = () => new Date().getFullYear()

/** The Monday of this week. */
export const monday = () => dayText(new Date(), -((new Date().getDay() + 6) % 7))

/** The day on which the current monthly exams began: the latest 16th. */
export function monthlyExamDay(): Date {
  const today = new Date()
  return new Date(today.getFullYear(), today.getMonth() - (today.getDate() < 16 ? 1 : 0), 16)
}

/** Whether a value is a real date like "2027-02-28". */
export const isDay = (text: unknown) =>
  /^\d{4}-\d\d-\d\d$/.test(String(text)) && dayText(new Date(`${text}T00:00:00`)) === text

/** A countdown that begins when the server starts. The returned function tells how many milliseconds are left. */
export function countdown(hours: number): () => number {
  let end = 0
  atStart(() => {
    end = Date.now() + 3_600_000 * hours
  })
  return () => Math.max(0, end - Date.now())
}

/**
 * The days of a campaign that began `daysAgo` days before the server's start. They stay the same as long as the server
 * runs, even after midnight.
 */
export function campaignDays(count: number, daysAgo: number): () => string[] {
  return () => Array.from({ length: count }, (_, i) => dayText(new Date(begin), i - daysAgo))
}
