/*
 * Buys the rest of a course in a web page that the app shows in an iframe, while its price
 * changes. The lesson is played and ordered through the frame, but the payment is confirmed in the
 * page around it.
 */
import { expect, test } from 'vitest'
import { sampleUser } from '../../server/users'
import { context, open, origin, page, shown } from './phone'

test('a web page shows the new price if the old one is refused, and the new price can be paid', async () => {
  await context.addInitScript(
    url => window === window.top && localStorage.setItem('app:jump_url', url),
    JSON.stringify(`${origin}/#/pages/video_class/detail?course_id=202&chapter_id=20203`),
  )
  await open('/pages/webview/index')
  const frame = page.frameLocator('iframe')
  const video = frame.locator('video')
  await frame.getByLabel('播放').tap()
  await expect.poll(() => video.evaluate(video => (video as HTMLVideoElement).currentTime)).toBeGreaterThan(0)
  // Jumps beyond the trial, which ends at 60 seconds for this lesson.
  await video.evaluate(video => {
    ;(video as HTMLVideoElement).currentTime = 100
  })
  await frame.getByText('取消', { exact: true }).tap()
  await frame.getByText('麻醉前后').first().tap()
  await frame.getByText('购买剩余课程 ¥207.00').waitFor()

  // Meanwhile another lesson is bought on another phone.
  const post = async (path: string, fields: object) =>
    (
      await fetch(`${origin}/mobile/${path}`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json', authorization: sampleUser.token },
        body: JSON.stringify(fields),
      })
    ).json()
  const { data } = await post('course/single_action', { id: 202, chapter_id: 20204 })
  // Reports the new order as paid, so that the lesson no longer belongs to the remaining ones.
  await post('payment/report', { prepay: data.prepay })

  await frame.getByText('购买剩余课程').tap()
  // The first tap still acts on ¥207.00. After the refusal the button shows ¥138.00, which is
  // ¥69.00 less, and only the second tap leads to the payment.
  await frame.getByText('购买剩余课程 ¥138.00').tap()
  await page.getByText('支付成功', { exact: true }).tap()
  await expect.poll(shown).toBe('#/pages/study/study')
})
