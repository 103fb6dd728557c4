/*
 * Plays a lesson's film on two pages that share the same behaviour: it starts at the stored
 * second, survives failed loads and stops when another page covers it.
 */
import { expect, test, vi } from 'vitest'
import { push } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

test.each([
  ['course_share/video', 'course/video_info'],
  ['activity/spring/video', 'act/dragon/video'],
])('the video of %s resumes, also after a failure, and pauses under another page', async (route, path) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const addressed = (version: number) => ({ info: { video_url: `/v.mp4?${version}`, view_length: '64' } })
  const answers: Record<string, unknown> = { [path]: addressed(1) }
  const page = await openPage(`/pages/${route}?id=11`, { edition: 'web', answers })
  const film = page.root.querySelector('video')!
  // `duration` can't be assigned, so an own property sets it; second 64 then lies inside the
  // video.
  Object.defineProperty(film, 'duration', { value: 120 })
  film.dispatchEvent(new Event('loadedmetadata'))
  expect(film.currentTime).toBe(64)

  // The loop assigns to `answers[path]` itself: first a new address, then a refusal, after which
  // address 2 must stay.
  for (answers[path] of [addressed(2), { code: 0, msg: '课程未解锁' }]) {
    film.dispatchEvent(new Event('error'))
    await page.settle()
    await page.tap('视频加载失败，点击重试')
    await vi.advanceTimersByTimeAsync(2000)
    expect([film.src.split('/').at(-1), film.isConnected]).toEqual(['v.mp4?2', true])
  }
  film.play()
  push('/pages/me/medal')
  await page.settle()
  expect(film.paused).toBe(true)
})
