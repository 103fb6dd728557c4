/*
 * Follows one course from the home tab through coupon and payment to the study tab, where it opens
 * in an iframe. Each step needs the one before: the coupon has to be claimed before the purchase
 * page can deduct it.
 */
import { expect, test } from 'vitest'
import { doubleTap, onTop, open, page, shown } from './phone'

test('a course is found on the home tab, bought with a coupon and opened on the study tab', async () => {
  const course = '主管护师 考前冲刺密卷'
  await open('')
  await onTop(course).tap()
  await expect.poll(shown).toContain('#/pages/course_purchase/course?id=')

  // A double tap opens the sheet with the coupons. Its second tap must not close the sheet again.
  await onTop('立即领取').tap({ trial: true })
  const link = (await onTop('立即领取').boundingBox())!
  await doubleTap(link.x + 9, link.y + 9)
  const sheet = page.getByRole('dialog').filter({ hasText: '优惠券' })
  await sheet.getByText('立即领取').first().tap()
  await sheet.getByText('已领取').waitFor()
  await page.goBack()
  await onTop('立即抢').tap()

  await expect.poll(shown).toContain('#/pages/course_purchase/purchase?id=')
  await onTop('-￥10.00').waitFor()
  await onTop('立即付款').tap()
  let tell = () => {}
  const told = new Promise<void>(resolve => (tell = resolve))
  await page.route(/course\/pay_success/, async route => {
    // The order is held back so that the page can be measured without it. Once it arrives, the
    // button may have moved by less than half a pixel.
    await told
    await route.continue()
  })
  await page.getByText('支付成功', { exact: true }).tap()
  const height = async () => (await onTop('立即学习').boundingBox())!.y
  const before = await height()
  tell()
  await onTop('支付金额：￥58.00').waitFor()
  expect(await height(), 'a tap meets it though the order comes late').toBeCloseTo(before, 0)
  await onTop('立即学习').tap()

  await expect.poll(shown).toBe('#/pages/study/study')
  const entry = page.locator('.entry').filter({ hasText: course })
  await entry.getByText('去评价').waitFor()
  await entry.getByText(course).tap()
  await page.frameLocator('iframe').getByText('密卷一 基础知识').waitFor()
})
