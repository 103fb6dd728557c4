/*
 * Checks the texts for countdowns, ages, durations and dates. Only the ages depend on the current
 * time, so only their test sets the clock.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { countdownParts, durationText, formatTime, minutesText, timeAgo } from './time'

afterEach(() => vi.useRealTimers())

test.each([
  [0, '00 00 00 00'],
  [59.9, '00 00 00 59'],
  ['3600', '00 01 00 00'],
  [90061, '01 01 01 01'],
  [86399, '00 23 59 59'],
  [8640000, '100 00 00 00'],
])('%s seconds count down as %s', (seconds, fields) => {
  expect(Object.values(countdownParts(seconds)).join(' ')).toBe(fields)
})

// A month counts as 30 days and a year as 365, so 364 days give floor(364 / 30) = 12 months. A
// negative age, a moment in the future, fits no unit.
test.each([
  [-7200, '刚刚'],
  [59, '刚刚'],
  [60, '1分钟前'],
  [86400, '1天前'],
  [30 * 86400, '1月前'],
  [364 * 86400, '12月前'],
  [365 * 86400, '1年前'],
])('%s seconds ago reads %s', (age, text) => {
  // No server time has been learnt here, so `serverNow` returns this faked time unchanged.
  vi.useFakeTimers({ now: 1_800_000_000_000 })
  expect(timeAgo(1_800_000_000 - age)).toBe(text)
})

test('durations and dates are written in each of their formats', () => {
  expect([0, 65, 3599, 3600, 3725, 36000].map(time => durationText(time))).toEqual([
    '00:00',
    '01:05',
    '59:59',
    '01:00:00',
    '01:02:05',
    '10:00:00',
  ])
  expect([durationText(3725, 2), minutesText(3725)]).toEqual(['02分05秒', '62分05秒'])
  // Built from local parts, as `formatDate` reads local parts, so the test passes in any time
  // zone.
  const time = new Date(2026, 0, 2, 15, 4, 5).getTime() / 1000
  expect(formatTime(time)).toBe('2026-01-02 15:04:05')
  expect(formatTime(time, 'MM-dd hh:mm')).toBe('01-02 15:04')
})
