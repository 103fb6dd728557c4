/*
 * Tests the bubble that announces a live lesson. Two tests open it alone in a sample page with a
 * fixed answer to `base/live_schedule`. The other opens the app's own pages against a sample
 * server and overrides only that answer.
 */
import { expect, test, vi } from 'vitest'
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

async function openSample(part: string, options: PageOptions) {
  await import(`../../pages/test/samples/${part}.vue`)
  return openPage(`/pages/test/test?part=${part}`, options)
}

test('the live bubble isn’t loaded for guests; it can be tucked away, opens the room’s QR code, and goes when the lesson ends', async () => {
  const answers: PageOptions['answers'] = { 'base/live_schedule': { info: lesson } }
  // The guest gets the same answers as the user below, so the bubble is missing because nothing
  // was requested, not because no lesson is live.
  const guest = await openSample('LiveBubble', { user: null, answers })
  expect(guest.sent('base/live_schedule')).toEqual([])
  expect(guest.find('.bubble')).toBeUndefined()

  const { tap, find, sent, settle } = await openSample('LiveBubble', { answers })
  expect(sent('base/live_schedule')[0]!.fields).toEqual({ type: '10' })
  expect(find('.bubble img[src="/chen.png"]')).toBeDefined()
  // This tap tucks the bubble away. The next tap only brings it back, so the QR code opens at the
  // second tap on the bubble.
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
  // The clock jumps 360,000 ms, or six minutes, ahead, so that `renewScreen` finds the data old
  // enough to load again. `now` was taken out before, since a mock that called `Date.now` would
  // call itself.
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
])('%s shows the live lesson that the server has for this page (number %i)', async (name, place) => {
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

test('the live bubble isn’t shown if no lesson is live', async () => {
  const { find } = await openSample('LiveBubble', { answers: { 'base/live_schedule': { info: null } } })
  expect(find('.bubble')).toBeUndefined()
})
