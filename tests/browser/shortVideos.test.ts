/*
 * Swipes through the feed of short videos and checks after each move which players run. Two
 * helpers carry the tests: one lists the videos that are playing, the other reads the description
 * of the video that isn't inert, which tells whether the feed has moved on. Most swipes wait for
 * both to settle, while one test sends raw touches faster than the feed can follow.
 */
import { setTimeout } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { context, drag, open as openPage, origin, page, signIn } from './phone'

/** For each video that is playing, whether the user sees it. */
const sounding = () =>
  page
    .locator('video')
    .evaluateAll(players =>
      (players as HTMLVideoElement[])
        .filter(({ paused }) => !paused)
        .map(player => (player.offsetParent ? 'seen' : 'hidden')),
    )
const description = () => page.locator('.place:not([inert]) .facts p').first().textContent()

test('swiping leads from video to video, page after page, and only the video on screen plays', async () => {
  await openPage('/pages/index/index')
  await page.getByText('静脉输液反应的处理顺序').tap()
  await expect.poll(sounding).toEqual(['seen'])
  const seen = [await description()]
  for (let i = 1; i <= 12; i++) {
    await drag([150, 720], [150, 120])
    await expect.poll(description).not.toBe(seen.at(-1))
    seen.push(await description())
    await expect.poll(sounding).toEqual(['seen'])
  }
  expect(new Set(seen).size).toBe(13)
  // Opening the page behind the name has to silence the feed, and coming back has to resume the
  // same video.
  await page.locator('.place:not([inert]) .name').tap()
  await expect.poll(sounding).toEqual([])
  await page.goBack()
  await expect.poll(sounding).toEqual(['seen'])
  expect(await description()).toBe(seen.at(-1))
})

test('a friend opens a shared video, taps it and swipes on: each video plays alone', async () => {
  await signIn('web')
  await page.goto(`${origin}/#/pages/tabbar/video?share=1&type=1&id=703`)
  // Neighbouring videos have play buttons, too. The second condition drops a button whose parent
  // is inert.
  await page.getByRole('button', { name: '播放' }).and(page.locator(':not([inert]) > *')).tap()
  await expect.poll(sounding).toEqual(['seen'])
  for (let i = 1; i <= 2; i++) {
    const before = await description()
    await drag([150, 650], [150, 120])
    await expect.poll(description).not.toBe(before)
    await expect.poll(sounding).toEqual(['seen'])
  }
})

test('after forty quick swipes, each begun before the list has come to rest, the video on screen plays', async () => {
  await openPage('/pages/short_video/short_video?id=701&type=1')
  await expect.poll(sounding).toEqual(['seen'])
  const finger = await context.newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...heights: number[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: heights.map(y => ({ x: 150, y })) })
  for (let i = 1; i <= 40; i++) {
    // Two of eight swipes go back, because the feed has fewer than forty videos.
    const [from, by] = i % 8 < 6 ? [650, -125] : [150, 125]
    // Touches aren't awaited one by one, since waiting for the replies would slow the swipe down.
    touch('touchStart', from)
    for (let step = 1; step <= 4; step++) {
      touch('touchMove', from + step * by)
      await setTimeout(8)
    }
    const last = touch('touchEnd')
    await setTimeout(15)
    // Only every tenth swipe lets the list come to rest and checks it.
    if (i % 10) continue
    await last
    await expect.poll(sounding).toEqual(['seen'])
  }
})

test('dragging the seek bar doesn’t change the video, and a long thread of comments unfolds page by page', async () => {
  await openPage('/pages/short_video/short_video?id=701&type=1')
  const current = page.locator('.place:not([inert])')
  const first = await description()
  const bar = (await current.locator('.seek-bar').boundingBox())!
  const y = bar.y + bar.height / 2
  // The finger also drifts 60 px upwards, which would scroll the feed if the bar didn't keep the
  // gesture to itself.
  await drag([100, y], [250, y - 60])
  await expect.poll(() => page.locator('.pager').evaluate(({ scrollTop }) => scrollTop)).toBe(0)
  expect(await description()).toBe(first)

  // Waits, because browsers take a touch right after a drag for a part of that drag.
  await page.waitForTimeout(300)
  await current.getByAltText('评论').tap()
  const thread = page.locator('.replies').nth(1)
  const more = thread.getByText('展开更多评伦')
  await more.tap()
  // The thread has twelve replies and grows to ten first. With the last two, the button has
  // nothing left to load and goes away.
  await expect.poll(() => thread.locator('article').count()).toBe(10)
  await more.tap()
  await expect.poll(() => thread.locator('article').count()).toBe(12)
  await expect.poll(() => more.count()).toBe(0)
})
