/*
 * Sends touches to pictures and checks which address is handed over for saving, and whether the
 * touch still counts as a tap. `openPictures` opens a page made for these tests, puts a mocked
 * `savePicture` on `window.phoneHost` and switches to fake timers, so that the tests can step past
 * the 600 ms of a long press. The last test opens real pages instead and looks for the class that
 * `useSavable` sets.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { h } from 'vue'
import { emptyPages, openPage, type PageOptions } from '../../tests/openPage'
import SavablePicture from './SavablePicture.vue'
import { useSavable } from './savable'

const route = '/pages/setting/rich-text'
const markup = `<a href="https://a.example/"><img id="linked" src="/linked.png"></a>
  <img id="inline" src="data:image/png;base64,AA"><img id="missing"><p id="text">长按识别二维码</p>`

/**
 * The listeners sit on the box around the markup, so touches on its pictures reach them by
 * bubbling.
 */
const Page = {
  setup() {
    const savable = useSavable()
    return () => [
      h(SavablePicture, { id: 'own', src: '/own.png' }),
      h('div', { ...savable, innerHTML: markup }),
    ]
  },
}

type Point = [x: number, y: number]

async function openPictures(options?: PageOptions) {
  // The test page comes after the spread, so it replaces any entry of `emptyPages` for the same
  // route.
  const page = await openPage(route, {
    pages: { ...emptyPages, [`.${route}.vue`]: async () => ({ default: Page }) },
    ...options,
  })
  const savePicture = vi.fn(async () => true)
  window.phoneHost = { savePicture }
  onTestFinished(() => {
    delete window.phoneHost
  })
  vi.useFakeTimers()
  /** Returns false if the touch still counts as a tap, which would open a link. */
  function touch(type: string, id: string, ...points: Point[]) {
    // Plain objects are enough here, because the handlers read nothing of a touch but `clientX`
    // and `clientY`.
    const touches = points.map(([clientX, clientY]) => ({ clientX, clientY })) as Touch[]
    const event = new TouchEvent(type, { touches, bubbles: true, cancelable: true })
    return !page.root.querySelector(`#${id}`)!.dispatchEvent(event)
  }
  return { ...page, savePicture, touch }
}

test('a long press on a picture saves it, and opens no link around it', async () => {
  const { savePicture, touch, settle, toast } = await openPictures()
  const saved: unknown[] = []
  for (const id of ['own', 'linked', 'inline', 'missing', 'text']) {
    touch('touchstart', id, [50, 50])
    // The finger moves 3 px and 4 px, 5 px in all. That is within the reach of 10 px, so the press
    // goes on.
    touch('touchmove', id, [53, 54])
    vi.advanceTimersByTime(700)
    const isNoTap = touch('touchend', id)
    // Where no address was found, no timer started, and the entry holds just the id and `false`.
    saved.push([id, ...savePicture.mock.calls.flat(), isNoTap])
    savePicture.mockClear()
  }
  expect(saved).toEqual([
    ['own', `${location.origin}/own.png`, true],
    ['linked', `${location.origin}/linked.png`, true],
    ['inline', 'data:image/png;base64,AA', true],
    ['missing', false],
    ['text', false],
  ])
  await settle()
  expect(toast()).toBe('保存成功')
})

test('a tap, a moving finger or a second finger doesn’t save the picture', async () => {
  const { savePicture, touch } = await openPictures()
  const ways: [string, ...Point[]][] = [
    ['touchend'],
    ['touchcancel'],
    ['touchmove', [50, 70]],
    ['touchstart', [50, 50], [90, 90]],
  ]
  // After 300 ms the press is still pending. The event under test must end it, or the next 700 ms
  // would take it past 600 ms and save the picture. The move, for example, covers 20 px, twice the
  // reach.
  for (const [type, ...points] of ways) {
    touch('touchstart', 'linked', [50, 50])
    vi.advanceTimersByTime(300)
    touch(type, 'linked', ...points)
    vi.advanceTimersByTime(700)
    expect(touch('touchend', 'linked'), type).toBe(false)
  }
  expect(savePicture).not.toHaveBeenCalled()
})

test('in a browser, a long press opens only the browser’s own menu; in a web page inside the app, the app saves the picture', async () => {
  const browser = await openPictures({ edition: 'web' })
  browser.touch('touchstart', 'linked', [50, 50])
  vi.advanceTimersByTime(700)
  expect(browser.touch('touchend', 'linked')).toBe(false)
  expect(browser.root.querySelector('.savable')).toBeNull()
  // The first `openPictures` left fake timers on. The second page should open with real ones, as
  // the first did.
  vi.useRealTimers()

  const inside = await openPictures({ edition: 'web', insideApp: true })
  inside.touch('touchstart', 'linked', [50, 50])
  vi.advanceTimersByTime(700)
  expect(inside.posted()).toEqual([{ title: '保存相册', data: '/linked.png' }])
})

test.each([
  ['/pages/test/test?part=Popups', 'AddTeacherPopup 预约开考'],
  ['/pages/estimate/estimate', '.group'],
  ['/pages/estimate/live-list/live-list', '点击预约直播'],
])('the QR code on %s can be saved', async (url, opener) => {
  await import('@/pages/test/samples/Popups.vue')
  const page = await openPage(url)
  await page.tap(opener)
  // `useSavable` returns this class together with its touch listeners, so the class shows that
  // they were attached.
  expect(page.find('img.savable')).toBeDefined()
})
