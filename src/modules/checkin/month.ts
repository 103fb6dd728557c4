import { formatDate } from '@/utils/time'

/** A day in the calendar. `type` tells its month: -1 is the month before, 0 the month shown, 1 the next month. */
export interface CalendarCell {
  type: -1 | 0 | 1
  date: Date
  year: number
  month: number
  /** The day of the month, from 1 to 31. Empty for days before the month shown: `Calendar.vue` leaves them blank. */
  day: number | ''
}

/** The check-ins of a month, as the endpoint "every/calendar" sends them. */
export interface CheckinMonth {
  info: {
    join_day_num: number
    do_day_num: number
    /** When the user signed up, in Unix seconds. Missed days can be made up for, but only those since then. */
    join_time: number
    score: number
    bk_score: number
    bk_desc: string
  }
  /** The days with a check-in, "YYYY-MM-DD". */
  lists?: string[]
}

export const weekdays = ['日', '一', '二', '三', '四', '五', '六']

export const dayText = (date: Date) => formatDate(date, 'yyyy-MM-dd')

/** Returns the calendar of the month in which `date` lies: a row for each week, from Sunday to Saturday. */
export function monthRows(date: Date): CalendarCell[][] {
  const year = date.getFullYear()
  const month = date.getMonth()
  const before = new Date(year, month, 1).getDay()
  const days = new Date(year, month + 1, 0).getDate()

  const cell = (day: number): CalendarCell => {
    const date = new Date(year, month, day)
    const type = day < 1 ? -1 : day > days ? 1 : 0
    return {
      type,
      date,
      year: date.getFullYear(),
      month: date.getMonth() + 1,
      day: type === -1 ? '' : date.getDate(),
    }
  }
  return Array.from({ length: Math.ceil((before + days) / 7) }, (_, row) =>
    weekdays.map((_, column) => cell(7 * row + column + 1 - before)),
  )
}
