export interface ReportDay {
  /** "YYYY-MM-DD" */
  date: string
  /** number of questions done */
  num: number
  /** percentage of questions answered correctly */
  correct_rate: number
  /** day of the week; 0: Sunday */
  week: number
  /** day of the month */
  day: number
}

/** A day, together with what the chart needs to draw its bar. */
export interface DayColumn extends ReportDay {
  id: number
  name: string
  color: string
  label: string
}

const weekdays = '日一二三四五六'

/** Prepares the last 7 or 30 days for the chart. The last entry of `days` is today. */
export function columnsOf(days: ReportDay[]): DayColumn[] {
  const today = days.length - 1
  const isLong = days.length > 7

  function colorOf({ week }: ReportDay, id: number) {
    if (id === today) return '#FFBB5A'
    return week === 0 || week === 6 ? '#67D1EB' : '#ff83a8'
  }

  function labelOf({ week, day }: ReportDay, id: number) {
    if (id === today) return '今日'
    if (!isLong) return weekdays[week] ?? ''
    // In the chart of 30 days, every fifth day of the month has a label. Yesterday has none, as today's needs the room.
    return day % 5 || id === today - 1 ? '' : String(day)
  }

  return days.map((day, id) => ({
    ...day,
    id,
    name: `${day.date} ${day.num}题`,
    color: colorOf(day, id),
    label: labelOf(day, id),
  }))
}
