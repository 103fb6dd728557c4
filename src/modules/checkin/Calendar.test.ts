/*
 * Opens two sample pages that show a check-in calendar and compares the days they mark, the
 * messages they show and the requests they send with what is expected. `openCalendar` opens a page
 * with a given list of checked-in days and waits for its first load, so each test starts from a
 * drawn month. The expected days hang on two fixed points: today is 6 March 2024, and the user
 * joined on 28 February.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { held } from '../../../tests/held'
import { openPage, type PageOptions } from '../../../tests/openPage'

// On a busy machine, importing these pages takes longer than a single test may.
beforeAll(
  () =>
    Promise.all([
      import('@/pages/test/samples/Calendar.vue'),
      import('@/pages/test/samples/CheckinRecord.vue'),
    ]),
  60_000,
)
// Months count from 0, so this is 6 March 2024, 9:00 local time. Dates and timeouts stand still
// until a test advances them; other timers run as usual.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: new Date(2024, 2, 6, 9) })
})

/**
 * The user joins at 20:00 on 28 February. The late hour matters: comparing the midnight of a day
 * with this moment would leave out the 28th, which the record must mark.
 */
const info = {
  bk_score: 10,
  bk_desc: '<p>每天一次</p>',
  score: 860,
  join_time: new Date(2024, 1, 28, 20).getTime() / 1000,
}

async function openCalendar(part: string, lists: string[], answers: PageOptions['answers'] = {}) {
  const page = await openPage(`/pages/test/test?part=${part}`, {
    answers: { 'every/calendar': { info, lists }, ...answers },
  })
  await vi.waitFor(() => expect(page.sent('every/calendar')).toHaveLength(1))
  await page.settle()
  // Reads the number of each day that carries a mark. The mark must follow the number directly,
  // because `+` matches only the next sibling.
  const numbersBefore = (selector: string) =>
    [...page.root.querySelectorAll(`.number + ${selector}`)].map(
      mark => mark.previousElementSibling!.textContent,
    )
  async function tapDay(day: number) {
    const numbers = [...page.root.querySelectorAll<HTMLElement>('.number')]
    // A number can stand twice: in `Calendar`, February 2024 is followed by 1 and 2 March. `find`
    // takes the first, which belongs to the month shown.
    numbers.find(({ textContent }) => textContent === String(day))!.click()
    await page.settle()
  }
  return { ...page, numbersBefore, tapDay }
}

test('two taps make up a missed check-in only once, and a refusal leaves the day missed', async () => {
  const patch = held()
  const { tap, text, toast, top, sent, settle, numbersBefore } = await openCalendar(
    'Calendar',
    ['2024-03-01', '2024-03-02', '2024-03-03', '2024-03-05'],
    { 'every/patch_action': patch.answer },
  )
  const missed = () => numbersBefore('.make-up')
  expect(missed()).toEqual(['4'])

  await tap('补卡')
  expect(text()).toContain('补卡需要使用10积分')
  await tap('取消')
  expect([top().presses, sent('every/patch_action')], 'the dialog is closed').toEqual([0, []])
  await tap('补卡')
  await tap('确定')
  patch.next({ code: 0, msg: '您积分不足！' })
  await settle()
  expect(toast()).toBe('您积分不足！')
  expect(missed()).toEqual(['4'])

  // After the refusal, the dialog is still open, so that the user can try again.
  const confirm = [...document.querySelectorAll('button')].find(button => button.textContent === '确定')!
  // Both clicks come before the answer, so the second meets a request that is still running. The
  // click after the success must send nothing either: the two requests expected below are the
  // refused one and this one.
  confirm.click()
  confirm.click()
  patch.next({})
  await settle()
  confirm.click()
  expect(sent('every/patch_action').map(({ method, fields }) => [method, fields])).toEqual(
    Array(2).fill(['POST', { day: '2024-03-04' }]),
  )
  expect(toast()).toBe('补卡成功')
  expect(missed()).toEqual([])

  // The day already counts as done, although the calendar hasn't loaded again. That request
  // follows 1000 ms after the success.
  vi.advanceTimersByTime(999)
  await settle()
  expect(sent('every/calendar')).toHaveLength(1)
  vi.advanceTimersByTime(1)
  await settle()
  expect(sent('every/calendar')).toHaveLength(2)
})

test('a day that was made up is shown as done even if the answer was lost, and no dialog about the network stays open', async () => {
  const days = ['2024-03-01', '2024-03-02', '2024-03-03', '2024-03-05']
  const { tap, dialog, settle, numbersBefore } = await openCalendar('Calendar', days, {
    'every/patch_action': () => {
      // `days` is the same array that the calendar's answer holds, so the day is stored although
      // the reply to the page gets lost.
      days.push('2024-03-04')
      return 'offline'
    },
  })
  await tap('补卡')
  await tap('确定')
  await settle()
  expect([numbersBefore('.make-up'), dialog()]).toEqual([[], undefined])
})

test('days up to today can be opened, and missed days can be made up even in the last row of the month before', async () => {
  const { tap, tapDay, text, toast, top, sent, numbersBefore } = await openCalendar('Calendar', [
    '2024-03-01',
  ])
  await tapDay(7)
  expect(toast()).toBeUndefined()
  await tapDay(6)
  expect(toast()).toBe('3月6日的练习')
  await tap('打卡规则')
  expect(text()).toMatch(/2024年3月.*日一二三四五六.*每天一次/)
  await tap('我知道了')
  expect(top().presses, 'the rules are closed').toBe(0)
  expect(numbersBefore('.make-up')).toEqual(['2', '3', '4', '5'])

  await tap('[aria-label=上个月]')
  expect(sent('every/calendar').at(-1)!.fields).toEqual({ year: '2024', month: '02' })
  // February 2024 begins on a Thursday: 4 blank days and 29 of its own take 5 rows, which leaves
  // room for 1 and 2 March. The 1st has a check-in, so the 2nd is the last day marked as missed.
  expect(numbersBefore('.make-up').slice(-2)).toEqual(['29', '2'])
  await tap('[aria-label=下个月]')
  expect(numbersBefore('.make-up')).toEqual(['2', '3', '4', '5'])
})

test('the check-in record can be turned back to the month in which the user joined', async () => {
  const { tap, tapDay, toast, text, root, sent, numbersBefore } = await openCalendar('CheckinRecord', [
    '2024-03-05',
  ])
  const shown = (label: string) =>
    root.querySelector<HTMLElement>(`[aria-label=${label}]`)!.style.display !== 'none'
  // `.mark` stands beside done and missed days alike: the 5th has a check-in, the others don't.
  // Today, the 6th, has no mark yet.
  expect(numbersBefore('.mark')).toEqual(['1', '2', '3', '4', '5'])
  expect([shown('上个月'), shown('下个月')]).toEqual([true, false])
  await tapDay(5)
  expect(toast()).toBeUndefined()
  await tapDay(4)
  expect(toast()).toBe('补3月4日的卡')
  await tapDay(6)
  expect(toast()).toBe('开始今天的练习')

  await tap('[aria-label=上个月]')
  expect(text()).toContain('2024-02')
  expect(sent('every/calendar').at(-1)!.fields).toEqual({ year: '2024', month: '02' })
  expect(numbersBefore('.mark')).toEqual(['28', '29'])
  expect([shown('上个月'), shown('下个月')]).toEqual([false, true])
  await tap('[aria-label=下个月]')
  expect(text()).toContain('2024-03')
})

test('if a month fails to load, a retry button replaces its legend', async () => {
  let isOnline = true
  const { tap, sent, text, numbersBefore } = await openCalendar('CheckinRecord', [], {
    'every/calendar': () => {
      if (!isOnline) throw new TypeError('Failed to fetch')
      return { info, lists: ['2024-02-29'] }
    },
  })
  isOnline = false
  await tap('[aria-label=上个月]')
  expect(text()).not.toContain('未打卡')
  isOnline = true
  await tap('加载失败，点击重试')
  // These are the first load of March, the failed one of February, and the retry.
  expect(sent('every/calendar')).toHaveLength(3)
  expect(numbersBefore('.mark.done')).toEqual(['29'])
  expect(text()).toContain('未打卡')
})
