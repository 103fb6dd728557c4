/*
 * Tests the timetable of live lessons in the web edition inside WeChat: the shared link, the
 * reminder switch of a day and the QR card of a lesson. The switch moves before the server
 * answers, so several tests hold an answer back or lose it and then compare the switch with the
 * server's state. Tapping a lesson asks for fresh data but must not depend on it. Real timers are
 * restored after each test, because one of them fakes the timeouts.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { held } from '../../../tests/held'
import { openPage } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()
const page = '/pages/timetable/timetable'

afterEach(() => vi.useRealTimers())

const lesson = {
  id: 3,
  avatar: '/chen.png',
  nickname: '陈静老师',
  play_time: '19:30',
  status: 1,
  er_code: '/files/qr/room.svg',
}

/**
 * One day has its reminder on (`subscribe_status` 2), the other has it off (0). The last lesson
 * keeps status 1 and so counts as live, while the other two have not begun. `subscribe` tells
 * whether the user follows the official account.
 */
const timetable = (subscribe: number) => ({
  info: { subscribe, default_er_code: '/files/qr/follow.svg' },
  lists: [
    { id: 5, title: '今天', subscribe_status: 2, items: [{ ...lesson, status: 0 }] },
    {
      id: 6,
      title: '明天',
      subscribe_status: 0,
      items: [
        { ...lesson, id: 4, nickname: '李明老师', status: 0 },
        { ...lesson, id: 7, nickname: '王芳老师', er_code: '/files/qr/other.svg' },
      ],
    },
  ],
})

test('the shared link opens the timetable', async () => {
  await openPage(page, { edition: 'web' })
  expect(decodeURIComponent(wechat.offered.link)).toMatch(/#\/pages\/timetable\/timetable$/)
})

test.each([{ code: 0, msg: '课程已结束' }, 'offline'])(
  'a reminder switches at once and back after %j',
  async refusal => {
    const late = held()
    const { tap, find, sent, settle } = await openPage(page, {
      edition: 'web',
      answers: {
        'other/schedule': timetable(1),
        'other/schedule_action': late.answer,
      },
    })
    const isOn = () => find('.van-switch')!.getAttribute('aria-checked')
    expect(isOn()).toBe('true')
    await tap('.van-switch')
    // The answer is still held back here, so the switch has moved ahead of the server.
    expect(isOn()).toBe('false')
    expect(sent('other/schedule_action')[0]!.fields).toEqual({ id: 5 })
    late.next(refusal)
    await settle()
    expect(isOn()).toBe('true')
  },
)

test.each([
  ['is slow to', () => new Promise(() => {})],
  ["can't", () => 'offline'],
])(
  'if an answer was lost and the server %s tell the state, a reminder tapped again ends as the server has it',
  async (_, look) => {
    // The first tap does reach the server and turns the reminder off, but its answer is lost, and
    // `look` then answers requests for the timetable. The second tap turns the reminder on again,
    // so the test has to end with two taps and `true`.
    const server = { isOn: true, taps: 0, isAway: false }
    const { items } = timetable(1).lists[0]!
    const { tap, find, dialog, settle } = await openPage(page, {
      edition: 'web',
      answers: {
        'other/schedule': () =>
          server.isAway
            ? look()
            : {
                info: timetable(1).info,
                lists: [{ id: 5, title: '今天', subscribe_status: server.isOn ? 1 : 0, items }],
              },
        'other/schedule_action': () => {
          server.isOn = !server.isOn
          server.isAway = ++server.taps === 1
          return server.isAway ? 'offline' : {}
        },
      },
    })
    await tap('.van-switch')
    dialog()!.answer('ok')
    await tap('.van-switch')
    await settle()
    expect([server.taps, find('.van-switch')!.getAttribute('aria-checked')]).toEqual([2, String(server.isOn)])
  },
)

test.each(['lost', 'slow'])('a tapped lesson shows its QR card even if the new data is %s', async how => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  let answer: unknown = timetable(1)
  const { tap, find, settle, dialog } = await openPage(page, {
    edition: 'web',
    answers: { 'other/schedule': () => answer },
  })
  const late = held()
  // `late.answer()` is called once, here, so requests for the timetable from now on share that one
  // held answer.
  answer = how === 'lost' ? 'offline' : late.answer()
  await tap('陈静老师')
  // Within these five seconds the page has to stop waiting and show the card from the data it
  // already has.
  await vi.advanceTimersByTimeAsync(5000)
  await settle()
  expect([!!find('未开播，扫码提前关注'), dialog()]).toEqual([true, undefined])
  if (how === 'lost') return
  const { info, lists } = timetable(1)
  late.next({ info, lists: [{ ...lists[0], items: [{ ...lesson, status: 1 }] }] })
  await settle()
  expect(find('扫码直接进入直播间'), 'it has begun').toBeDefined()
})

test('users who do not follow the official account are asked to, and no reminder is set', async () => {
  let subscribe = 0
  const answers = { 'other/schedule': () => timetable(subscribe) }
  const { root, tap, find, sent, settle } = await openPage(page, { edition: 'web', answers })
  expect(root.textContent).toMatch(/今天\s*今天开播提醒.*明天\s*明天开播提醒/)
  await tap('.van-switch')
  // The switch stays as it was: the tap shows the account's QR code instead of asking for a
  // change.
  expect(find('.van-switch')!.getAttribute('aria-checked')).toBe('true')
  expect(find('扫码关注公众号')).toBeDefined()
  expect(sent('other/schedule_action')).toEqual([])
  subscribe = 1
  await tap('.close')
  // Closing the card has loaded the timetable again, now with `subscribe` 1, so this switch sets
  // its reminder.
  const second = root.querySelectorAll<HTMLElement>('.van-switch')[1]!
  expect(second.getAttribute('aria-checked')).toBe('false')
  second.click()
  await settle()
  expect(sent('other/schedule_action').map(({ fields }) => fields)).toEqual([{ id: 6 }])
  await tap('陈静老师')
  expect(find('未开播，扫码提前关注')).toBeDefined()
  await tap('.close')
  expect(find('正在直播')!.closest('button')!.textContent).toMatch(/王芳老师\s*19:30/)
  await tap('王芳老师')
  expect(find('.row img[src="/chen.png"]')).toBeDefined()
  expect(find('.card header img[src="/chen.png"]')).toBeDefined()
  expect(find('img[src="/files/qr/other.svg"]')!.closest('.card')!.textContent).toMatch(/王芳老师\s*19:30/)
  await tap('.close')
  expect(find('img[src="/files/qr/other.svg"]')).toBeUndefined()
})
