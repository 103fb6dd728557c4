/*
 * Plays lessons as a user would and checks the position of the video. In the app the lesson runs
 * in an iframe and has to resume where it was left. In the browser it runs in the page itself,
 * where a trial stops at its limit until the lesson is bought.
 */
import { setTimeout } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { open, origin, page, signIn } from './phone'

/**
 * Runs in the page. Rounds to whole seconds, so 60.4 counts as 60.
 */
const secondOf = (video: HTMLVideoElement) => Math.round(video.currentTime)

test('in the app a lesson goes on where it was left', async () => {
  const lesson = page.frameLocator('iframe')
  const video = lesson.locator('video')
  const watch = async () => {
    await page.getByText('第三章').tap()
    await lesson.getByLabel('播放').tap()
    await expect
      .poll(() => video.evaluate(video => (video as HTMLVideoElement).currentTime))
      .toBeGreaterThan(0)
  }
  // Holds each such request back by 100 ms, so that the return to the course gets the chance to
  // overtake it.
  await page.route('**/course/video_study', async route => {
    await setTimeout(100)
    await route.continue()
  })
  await open('/pages/video_class/video_class?id=201')
  await watch()
  await video.evaluate(video => {
    ;(video as HTMLVideoElement).currentTime = 60
  })
  await lesson.getByLabel('返回').tap()
  // The text is matched only up to the point, because the decimals depend on the moment when the
  // lesson was left.
  await page.getByText('已学10.').waitFor()
  await watch()
  // Allows 59 to 63 seconds: the lesson was left shortly after 60, and has played a little since.
  expect(Math.abs((await video.evaluate(secondOf)) - 61)).toBeLessThan(3)
})

test('in the WeChat browser a trial lesson ends at its time limit, and plays on once it is bought', async () => {
  await signIn('web')
  await page.goto(`${origin}/#/pages/video_class/detail?course_id=202&chapter_id=20203`)
  const video = page.locator('video')
  const drag = () =>
    video.evaluate(video => {
      ;(video as HTMLVideoElement).currentTime = 100
    })
  await page.getByLabel('播放').tap()
  await drag()
  await page.getByText('试看已结束').waitFor()
  // The jump went to 100, but the video has to stand at the limit of the trial.
  expect(await video.evaluate(secondOf)).toBe(60)

  await page.getByText('取消', { exact: true }).tap()
  await page.getByText('麻醉前后').tap()
  await page.getByText('购买本节课程').tap()
  await page.getByText('支付成功', { exact: true }).tap()
  await page.getByLabel('播放').tap()
  // Waits until the bought lesson plays on where the trial ended. This jump would undo an earlier drag.
  await expect.poll(() => video.evaluate(secondOf)).toBeGreaterThanOrEqual(60)
  await drag()
  // A video that stood still after the jump would stay at 100. To round to more than 100, it has
  // to play for at least half a second.
  await expect.poll(() => video.evaluate(secondOf)).toBeGreaterThan(100)
})
