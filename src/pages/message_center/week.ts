import { countdownParts, formatDate } from '@/utils/time'

/** Weeks run from Monday, 1, to Sunday, 7. */
const weekdayOf = (date: Date) => date.getDay() || 7

/** The beginning of a day before or after a date. */
const dayFrom = (date: Date, offset: number) =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() + offset)

/** Monday and Sunday of the week before a date's own. */
export function lastWeek(date: Date) {
  const monday = -weekdayOf(date) - 6
  return [monday, monday + 6].map(offset => formatDate(dayFrom(date, offset), 'yyyy-MM-dd'))
}

/** How long a date's week still lasts. */
export function leftOfWeek(date: Date) {
  const end = dayFrom(date, 8 - weekdayOf(date))
  return countdownParts(Math.round((end.getTime() - date.getTime()) / 1000))
}
