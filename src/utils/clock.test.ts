/*
 * Checks the clock that follows the server's time, using a simulated phone clock that is hours off
 * and several time zones.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { learnServerTime, serverNow, today } from './clock'

afterEach(() => {
  vi.useRealTimers()
  process.env.TZ = 'Asia/Shanghai'
})

test('the server’s time is known to a second, even if an answer is slow or the phone’s clock is wrong', () => {
  const right = Date.parse('2027-03-06T15:59:30Z')
  const hour = 3_600_000
  vi.useFakeTimers({ now: right + 2 * hour })
  // Simulates an answer to a request that was sent `seconds` ago by the phone's clock.
  const answer = (seconds: number, date = new Date(right).toUTCString()) =>
    learnServerTime(date, Date.now() - 1000 * seconds)
  const error = () => Math.abs(serverNow() - right)

  answer(0)
  expect(error()).toBeLessThanOrEqual(1000)
  // While this answer was under way, the phone slept for nine hours.
  answer(9 * 3600, new Date(right - 9 * hour).toUTCString())
  answer(0, '')
  expect(error()).toBeLessThanOrEqual(1000)
  vi.setSystemTime(right - 3 * hour)
  answer(1)
  expect(error()).toBeLessThanOrEqual(1000)

  const phoneTime = Date.now()
  for (const zone of ['Australia/Sydney', 'America/New_York']) {
    process.env.TZ = zone
    // In Beijing it is 23:59:30 at first, and 40 seconds later 00:00:10 on the next day.
    const days = [0, 40_000].map(later => {
      vi.setSystemTime(phoneTime + later)
      // Cuts out the day, year, hour and minute, as in "06 2027 00:00".
      return today().toString().slice(8, 21)
    })
    expect(days, zone).toEqual(['06 2027 00:00', '07 2027 00:00'])
  }
})
