import { dayInBeijing } from '@/utils/clock'
import { countdownParts, formatDate } from '@/utils/time'

/** The day of the week as a number from 1 (Monday) to 7 (Sunday). */
const weekdayOf = (date: Date) => date.getDay() || 7

/** The start of the day that comes `offset` days after `date`. */
const dayFrom = (date: Date, offset: number) =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() + offset)

/** The dates of Monday and Sunday in the week before the week of `date`. */
export function lastWeek(date: Date) {
  const monday = -weekdayOf(date) - 6
  return [monday, monday + 6].map(offset => formatDate(dayFrom(date, offset), 'yyyy-MM-dd'))
}

const aDay = 86_400

/** How much time is left at `moment` until the week ends in Beijing. */
export function leftOfWeek(moment: number) {
  const time = Math.round(moment / 1000 + 8 * 3600) % aDay
  return countdownParts((8 - weekdayOf(dayInBeijing(moment))) * aDay - time)
}
