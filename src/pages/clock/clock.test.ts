/*
 * Tests the calendar page on which a user makes up a missed day for 10 points and then gets that
 * day's questions. Each test opens the page through `openClock`, which fixes today as 6 March 2027
 * and fakes the server. The array `lists` holds the days that the server counts as done: by
 * default a request to make up a day adds it there, and the next load of the calendar reads it
 * back. Tests replace single answers to lose, refuse or delay a reply.
 */
import { expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'

/**
 * Months count from 0 in `Date`, so this is 2 March, 9:00. With 3 and 5 March in the default
 * `lists`, 4 March is the only missed day before today.
 */
const joined = new Date(2027, 2, 2, 9)

async function openClock(score: number, answers: PageOptions['answers'] = {}) {
  // Has to run before the page opens, because the page asks the server for the month of the
  // current date.
  vi.useFakeTimers({ now: new Date(2027, 2, 6, 10) })
  const lists = ['2027-03-03', '2027-03-05']
  const info = {
    join_day_num: 5,
    do_day_num: 2,
    join_time: joined.getTime() / 1000,
    score,
    bk_desc: '<p>每天一次</p>',
  }
  const page = await openPage('/pages/clock/clock', {
    answers: {
      'every/calendar': () => ({ info, lists }),
      'every/patch_action': ({ fields }: SentRequest) => void lists.push(fields.day),
      ...answers,
    },
  })
  const dayOf = (day: number) =>
    [...page.root.querySelectorAll<HTMLElement>('.number')].find(
      ({ textContent }) => textContent === String(day),
    )!
  const tapDay = async (day: number) => {
    dayOf(day).click()
    await page.settle()
  }
  return { ...page, lists, dayOf, tapDay }
}

test('confirming to make up a missed day sends one request, then the day’s questions open', async () => {
  const patch = held()
  const { dayOf, tapDay, tap, dialog, text, toast, sent, settle, stack } = await openClock(12, {
    'every/patch_action': patch.answer,
  })
  expect(text()).toContain('5天总共加入天数2天已经坚持天数')
  for (const { fields } of sent('every/calendar')) expect(fields).toEqual({ year: '2027', month: '03' })
  await tap('[aria-label=帮助]')
  expect(text()).toContain('每天一次')
  await tapDay(2)
  expect([toast(), dialog()]).toEqual(['该天您未注册', undefined])

  await tapDay(4)
  expect(dialog()?.text).toBe('确定消耗10积分对2027年03月04日进行补卡吗？(您当前有12积分)')
  await tap('取消')
  expect(sent('every/patch_action')).toHaveLength(0)

  // Each round must add exactly one request: two quick taps lead to one dialog, and a tap while
  // the reply is pending opens none. After a lost or refused reply the day can be tried again.
  // Only the last reply opens the questions.
  for (const reply of ['offline', { code: 0, msg: '请稍后再试' }, { code: 1 }]) {
    dayOf(4).click()
    await tapDay(4)
    await tap('确定')
    await tapDay(4)
    expect(dialog()).toBeUndefined()
    patch.next(reply)
    await settle()
    dialog()?.answer('ok')
  }
  expect(sent('every/patch_action').map(({ method, fields }) => [method, fields])).toEqual(
    Array(3).fill(['POST', { day: '2027-03-04' }]),
  )
  expect(stack()).toEqual(['/pages/clock/clock', '/pages/practice/practice?date=2027-03-04'])
})

test.each([
  ['that was made up, though the answer was lost,', 'offline', '/pages/practice/practice?date=2027-03-04'],
  ['that was made up on another phone', { code: 0, msg: '该天已打卡' }, '/pages/clock/clock'],
])('a missed day %s is marked as done', async (_, answer, url) => {
  const lists = ['2027-03-03']
  const info = { join_time: joined.getTime() / 1000, score: 10 }
  const { tapDay, dayOf, tap, dialog, stack } = await openClock(10, {
    'every/calendar': () => ({ info, lists }),
    'every/patch_action': ({ fields }: SentRequest) => {
      // The day is stored before the reply is lost or refused, so the page can learn of it only by
      // loading the calendar again.
      lists.push(fields.day)
      return answer
    },
  })
  await tapDay(4)
  await tap('确定')
  expect([dialog(), stack().at(-1)]).toEqual([undefined, url])
  expect(dayOf(4).className).toContain('done')
})

test('a day that was made up is marked as done in the calendar, even if the network fails afterwards', async () => {
  const { tapDay, tap, dayOf, settle } = await openClock(10)
  await tapDay(4)
  await tap('确定')
  // Requests fail from here on, so the mark can't depend on a successful load after the return.
  globalThis.fetch = () => Promise.reject(new TypeError('Failed to fetch'))
  back()
  await settle()
  expect(dayOf(4).className).toContain('done')
})

test('if the user leaves while a day is being made up, no questions open; on return the day is marked', async () => {
  const { lists, tapDay, dialog, dayOf, settle, sent, stack } = await openClock(10)
  await tapDay(4)
  dialog()!.answer('ok')
  push('/pages/setting/setting')
  await settle()
  expect(sent('every/patch_action')).toHaveLength(1)
  expect(stack().at(-1)).toBe('/pages/setting/setting')
  // Day 6 is added only now, so its mark shows that the calendar was loaded again on return.
  lists.push('2027-03-06')
  back()
  await settle()
  for (const day of [4, 6]) expect(dayOf(day).className).toContain('done')
})

test('a missed day can’t be made up with too few points, or before the points are known', async () => {
  const poor = await openClock(9)
  await poor.tapDay(4)
  await poor.tap('确定')
  expect(poor.toast()).toBe('您积分不足！')
  expect(poor.sent('every/patch_action')).toHaveLength(0)

  const unknown = await openClock(10, { 'every/calendar': { lists: [] } })
  await unknown.tapDay(4)
  expect(unknown.dialog()).toBeUndefined()
})

// An `id` of '0' or a missing `id` means there is no result to show, so the practice opens. A
// refused request leaves the user on the calendar.
test.each([
  [{ status: '1' }, '/pages/practice/practice?type=0'],
  [{ status: 0, id: 15 }, '/pages/practice/practice_end?id=15'],
  [{ status: 0, id: '0' }, '/pages/practice/practice?type=0'],
  [[], '/pages/practice/practice?type=0'],
  [{ code: 0 }, '/pages/clock/clock'],
])('a tap on today opens its practice, or its result: %j', async (basic, url) => {
  const { tapDay, stack } = await openClock(10, { 'every/basic': basic })
  await tapDay(6)
  expect(stack().at(-1)).toBe(url)
})
