/*
 * Checks lessons whose encrypted video is played by the cloud service's player. `ServicePlayer`
 * replaces that player and enters itself in `players`, where the tests find it, send its events
 * through `tell` and move its video. `openLesson` opens the lesson page with faked answers, and
 * `lastPlayer` waits until the expected number of players exists. A retry makes a new player with
 * a new authorization, so the tests go on with the newest one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/config/settings'
import { back, push } from '@/runtime/stack'
import { closePage, openPage, type PageOptions } from '../../tests/openPage'

type Listener = (event: { paramData: object }) => void

/** Stands in for the player of the cloud video service. Like that player, it adds a video element to the page. */
class ServicePlayer {
  /**
   * Holds one listener for each event name, so a second one for the same name would replace the
   * first. `tell` fails if the page hasn't registered the event.
   */
  private readonly listeners: Record<string, Listener> = {}
  private readonly box: HTMLElement
  readonly video = document.createElement('video')

  constructor(readonly options: { id: string }) {
    // The page must have put the element into the document before it creates the player, or
    // nothing is found here.
    this.box = document.getElementById(options.id)!
    this.box.append(this.video)
    Object.defineProperty(this.video, 'duration', { value: 120 })
    players.push(this)
  }
  on(name: string, listener: Listener) {
    this.listeners[name] = listener
  }
  tell(name: string, paramData = {}) {
    this.listeners[name]!({ paramData })
  }
  getCurrentQuality = () => ({ definition: 'HD' })
  dispose() {
    this.box.innerHTML = ''
  }
}

let players: ServicePlayer[]

// Vitest moves this call above the imports, but the factory runs when the module is first
// imported. The class must be defined by then.
vi.mock('aliyun-aliplayer', () => ({ default: ServicePlayer }))

const license = { domain: 'web.example', key: 'key' }

beforeEach(() => {
  players = []
  settings.videoLicense = license
  vi.stubEnv('VITE_SIMULATOR', 'false')
  vi.stubEnv('VITE_VIDEO_LICENSE_KEY', license.key)
})

async function openLesson({ try_num = '0', ...options }: PageOptions & { try_num?: string } = {}) {
  // Numbers the authorizations, so a test can tell a fresh one from one that was used before.
  let authorizations = 0
  const lesson = { id: 1, name: '第1讲', video_length: 120, view_rate: '', try_num, lock_status: '0' }
  const page = await openPage('/pages/video_class/detail?course_id=7&chapter_id=70', {
    edition: 'web',
    answers: {
      'course/chapter_video_child': { info: { id: 7, buy_status: try_num === '0' ? 1 : 0 }, lists: [lesson] },
      'course/video_info': {
        info: { id: 9, url_type: '1', video_id: 'v1', encrypt: 'AliyunVoDEncryption', view_length: '30' },
      },
      'course/video_url': () => ({ auth: `authorization ${++authorizations}` }),
    },
    ...options,
  })
  await vi.waitFor(() => expect(page.find('切换中...')).toBeFalsy())
  return page
}

const lastPlayer = (count: number) =>
  vi.waitFor(() => {
    // The exact count also fails if the page creates a player too many.
    expect(players).toHaveLength(count)
    return players[count - 1]!
  })

test('an encrypted lesson goes on at the same second, even after its authorization has expired', async () => {
  const { sent, settle, tap, root } = await openLesson()
  const player = await lastPlayer(1)
  expect(player.options).toMatchObject({ vid: 'v1', playauth: 'authorization 1', encryptType: 1, license })
  player.tell('sourceloaded')
  player.video.dispatchEvent(new Event('loadedmetadata'))
  // The server's `view_length` of '30' is where the user stopped last time.
  expect(player.video.currentTime).toBe(30)

  player.video.play()
  player.video.currentTime = 40
  player.video.pause()
  player.tell('settingSelected', { type: 'quality', text: '标清' })
  await settle()
  // The pause reports the second reached, with the definition that the player itself names, HD.
  // The choice of 标清 goes out in a request of its own.
  expect(sent('video_study')[0]!.fields).toEqual({ id: 1, seconds: 40, definition: 'HD' })
  expect(sent('video/definition ')[0]!.fields).toMatchObject({ video_id: 'v1', definition: '标清' })

  player.tell('error')
  await settle()
  await tap('视频加载失败，点击重试')
  const next = await lastPlayer(2)
  expect(next.options).toMatchObject({ playauth: 'authorization 2', autoplay: true })
  next.video.dispatchEvent(new Event('loadedmetadata'))
  // The new player goes on at 40, the second reached here, not at the server's 30. One video
  // element means that the old player was removed.
  expect([next.video.currentTime, root.querySelectorAll('video').length]).toEqual([40, 1])

  push('/pages/order/order_list')
  await settle()
  // The player may begin late, when another page already covers the lesson. It must be stopped
  // then, but may play again after the return.
  next.video.play()
  expect(next.video.paused, 'it comes to play under another page').toBe(true)
  back()
  await settle()
  next.video.play()
  next.video.currentTime = 50
  await closePage()
  expect(sent('video_study')[1]!.fields).toMatchObject({ seconds: 50 })
  expect(document.querySelector('video')).toBeNull()
})

test('an encrypted lesson starts with one tap if the user left before it had begun', async () => {
  const { settle, tap } = await openLesson()
  ;(await lastPlayer(1)).tell('error')
  await settle()
  await tap('视频加载失败，点击重试')
  const { video } = await lastPlayer(2)
  // Leaving stops the video from starting by itself. The tap that follows has to lift this, so
  // that the same tap also starts the video.
  dispatchEvent(new Event('pagehide'))
  video.dispatchEvent(new Event('pointerdown', { bubbles: true }))
  video.play()
  expect(video.paused).toBe(false)
})

test('the trial of an encrypted lesson ends at its limit', async () => {
  const { find, settle } = await openLesson({ try_num: '60' })
  const { video } = await lastPlayer(1)
  video.play()
  // Second 100 lies within the video's 120 but beyond the trial's 60, so the video is put back to
  // 60 and paused.
  video.currentTime = 100
  video.dispatchEvent(new Event('seeking'))
  await settle()
  expect([video.currentTime, video.paused]).toEqual([60, true])
  expect(find('试看已结束，购买后继续学习')).toBeTruthy()
})

test.each<[string, PageOptions, typeof license | undefined]>([
  ['without a licence', {}, undefined],
  ['in the app, whose site no licence names', { insideApp: true }, license],
])('an encrypted lesson says that it can’t be played %s', async (_, options, videoLicense) => {
  // This replaces the licence that `beforeEach` has set, and must happen before the lesson opens.
  Object.assign(settings, { videoLicense })
  const { text, settle } = await openLesson(options)
  await settle()
  expect(text()).toContain('当前设备无法播放此视频')
  // The page has to decide this beforehand, without creating a player that would fail.
  expect(players).toEqual([])
})
