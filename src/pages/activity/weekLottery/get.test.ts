/*
 * Checks when the prize page may ask the server for a prize and when it must not. Coming back to
 * the front repeats a failed claim, but a successful one is final for that page. A refusal shows
 * the server's words and then moves the user on.
 */
import { expect, test, vi } from 'vitest'
import { renewScreen } from '@/runtime/visits'
import { openPage } from '../../../../tests/openPage'

const url = '/pages/activity/weekLottery/get?id=5'
const path = 'act/summer/lottery_receive'

test('a prize is claimed once and stays on screen, even if the app comes back to the front', async () => {
  const answers: Record<string, unknown> = { [path]: 'offline' }
  const page = await openPage(url, { edition: 'web', answers })
  answers[path] = { status: 1, info: { title: '护理课程', image: '' } }
  // The first request has failed. Now the network is back, and the page tries again.
  renewScreen()
  await page.settle()
  expect(page.text()).toContain('护理课程')
  // Index 1 is the second request, the one made on return; the first failed.
  expect(page.sent(path)[1]!.fields).toEqual({ id: '5' })

  // A server would now refuse a repeated claim. If the page asked again, this message would appear
  // over the prize already won.
  answers[path] = { code: 1, msg: '已领取', data: { status: 0 } }
  renewScreen()
  await page.settle()
  expect([page.toast(), page.sent(path)]).toEqual([undefined, expect.objectContaining({ length: 2 })])
  expect(page.text()).toContain('护理课程')
  await page.tap('立即学习')
  expect(page.opened()).toBe('/pages/study/study')
})

// The data's `status` is 0 in both cases, so the `code` alone chooses the place: 1 leads to the
// weekly lottery, 0 to the home page.
test.each([
  [1, '/pages/activity/weekLottery/index'],
  [0, '/pages/index/index'],
])('if the prize can’t be claimed (code %i), the page says why and leads to %s', async (code, place) => {
  vi.useFakeTimers()
  const page = await openPage(url, {
    edition: 'web',
    answers: { [path]: { code, msg: '已领取', data: { status: 0 } } },
  })
  expect(page.toast()).toBe('已领取')
  await vi.advanceTimersByTimeAsync(1500)
  await page.settle()
  // The stack holds just the new place, so the user can't go back to the failed claim.
  expect(page.stack()).toEqual([place])
})
