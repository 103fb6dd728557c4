/*
 * Walks through one visit to the gift page in a fixed order, each step relying on the state left
 * by the one before. A tap on a gift only selects it, and WeChat's share callback then sends the
 * claim; the coupon needs no share. Fake time carries the page past the delays after each claim,
 * and `coupon_status` stands for what the server knows.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { openPage } from '../../../../tests/openPage'
import { insideWechat } from '../../../../tests/wechat'

const wechat = insideWechat()
afterEach(() => {
  vi.useRealTimers()
})

test('a tapped gift is claimed when the user shares the page, the coupon at the tap, and each only once', async () => {
  vi.useFakeTimers()
  let coupon_status = '0'
  const page = await openPage('/pages/activity/qixi/index?st=3', {
    edition: 'web',
    answers: {
      'act/qxi/index': () => ({
        info: { coupon_status, type: '2' },
        tops: ['0', '1', '2', '3'].map((status, id) => ({ id: id + 1, status })),
        share: { title: '七夕' },
      }),
      'act/qxi/coupon_action': () => ({ code: coupon_status === '1' ? 1 : 0 }),
      'act/qxi/receive_action': {},
    },
  })
  const scrollTo = vi.spyOn(page.top().scroller!, 'scrollTo').mockImplementation(() => {})
  const sent = (path: string) => page.sent(path).map(({ fields }) => fields)
  // Nothing has been tapped yet, so this share has no gift to claim.
  wechat.offered.success()
  await page.settle()
  expect(sent('receive_action')).toEqual([])
  // The first gift has status '0' and the second '1'. Only the second, id 2, is claimed below,
  // even though two shares follow.
  await page.tap('.gifts button:nth-child(1)')
  await page.tap('.gifts button:nth-child(2)')
  wechat.offered.success()
  wechat.offered.success()
  await page.settle()
  expect(sent('receive_action')).toEqual([{ id: 2 }])
  await page.tap('.coupon button')
  expect(sent('coupon_action'), 'while the gift is on its way').toEqual([])
  await vi.advanceTimersByTimeAsync(100)
  // Forgets any scrolling up to now, so that the check below covers just the 1600 ms that follow.
  scrollTo.mockClear()
  await vi.advanceTimersByTimeAsync(1600)
  await page.settle()
  expect(scrollTo, 'stays beside the gift').not.toHaveBeenCalled()

  // With `coupon_status` still '0' the server answers code 0, so the button has to stay usable for
  // another try.
  await page.tap('.coupon button')
  expect(page.text()).not.toContain('前往购买')
  coupon_status = '1'
  // Not awaited, so the next tap comes while this claim is under way. The count of 2 is the
  // refused claim plus a single new one.
  page.tap('.coupon button')
  await page.tap('.coupon button')
  expect(sent('coupon_action')).toHaveLength(2)
  await vi.advanceTimersByTimeAsync(1600)
  await page.settle()
  expect(page.text()).toContain('前往购买')
  await page.tap('.coupon button')
  expect(sent('coupon_action')).toHaveLength(2)
})
