/*
 * Checks two ways to a live lesson: a page that signs the visitor in and takes a password, and a
 * bubble at the edge of other pages. The first test counts authorizations to see that one is
 * enough for two visits. The second measures how much of the bubble is in sight after each scroll
 * or tap.
 */
import { expect, test } from 'vitest'
import { phone } from '../../scripts/browser'
import { open, origin, page } from './phone'
import { timesAsked } from './server'

const authorizations = () => timesAsked('live/authorize')

test('a visitor signed in by WeChat books a live lesson with a password, and is recognized at the next visit', async () => {
  const before = await authorizations()
  // The code stands in the query, before the "#". It has to be gone from the address after the
  // sign-in, or the reload below would send it again.
  await page.goto(`${origin}/?code=sample-user&state=1#/pages/live/index`)
  await page.getByText('精选资料').waitFor()
  expect(new URL(page.url()).search).toBe('')
  await page.getByPlaceholder('输入密码预约').fill('hushi2027')
  await page.getByText('私密直播预约').tap()
  await page.getByText('长按扫码预约').waitFor()
  await page.getByText('会员卡').waitFor()

  await page.reload()
  await page.getByText('精选资料').waitFor()
  // One more in total: the first visit needed an authorization, and the reload none.
  expect(await authorizations()).toBe(before + 1)
  await page.getByText('初级护师 高频考点题库').tap()
  await expect.poll(() => page.url()).toContain('/pages/course_purchase/course?id=104')
  await page.goBack()
  await page.getByText('精选资料').waitFor()
})

test('the live bubble moves aside on scrolling down, opens with one tap all the same, and can be tucked away', async () => {
  await open('/pages/message_center/index')
  const bubble = page.locator('.bubble')
  /** The visible width of the bubble, in px. */
  const inSight = async () => phone.width - (await bubble.boundingBox())!.x
  const scroll = (by: number) =>
    page.evaluate(distance => document.querySelector('.scroller')!.scrollBy(0, distance), by)

  await bubble.waitFor()
  await scroll(60)
  await expect.poll(inSight).toBe(24)
  // Half of the way back up is enough to bring the bubble out again.
  await scroll(-30)
  await expect.poll(inSight).toBeGreaterThan(40)
  await scroll(20)
  await expect.poll(inSight).toBe(24)
  // Only 24 px are in sight, so the tap has to land within them: 10 px from the bubble's left
  // edge.
  await bubble.tap({ position: { x: 10, y: 20 } })
  await page.getByText('扫码直接进入直播间').waitFor()
  await page.locator('.close').tap()

  await scroll(-20)
  await page.getByLabel('收起').tap()
  await expect.poll(inSight).toBe(24)
  await scroll(-10)
  // The bubble has 24 px in sight already, so a poll would pass at once. The pause gives it time
  // to come out wrongly before the single check.
  await page.waitForTimeout(300)
  expect(await inSight()).toBe(24)
  // Once tucked away by hand, the bubble ignores scrolling up, but a tap still brings it out.
  await bubble.tap({ position: { x: 10, y: 20 } })
  await expect.poll(inSight).toBeGreaterThan(40)
})
