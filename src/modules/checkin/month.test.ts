/*
 * Checks the calendars of months with different shapes by counting their cells before, in and
 * after the month, in a time zone whose clocks change twice a year.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { dayText, monthRows } from './month'

const zone = process.env.TZ

beforeEach(() => {
  // Berlin changes its clocks on 31 March and 27 October 2024, which gives the table its days of
  // 23 and 25 hours.
  process.env.TZ = 'Europe/Berlin'
})
afterEach(() => {
  // Assigning undefined would set the variable to the text "undefined".
  if (zone === undefined) delete process.env.TZ
  else process.env.TZ = zone
})

test.each([
  ['begins on a Sunday', 2024, 9, 0, 30, 5],
  ['fills four rows', 2026, 2, 0, 28, 0],
  ['has a day of 25 hours', 2024, 10, 2, 31, 2],
  ['has a day of 23 hours and six rows', 2024, 3, 5, 31, 6],
  ['ends on a Saturday', 2024, 8, 4, 31, 0],
  ['ends the year', 2025, 12, 1, 31, 3],
])(
  'the calendar of a month that %s (%i-%i) shows %i days before it, %i of its own and %i after it',
  (_, year, month, before, days, after) => {
    const rows = monthRows(new Date(year, month - 1, 15, 12))
    const cells = rows.flat()
    expect(rows.every(row => row.length === 7)).toBe(true)
    expect([-1, 0, 1].map(type => cells.filter(cell => cell.type === type).length)).toEqual([
      before,
      days,
      after,
    ])
    // Adding 24 hours to midnight on 27 October would give 23:00 of the same day, so that day
    // would appear twice.
    expect(new Set(cells.map(({ date }) => dayText(date))).size).toBe(cells.length)
    expect(cells.map(({ day }) => day)).toEqual([
      ...Array(before).fill(''),
      ...Array.from({ length: days }, (_, i) => i + 1),
      ...Array.from({ length: after }, (_, i) => i + 1),
    ])
  },
)
