import { afterEach, expect, test, vi } from 'vitest'
import { renewScreen } from '@/runtime/visits'
import { createSampleServer } from '../../../server/sampleServer'
import { openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'
import { routeQueries } from '../../../tests/routeQueries'

const lesson = {
  id: 3,
  avatar: '/chen.png',
  nickname: '陈静老师',
  play_time: '19:30',
  status: 1,
  er_code: '/files/qr/room.svg',
}

afterEach(() => vi.useRealTimers())

async function openSample(part: string, options: PageOptions) {
  await import(`../../pages/test/samples/${part}.vue`)
  return openPage(`/pages/test/test?part=${part}`, options)
}

test('the live entry asks nothing for guests; it can be tucked away, leads to the room and goes with the lesson', async () => {
  const answers: PageOptions['answers'] = { 'base/live_schedule': { info: lesson } }
  const guest = await openSample('LiveBubble', { user: null, answers })
  expect(guest.sent('base/live_schedule')).toEqual([])
  expect(guest.find('.bubble')).toBeUndefined()

  const { tap, find, sent, settle } = await openSample('LiveBubble', { answers })
  expect(sent('base/live_schedule')[0]!.fields).toEqual({ type: '10' })
  expect(find('.bubble img[src="/chen.png"]')).toBeDefined()
  await tap('.mark')
  await tap('.bubble')
  expect(find('扫码直接进入直播间')).toBeUndefined()
  await tap('.bubble')
  expect(find('扫码直接进入直播间')).toBeDefined()
  expect(find(`img[src="${lesson.er_code}"]`)).toBeDefined()
  await tap('[aria-label=关闭]')
  expect(find('扫码直接进入直播间')).toBeUndefined()

  answers['base/live_schedule'] = { info: null }
  const { now } = Date
  vi.spyOn(Date, 'now').mockImplementation(() => now() + 360_000)
  renewScreen()
  await settle()
  expect(find('.bubble')).toBeUndefined()
})

test.each([
  ['index/index', 1],
  ['study/study', 1],
  ['course_purchase/course', 2],
  ['goods/detail', 3],
  ['point/point', 6],
  ['vip-subject/list', 10],
  ['vip-subject/course', 10],
  ['lesson_get_2/lesson_get_2', 11],
])('%s offers the lesson that is live for its place, %i', async (name, place) => {
  const { fetch } = await createSampleServer()
  const route = `pages/${name}`
  const page = await openPage(`/${route}${routeQueries[route] ?? ''}`, {
    edition: 'web',
    server: request => fetch(request),
    answers: {
      'base/live_schedule': ({ fields }: SentRequest) => ({ info: fields.type === `${place}` && lesson }),
    },
  })
  await vi.waitFor(() => expect(page.find('[aria-label=直播中]')).toBeDefined())
})

test('nothing is drawn without a live lesson', async () => {
  const { find } = await openSample('LiveBubble', { answers: { 'base/live_schedule': { info: null } } })
  expect(find('.bubble')).toBeUndefined()
})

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

const page = '/pages/timetable/timetable'

test.each([{ code: 0, msg: '课程已结束' }, 'offline'])(
  'a reminder switches at once and back after %j',
  async refusal => {
    let answer = (_: unknown) => {}
    const { tap, find, sent, settle } = await openPage(page, {
      edition: 'web',
      answers: {
        'other/schedule': timetable(1),
        'other/schedule_action': () =>
          new Promise(resolve => {
            answer = resolve
          }),
      },
    })
    const isOn = () => find('.van-switch')!.getAttribute('aria-checked')
    expect(isOn()).toBe('true')
    await tap('.van-switch')
    expect(isOn()).toBe('false')
    expect(sent('other/schedule_action')[0]!.fields).toEqual({ id: 5 })
    answer(refusal)
    await settle()
    expect(isOn()).toBe('true')
  },
)

test.each([
  ['is slow to', () => new Promise(() => {})],
  ["can't", () => 'offline'],
])(
  'a reminder tapped again while the server %s tell of a lost answer ends as the server has it',
  async (_, look) => {
    const server = { isOn: true, taps: 0, isAway: false }
    const [{ items }] = timetable(1).lists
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

test.each(['lost', 'slow'])('a lesson has a card though the answer whether it has begun is %s', async how => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  let answer: unknown = timetable(1)
  const { tap, find, settle, dialog } = await openPage(page, {
    edition: 'web',
    answers: { 'other/schedule': () => answer },
  })
  let come = (_: unknown) => {}
  answer =
    how === 'lost'
      ? 'offline'
      : new Promise(resolve => {
          come = resolve
        })
  await tap('陈静老师')
  await vi.advanceTimersByTimeAsync(5000)
  await settle()
  expect([!!find('未开播，扫码提前关注'), dialog()]).toEqual([true, undefined])
  if (how === 'lost') return
  const { info, lists } = timetable(1)
  come({ info, lists: [{ ...lists[0], items: [{ ...lesson, status: 1 }] }] })
  await settle()
  expect(find('扫码直接进入直播间'), 'it has begun').toBeDefined()
})

test('who does not follow yet is asked to, and no reminder is set', async () => {
  let subscribe = 0
  const answers = { 'other/schedule': () => timetable(subscribe) }
  const { root, tap, find, sent, settle } = await openPage(page, { edition: 'web', answers })
  expect(root.textContent).toMatch(/今天\s*今天开播提醒.*明天\s*明天开播提醒/)
  await tap('.van-switch')
  expect(find('.van-switch')!.getAttribute('aria-checked')).toBe('true')
  expect(find('扫码关注公众号')).toBeDefined()
  expect(sent('other/schedule_action')).toEqual([])
  subscribe = 1
  await tap('.close')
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
