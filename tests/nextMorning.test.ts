/*
 * Checks that check-in, practice and calendar follow the day in Beijing, whatever the phone's
 * clock says. `leaveOpen` runs page and server in one process, so it sets the shared clock and
 * time zone to the server's before each answer and back to the phone's after it. `wakeUp` moves
 * the time on to the morning, and the tests then look at what the page shows and what the server
 * has recorded.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createSampleServer } from '../server/sampleServer'
import { openPage, type PageOptions } from './openPage'

// In these tests, the phone is put away in the evening with a page open, and taken out again the next morning.

const evening = '2027-03-06T22:00:00+08:00'
const morning = '2027-03-07T08:00:00+08:00'

/**
 * The phone's date can differ from Beijing's at either end of the night. With a clock 2.5 hours
 * fast, 22:00 on the 6th already reads 00:30 on the 7th. With one 8.5 hours slow, 08:00 on the 7th
 * still reads 23:30 on the 6th. Sydney is already on the 7th in the evening, and New York is still
 * on the 6th in the morning.
 */
const phones: [zone: string, hoursAhead: number][] = [
  ['Asia/Shanghai', 0],
  ['Asia/Shanghai', 2.5],
  ['Asia/Shanghai', -8.5],
  ['Australia/Sydney', 0],
  ['America/New_York', 0],
]

afterEach(() => {
  // The variable belongs to the whole process, so a zone set by one test would carry over to the
  // next.
  process.env.TZ = 'Asia/Shanghai'
})

/**
 * Opens a page in the evening, on a phone whose clock may be wrong or in another time zone. The server is in Beijing
 * and has the right time.
 */
async function leaveOpen(url: string, zone: string, hoursAhead: number, options: PageOptions = {}) {
  const ahead = hoursAhead * 3_600_000
  let isOffline = false
  let time = Date.parse(evening)
  const usePhoneClock = () => {
    process.env.TZ = zone
    vi.setSystemTime(time + ahead)
  }
  const useServerClock = () => {
    process.env.TZ = 'Asia/Shanghai'
    vi.setSystemTime(time)
  }
  // Only the date is faked. Timers stay real, so that `vi.waitFor` can go on polling.
  vi.useFakeTimers({ toFake: ['Date'] })
  useServerClock()
  const { fetch } = await createSampleServer()
  usePhoneClock()
  const page = await openPage(url, {
    ...options,
    async server(request) {
      if (isOffline) throw new TypeError('Failed to fetch')
      useServerClock()
      const response = await fetch(request)
      // Tells the page the true time, which its own clock may not show.
      response.headers.set('Date', new Date(time).toUTCString())
      usePhoneClock()
      return response
    },
  })
  return {
    ...page,
    async reconnect() {
      // The network has to work before the event, as the page may send requests as soon as it
      // hears of it.
      isOffline = false
      dispatchEvent(new Event('online'))
      await page.settle()
    },
    async wakeUp({ offline = false } = {}) {
      isOffline = offline
      time = Date.parse(morning)
      usePhoneClock()
      document.dispatchEvent(new Event('visibilitychange'))
      await page.settle()
    },
    async practisedDays() {
      // This request goes to the server directly and not through the page's `server` function, so
      // the clock has to be set here. It stays on the server's time afterwards.
      useServerClock()
      const headers = { authorization: 'sample-user' }
      const request = new Request('http://x/mobile/every/calendar?year=2027&month=03', { headers })
      return (await (await fetch(request)).json()).data.lists as string[]
    },
  }
}

test.each(phones)(
  'the next morning, the user can check in again (phone in %s, clock %s hours fast)',
  async (zone, hoursAhead) => {
    const { tap, text, wakeUp, sent } = await leaveOpen('/pages/index/signIn', zone, hoursAhead)
    await vi.waitFor(() => expect(text()).toContain('立即签到'))
    await tap('立即签到')
    await vi.waitFor(() => expect(text()).toContain('今日已签到'))
    await wakeUp()
    await vi.waitFor(() => expect(text()).toContain('立即签到'))
    await tap('立即签到')
    await vi.waitFor(() => expect(text()).toContain('今日已签到'))
    expect(sent('sign_action')).toHaveLength(2)
  },
)

test('a phone that was offline in the morning notices the new day once it is online again', async () => {
  const { tap, text, wakeUp, reconnect } = await leaveOpen('/pages/index/signIn', 'Asia/Shanghai', 0)
  await vi.waitFor(() => expect(text()).toContain('立即签到'))
  await tap('立即签到')
  await vi.waitFor(() => expect(text()).toContain('今日已签到'))
  await wakeUp({ offline: true })
  expect(text()).toContain('今日已签到')
  await reconnect()
  await vi.waitFor(() => expect(text()).toContain('立即签到'))
})

test.each(phones)(
  'the next morning, a practice counts for the day on which it was begun (phone in %s, clock %s hours fast)',
  async (zone, hoursAhead) => {
    for (const [begun, day] of [
      [false, '2027-03-07'],
      [true, '2027-03-06'],
    ] as const) {
      const page = await leaveOpen('/pages/practice/practice?type=0', zone, hoursAhead, { edition: 'web' })
      const { root, text, settle, wakeUp, practisedDays } = page
      const answer = async () => {
        // The position, such as "1 / 10", has to disappear before the next answer, or the same
        // question could be tapped twice.
        const place = text().match(/\d+ \/ 10/)?.[0]
        root.querySelector<HTMLElement>('.slide:last-child .options button')!.click()
        await vi.waitFor(() => expect(text().includes(place!)).toBe(false))
        await settle()
      }
      await vi.waitFor(() => expect(text()).toContain('1 / 10'))
      if (begun) await answer()
      await wakeUp()
      // Ten answers in all: either ten in the morning, or one in the evening and nine in the
      // morning.
      for (let i = begun ? 1 : 0; i < 10; i++) await answer()
      const days = await practisedDays()
      // ISO dates sort as text, so this drops days before the 6th. The practice must count for
      // exactly one of the two days.
      expect(days.filter(day => day >= '2027-03-06')).toEqual([day])
    }
  },
)

test.each(phones)(
  'the next morning, the calendar opens the new day’s practice (phone in %s, clock %s hours fast)',
  async (zone, hoursAhead) => {
    const { root, wakeUp, settle, opened, tap } = await leaveOpen('/pages/clock/clock', zone, hoursAhead)
    const marked = () => root.querySelector('.today')?.textContent
    await vi.waitFor(() => expect(marked()).toBe('6'))
    await wakeUp()
    await vi.waitFor(() => expect(marked()).toBe('7'))
    await tap('.today')
    await settle()
    await vi.waitFor(() => expect(opened()).toContain('/pages/practice/practice?type=0'))
  },
)
