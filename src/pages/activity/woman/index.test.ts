/*
 * Drives the coupon page in a simulated WeChat browser and checks what it shows and sends. `open`
 * answers the page's data request through the `status` callback, so the coupon can become claimed
 * between two requests. Claims and orders are counted separately by their paths. The clock is
 * faked, so a timed step ends only when a test moves it on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openPage } from '../../../../tests/openPage'
import { insideWechat } from '../../../../tests/wechat'

const wechat = insideWechat()
beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

const course = (id: number, name: string) => ({
  id,
  type: id,
  name,
  image: '/coupon',
  back_image: '/poster',
  price: '68.00',
  origin_price: '98.00',
})
/**
 * `type: '2'` in the page's data preselects the second course, a string against the courses'
 * numbers. So an order without a confirmed choice has id 2.
 */
const lists = [course(1, '护士资格'), course(2, '初级护师')]
const claim = 'act/women/coupon'
const payment = 'act/women/course_pay'

const open = (status: () => unknown, answers = {}) =>
  openPage('/pages/activity/woman/index?sce=s', {
    edition: 'web',
    answers: {
      'act/women/index': () => ({ lists, type: '2', share: { coupon_status: status() } }),
      [payment]: { order_id: 1, prepay: { package: 'p' } },
      ...answers,
    },
  })

test('after the coupon was claimed, the button shows the lower price', async () => {
  const page = await open(() => 0, { [claim]: {} })
  await page.tap('领取')
  expect(page.text()).toContain('卷后价')
})

test('the coupon counts only if the server accepts the claim, and two taps claim it once', async () => {
  // One claim is refused, one loses its answer and one is accepted. The status stays '0' until the
  // last reply is taken.
  const replies: unknown[] = [{ code: 0, msg: '活动未开始' }, 'offline', {}]
  const page = await open(() => (replies.length ? '0' : '1'), { [claim]: () => replies.shift() })
  for (const times of [1, 2]) {
    await page.tap('立即领劵购买')
    expect(page.sent(claim)).toHaveLength(times)
    expect(page.text()).not.toContain('卷后价')
  }
  // Not awaited, so the next tap comes while this claim is still under way. The count rises from 2
  // to 3, not to 4.
  page.tap('立即领劵购买')
  await page.tap('立即领劵购买')
  expect(page.sent(claim)).toHaveLength(3)
  expect(page.text()).toContain('卷后价：¥68.00 立即刷题')
  expect(page.text()).toContain('02:00:00去使用')
  expect(page.find('.figures')!.textContent).toBe('68.0098.00')
  expect(page.sent(payment)).toHaveLength(0)
  await page.tap('立即刷题')
  expect(page.sent(payment).map(({ fields }) => fields.id)).toEqual([2])
})

const refused = { code: 0, msg: '您已领取过了' }

test.each([
  ['the coupon was claimed, though the answer was lost', ['offline'], true],
  ['the coupon was claimed, and a second tap is refused', ['offline', refused], true],
  ['the coupon was claimed elsewhere', [refused], false],
])('the chosen course stays when the page learns that %s', async (_, answers, isOwnClaim) => {
  wechat.payments = ['cancel']
  const replies: unknown[] = [...answers]
  const page = await open(() => (replies.length ? 0 : 1), { [claim]: () => replies.shift() })
  await page.tap('.course')
  await vi.advanceTimersByTimeAsync(500)
  await page.tap('护士资格')
  await page.tap('确定')
  // Each tap uses up one reply. With two replies, the first claim loses its answer and the second
  // is refused, and only then does the status turn to 1.
  while (replies.length) await page.tap('立即领劵购买')
  await vi.advanceTimersByTimeAsync(500)
  expect(page.text()).toContain('卷后价')
  expect(!!page.find('立即刷题'), 'the pop-up with the new price').toBe(isOwnClaim)
  await page.tap('卷后价：¥68.00 立即刷题')
  expect(page.sent(payment).map(({ fields }) => fields.id)).toEqual([1])
})

test('the course confirmed in the sheet is ordered, once for two taps', async () => {
  wechat.payments = ['cancel', 'ok']
  const page = await open(() => 1)
  await page.tap('.course')
  await vi.advanceTimersByTimeAsync(500)
  await page.tap('护士资格')
  // Closes the sheet without 确定, which drops the choice of course 1. The order below therefore
  // still has id 2.
  page.top().closeLayer()
  await page.settle()
  const buy = '卷后价：¥68.00 立即刷题'
  page.tap(buy)
  await page.tap(buy)
  expect(page.sent(payment).map(({ fields }) => fields)).toEqual([{ id: 2, sce: 's' }])
  expect(page.toast()).toBe('取消支付！')

  await page.tap('.course')
  await vi.advanceTimersByTimeAsync(500)
  await page.tap('确定')
  expect(page.find('.course')!.textContent).toBe('护士资格')
  await vi.advanceTimersByTimeAsync(500)
  expect(page.find('确定'), 'closed').toBeUndefined()
  await page.tap(buy)
  // The payment has succeeded by now, so this tap sends no further order. `slice(1)` below skips
  // the cancelled one.
  await page.tap(buy)
  expect(
    page
      .sent(payment)
      .slice(1)
      .map(({ fields }) => fields.id),
  ).toEqual([1])
  await vi.advanceTimersByTimeAsync(2000)
  expect(page.stack().at(-1)).toBe('/pages/study/study')
})
