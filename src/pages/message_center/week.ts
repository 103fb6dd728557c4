import { dayInBeijing } from '@/utils/clock'
import { countdownParts, formatDate } from '@/utils/time'

/** Weeks run from Monday, 1, to Sunday, 7. */
const weekdayOf = (date: Date) => date.getDay() || 7

/** Start of the day that lies `offset` days after a date. */
const dayFrom = (date: Date, offset: number) =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() + offset)

/** Monday and Sunday of the week before the one that holds `date`. */
export function lastWeek(date: Date) {
  const monday = -weekdayOf(date) - 6
  return [monday, monday + 6].map(offset => formatDate(dayFrom(date, offset), 'yyyy-MM-dd'))
}

const aDay = 86_400

/** Time from `moment` to the end of its week in Beijing. */
export function leftOfWeek(moment: number) {
  const time = Math.round(moment / 1000 + 8 * 3600) % aDay
  return countdownParts((8 - weekdayOf(dayInBeijing(moment))) * aDay - time)
}
