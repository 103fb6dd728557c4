import { setTimeout as wait } from 'node:timers/promises'
import type { Browser, BrowserContext, FrameLocator, Locator, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach, expect } from 'vitest'
import { launchBrowser, phone } from '../../scripts/browser'
import { sampleUser, type User, userRecord } from '../../server/users'
import { origin } from './server'

// A test file that imports this module gets a new browser window for each of its tests. The window is as large as a
// phone's. In the phone app, the sample user is signed in.

export { origin }

let browser: Browser
export let context: BrowserContext
export let page: Page

beforeAll(async () => {
  browser = await launchBrowser()
  const blank = await browser.newPage()
  tapWithPauses(Object.getPrototypeOf(blank.locator('*')))
  await blank.close()
})
afterAll(() => browser.close())

beforeEach(async () => {
  context = await browser.newContext({ viewport: phone, hasTouch: true, isMobile: true })
  // This is well below the time limit of a test, so that a failure names the line that has waited too long.
  context.setDefaultTimeout(10_000)
  await signIn('app')
  page = await context.newPage()
})
afterEach(() => context.close())

let lastTap = 0

/** Adds a pause between taps. Tests tap faster than people, and the app would take two quick taps for a double tap. */
function tapWithPauses(locators: Locator) {
  const { tap } = locators
  locators.tap = async function (options) {
    await wait(lastTap + 300 - Date.now())
    await tap.call(this, options)
    lastTap = Date.now()
  }
}

/** Signs a user in on all pages that open from now on. */
export const signIn = (edition: 'app' | 'web', user: User = sampleUser) =>
  context.addInitScript(
    ([key, record]) => {
      // Web pages in a frame of the app don't need the stored user, because the app tells them who is signed in.
      if (window === window.top) localStorage.setItem(key!, record!)
    },
    [`${edition}:user`, JSON.stringify(userRecord(user))],
  )

export const open = (url: string) => page.goto(`${origin}/app/#${url}`)

/** The route and parameters of the page on screen, as the browser's address shows them: "#/pages/…". */
export const shown = () => new URL(page.url()).hash

/**
 * The elements that show this text on the open page itself. Dialogs of the app lie above all pages and are left out.
 */
export const onTop = (text: string | RegExp) =>
  page.locator('.frame:visible').getByText(text, { exact: true })

/** The elements that show this text on the screen, also in dialogs above the page, but not in frames. */
export const visible = (text: string) => page.getByText(text, { exact: true }).filter({ visible: true })

export const tap = (text: string) => visible(text).last().tap()

/** Answers the questions of a quiz one after another, each as soon as it has slid into place. */
export async function answerAll(
  count: number,
  { from = 1, place = page }: { from?: number; place?: Page | FrameLocator } = {},
) {
  for (let number = from; number <= count; number++) {
    await expect.poll(() => place.locator('.place').innerText()).toBe(`${number} / ${count}`)
    await expect.poll(() => place.locator('.slide').count()).toBe(1)
    await place.locator('.slide .options button').first().tap()
  }
}

type Point = { x: number; y: number }

/**
 * Taps several places in a hurry: by their time stamps, the taps are 100 ms apart, even if the machine is slower. Each
 * place is looked up right before its tap, because the tap before may have changed the page.
 */
export async function tapInHaste(...places: (() => Point | Promise<Point>)[]) {
  const device = await context.newCDPSession(page)
  let timestamp = Date.now() / 1000
  for (const place of places) {
    const touchPoints = [await place()]
    await device.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp })
    await device.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp })
    timestamp += 0.1
  }
  await device.detach()
}

export const doubleTap = (x: number, y: number) =>
  tapInHaste(
    () => ({ x, y }),
    () => ({ x, y }),
  )

export async function drag(from: [number, number], to: [number, number]) {
  const device = await context.newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...points: [number, number][]) =>
    device.send('Input.dispatchTouchEvent', { type, touchPoints: points.map(([x, y]) => ({ x, y })) })
  const steps = 10
  await touch('touchStart', from)
  for (let i = 1; i <= steps; i++) {
    const part = i / steps
    await touch('touchMove', [from[0] + (to[0] - from[0]) * part, from[1] + (to[1] - from[1]) * part])
  }
  await touch('touchEnd')
  await device.detach()
}
