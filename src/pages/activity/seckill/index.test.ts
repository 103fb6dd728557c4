/*
 * Checks the flash sale page's countdown, stock bar and taps, with the seconds left as the one
 * thing that varies between tests. The clock on screen and the right to open the course are tested
 * apart: reaching zero while the page is open doesn't block a tap, but starting without time does.
 */
import { expect, test, vi } from 'vitest'
import { openPage } from '../../../../tests/openPage'

const open = (less_time?: string) =>
  openPage('/pages/activity/seckill/index', {
    edition: 'web',
    answers: {
      'act/wed/index': {
        info: { less_time },
        lists: [{ object_type: 1, object_id: 1, less_num: '3', rate_num: '90' }],
        share: { title: '秒杀' },
      },
    },
  })

test('the countdown shows a day as 24 hours, and the bar shows how much of the stock is left', async () => {
  const page = await open('90030')
  // 90030 seconds are 25 × 3600 + 30, so the hours run past 24 instead of turning into a day.
  expect(page.find('.time')!.textContent).toMatch(/^25时00分/)
  // `rate_num` is the share already gone: 100 - 90 leaves a bar of 10%.
  expect(page.find('.bar i')!.style.width).toBe('10%')
  expect(page.text()).toContain('剩余：3份')
  await page.tap('[aria-label=邀请好友一起抢]')
  expect(page.text()).toContain('点击右上角分享到朋友圈')
})

test('if the countdown ends, but the server’s sale goes on, a tap still opens the course', async () => {
  vi.useFakeTimers()
  const page = await open('2')
  // Five seconds pass on a countdown of two, so it must stop at zero and not go negative.
  await vi.advanceTimersByTimeAsync(5000)
  expect(page.find('.time')!.textContent).toMatch(/^00时00分00/)
  await page.tap('.item')
  expect([page.stack().at(-1), page.toast()]).toEqual(['/pages/course_purchase/course?id=1&sce=', undefined])
})

test.each(['0', undefined])('with %s seconds left a tap says that the sale is over', async less_time => {
  const page = await open(less_time)
  await page.tap('.item')
  expect(page.toast()).toBe('秒杀已结束~')
  // One page on the stack means that the tap opened nothing.
  expect(page.stack()).toHaveLength(1)
})
