import { formatDate } from '@/utils/time'

/** A cell of the calendar. `type` 0: a day of the month; -1: an empty cell before it; 1: a day of the next month. */
export interface CalendarCell {
  type: -1 | 0 | 1
  date: Date
  year: number
  month: number
  /** Empty in cells of type -1. */
  day: number | ''
}

/** The check-ins of a month, as "every/calendar" sends them. */
export interface CheckinMonth {
  info: {
    join_day_num: number
    do_day_num: number
    /** When the user joined, in Unix seconds. */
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

/** The month of a date in rows from Sunday to Saturday. */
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
