/*
 * Opens the reminder settings page against scripted answers and checks that it follows what the
 * server holds. One address, `center/remind_time`, serves both loading and saving, so the scripts
 * tell the two apart by the request's method. Where a test needs a server with a memory, a local
 * `status` plays its stored value: a POST may change it and later loads return it. The results are
 * read from the POSTs sent, or from the switch's `aria-checked`.
 */
import { expect, test, vi } from 'vitest'
import { held } from '../../../tests/held'
import { openPage, type SentRequest } from '../../../tests/openPage'

test('each change is sent together with all other settings, which have to be loaded first', async () => {
  const answers: Record<string, unknown> = { 'center/remind_time': 'offline' }
  const page = await openPage('/pages/setting/awake', { answers })
  // `answers` is changed in place after the page has opened; the retry sees the new value because
  // answers are looked up per request.
  answers['center/remind_time'] = { info: { status: '1', interest_status: '0', remind_time: '07:15' } }
  await page.tap('加载失败，点击重试')
  expect(page.text()).toContain('07 : 15')
  await page.tap('推送我喜欢的内容')
  await page.tap('提醒时间')
  await page.tap('确认')
  expect(page.text()).toContain('07 : 30')
  await page.tap('.van-switch')
  expect(page.text()).not.toContain('07 : 30')
  // Loads are dropped, so only saves remain. `Object.values` makes the order of the fields count:
  // status, interest, time. The loaded strings '1' and '0' come back as numbers.
  expect(
    page
      .sent('remind_time')
      .flatMap(({ method, fields }) => (method === 'POST' ? [Object.values(fields)] : [])),
  ).toEqual([
    [1, 1, '07:15'],
    [1, 1, '07:30'],
    [0, 1, '07:30'],
  ])
})

test.each<[answer: unknown, isTaken: boolean, shown: string]>([
  [{ code: 0, msg: '请稍后再试' }, false, 'false'],
  ['offline', false, 'false'],
  ['offline', true, 'true'],
])('after the server’s answer %j, a switch shows what is saved', async (answer, isTaken, shown) => {
  let status = 0
  const page = await openPage('/pages/setting/awake', {
    answers: {
      'center/remind_time': ({ method, fields }: SentRequest) => {
        if (method !== 'POST') return { info: { status, interest_status: 0 } }
        // Stores the change before answering. With 'offline' the page gets the same answer whether
        // or not this ran, so only another load can tell it which happened.
        if (isTaken) status = fields.status
        return answer
      },
    },
  })
  await page.tap('.van-switch')
  expect(page.find('.van-switch')!.getAttribute('aria-checked')).toBe(shown)
})

test('if a switch is tapped again during a request, its new state is sent after that request', async () => {
  const late = held()
  const page = await openPage('/pages/setting/awake', {
    answers: {
      'center/remind_time': ({ method }: SentRequest) =>
        // The user hasn't set a reminder yet.
        method === 'POST' ? late.answer() : { info: null },
    },
  })
  await page.tap('.van-switch')
  await page.tap('.van-switch')
  // The second tap must not start a second request while the first is unanswered.
  expect(late.waiting).toHaveLength(1)
  late.next({})
  await page.settle()
  late.next({})
  await page.settle()
  const sent = page.sent('remind_time').filter(({ method }) => method === 'POST')
  // The switch starts off because `info` is null, so two taps give 1, then 0.
  expect(sent.map(({ fields }) => fields.status)).toEqual([1, 0])
})

test('if the answer to a change is lost, the switch still shows the change once the page learns that the server made it', async () => {
  let status = 0
  let tell = () => {}
  const page = await openPage('/pages/setting/awake', {
    answers: {
      'center/remind_time': async ({ method }: SentRequest) => {
        if (method === 'POST') {
          status = 1
          return 'offline'
        }
        // The first load answers at once, as `status` is still 0. A load after the change hangs
        // until `tell()` is called.
        if (status) await new Promise<void>(resolve => (tell = resolve))
        return { info: { status } }
      },
    },
  })
  const isOn = () => page.find('.van-switch')!.getAttribute('aria-checked')
  vi.useFakeTimers()
  await page.tap('.van-switch')
  await vi.advanceTimersByTimeAsync(5000)
  await page.settle()
  // Five seconds without an answer to the reload: the page falls back to the old state and shows a
  // dialog. The late answer must then correct both.
  expect([isOn(), !!page.dialog()]).toEqual(['false', true])
  tell()
  await page.settle()
  expect([isOn(), !!page.dialog()]).toEqual(['true', false])
})
