/*
 * Simulates the pull-down gesture on real pages and checks what it sets off. `pull` sends the
 * touches; the first test holds the server's answers back and releases them one by one, and the
 * second counts the requests sent before and after.
 */
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import { openPage } from '../../tests/openPage'

async function pull(element: Element) {
  element.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, composed: true, isPrimary: true }))
  // Lets Vue apply whatever the press changed before the first touch arrives.
  await nextTick()
  // Tests have no styles, so the UI library takes the window for the element that scrolls. It needs the window's
  // `scrollTop`, which is undefined in tests.
  Object.assign(window, { scrollTop: 0 })
  for (const [name, y] of [
    ['touchstart', 0],
    ['touchmove', 50],
    ['touchmove', 300],
    ['touchend', 300],
  ] as const) {
    const event = new Event(name, { bubbles: true, cancelable: true })
    element.dispatchEvent(Object.assign(event, { touches: [{ clientX: 0, clientY: y }] }))
  }
}

test.each([
  '/pages/index/index1',
  '/pages/invite/index',
  '/pages/message_center/question',
  '/pages/share/share2',
])('the pull-down sign of %s turns until all is loaded, or has failed', async route => {
  let answers: (() => void)[] | undefined
  const page = await openPage(route, {
    // While the page opens, `answers` is undefined and each request ends at once. Once it is an
    // array, requests wait there until the test releases them.
    async server({ url }) {
      // The loading sign doesn't wait for adverts.
      const isAwaited = answers && !url.includes('base/advert')
      await new Promise<void>(answer => (isAwaited ? answers!.push(answer) : answer()))
      return new Response(null, { status: 502 })
    },
  })
  const isTurning = () => !!page.root.querySelector('.van-pull-refresh__loading')
  answers = []
  await pull(page.root.querySelector('.van-pull-refresh__track')!)
  await page.settle()
  expect([answers.length > 0, isTurning()]).toEqual([true, true])
  // The length is read anew each round, so requests that a failed answer sets off are waited for
  // too.
  while (answers.length) {
    expect(isTurning()).toBe(true)
    answers.shift()!()
    await page.settle()
  }
  expect(isTurning()).toBe(false)
})

test('pulling a sheet that lies over a page doesn’t reload the page', async () => {
  const page = await openPage('/pages/share/share2')
  const track = page.root.querySelector('.van-pull-refresh__track')!
  const sheet = document.createElement('div')
  sheet.style.position = 'fixed'
  // The sheet lies inside the track, so its touches bubble up to the element that listens for
  // pulls.
  track.append(sheet)
  const before = page.sent('').length
  for (const [pulled, isLoaded] of [
    [sheet, false],
    [track, true],
  ] as const) {
    await pull(pulled)
    await page.settle()
    expect(page.sent('').length > before).toBe(isLoaded)
  }
})
