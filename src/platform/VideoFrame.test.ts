/*
 * Checks how the player for plain video files starts, resumes and recovers. `open` builds a player
 * in a loose element and waits for its video; the tests then send the events that a browser would
 * send, since no real file is played. Each test ends its player itself.
 */
import { expect, test, vi } from 'vitest'
import type { PlayerOptions } from './host'
import { createPlayer, type Source } from './player'

async function open(source: Source, options?: PlayerOptions) {
  const box = document.createElement('div')
  const player = createPlayer(box, source, options)!
  // The address is set some time after `createPlayer` returns, so the tests must wait for it.
  await vi.waitFor(() => expect(box.querySelector('video')!.src).toBeTruthy())
  const video = box.querySelector('video')!
  Object.defineProperty(video, 'duration', { value: 120 })
  const moveTo = (second: number) => {
    video.currentTime = second
    video.dispatchEvent(new Event('seeking'))
  }
  return { box, player, video, moveTo }
}

test('if the browser refuses to start a video by itself, one tap starts it, even after a pause', async () => {
  // Just the first call is refused, as browsers do with autoplay. Later calls reach the real
  // method again.
  const play = vi
    .spyOn(HTMLMediaElement.prototype, 'play')
    .mockRejectedValueOnce(new Error('NotAllowedError'))
  const { player, video } = await open({ url: '/film.webm' }, { autoplay: true })
  await vi.waitFor(() => expect(play).toHaveBeenCalledOnce())
  player.pause()
  await video.play()
  expect(video.paused).toBe(false)
  player.end()
})

test('after a change of picture quality, the video goes on at the same second, even at second 0', async () => {
  const { box, player, video, moveTo } = await open({ definitions: { 流畅: '/a.webm', 高清: '/b.webm' } })
  const select = box.querySelector('select')!
  // Second 0 has its own row because a check for a truthy position would take it for no position
  // at all.
  for (const [second, definition] of [
    [30, '高清'],
    [0, '流畅'],
  ] as const) {
    moveTo(second)
    select.value = definition
    select.dispatchEvent(new Event('change'))
    // A new address makes a browser begin at 0. The player has to restore the position once the
    // metadata is there.
    video.currentTime = 0
    video.dispatchEvent(new Event('loadedmetadata'))
    expect(video.currentTime).toBe(second)
  }
  player.end()
})

test('a video that falls back to its beginning before its first picture still goes on where the user stopped', async () => {
  const { player, video } = await open({ url: '/film.webm' }, { from: 30 })
  for (const type of ['loadedmetadata', 'loadeddata']) {
    video.currentTime = 0
    video.dispatchEvent(new Event(type))
    expect(video.currentTime).toBe(30)
  }
  player.end()
})

test('if a failed video’s new address comes too late for the first retry, the next retry uses it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Does nothing until `renew` is called; from then on it delivers the new address to that call.
  let answer = (_: Record<string, string>) => {}
  const renew = () => new Promise<Record<string, string>>(resolve => (answer = resolve))
  const { box, player, video } = await open({ definitions: { '': '/old.webm' }, renew })
  async function tryAgain() {
    video.dispatchEvent(new Event('error'))
    await vi.advanceTimersByTimeAsync(0)
    box.querySelector<HTMLElement>('button.failed')!.click()
    // Five seconds outlast the player's wait for a new address, so the first retry falls back on
    // the old one.
    await vi.advanceTimersByTimeAsync(5000)
    return video.src
  }
  expect(await tryAgain()).toContain('/old.webm')
  answer({ '': '/new.webm' })
  expect(await tryAgain()).toContain('/new.webm')
  player.end()
})
