/*
 * Checks both functions at the borders of a week. On Wednesday 2024-05-15 at noon, 4 days and 12
 * hours are left. The times have no offset, so the expected values need Beijing's time zone.
 */
import { expect, test } from 'vitest'
import { lastWeek, leftOfWeek } from './week'

test.each([
  ['2024-05-15T12:00:00', '2024-05-06', '2024-05-12', '04', '12'],
  ['2024-05-18T12:00:00', '2024-05-06', '2024-05-12', '01', '12'],
  ['2024-05-19T23:30:00', '2024-05-06', '2024-05-12', '00', '00'],
  ['2024-05-20T00:00:30', '2024-05-13', '2024-05-19', '06', '23'],
  ['2025-01-01T00:00:00', '2024-12-23', '2024-12-29', '05', '00'],
])('on %s last week went from %s to %s, and this one has %s days and %s hours left', (time, ...expected) => {
  const date = new Date(time)
  const { day, hour } = leftOfWeek(date.getTime())
  expect([...lastWeek(date), day, hour]).toEqual(expected)
})
