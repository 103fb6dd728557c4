import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { buildBy } from '../../scripts/buildBy'
import { openSample } from '../../server/serve'
import { context } from './phone'

// These tests run the app as on a phone: its own pages come from `appSite`, while links lead to the web edition on
// `webUrl`.

const appSite = 'https://localhost'
const webUrl = 'https://web.example'

let end = async () => {}
let server: string

beforeAll(async () => {
  const settings = { VITE_SIMULATOR: 'true', VITE_WEB_URL: webUrl, VITE_APP_SITES: `${webUrl} ${appSite}` }
  const { root, remove } = await buildBy(settings, 'sample')
  const { origin, close } = await openSample({ root })
  server = origin
  end = async () => {
    await close()
    await remove()
  }
})
afterAll(() => end())

/** Has the sample server answer all requests to a site. Those that fail because a test closes the app are ignored. */
const serve = (site: string) =>
  context.route(`${site}/**`, route =>
    route
      .fetch({ url: route.request().url().replace(site, server) })
      .then(response => route.fulfill({ response }))
      .catch(() => {}),
  )

async function startApp(url: string): Promise<Page> {
  const app = await context.newPage()
  await app.goto(`${appSite}/app/#${url}`)
  return app
}

/** The browser's warnings that a `postMessage` named the wrong site as its target, so that the message got lost. */
let astray: string[]

beforeEach(async () => {
  astray = []
  context.on('console', message => {
    if (message.text().includes('postMessage')) astray.push(message.text())
  })
  await serve(appSite)
})

test('a daily practice goes on after the phone has ended the app', async () => {
  const openPractice = async () => {
    const app = await startApp('/pages/index/index?navName=每日一练')
    await app.locator('.start').tap()
    const practice = app.frameLocator('iframe')
    return { app, practice, place: () => practice.locator('.place').innerText() }
  }
  const { app, practice, place } = await openPractice()
  for (const number of [1, 2, 3]) {
    await expect.poll(place).toBe(`${number} / 10`)
    await expect.poll(() => practice.locator('.slide').count()).toBe(1)
    await practice.locator('.slide .options button').first().tap()
  }
  await expect.poll(place).toBe('4 / 10')
  await app.close()

  const next = await openPractice()
  await expect.poll(next.place).toBe('4 / 10')
  expect(astray).toEqual([])
})

test('a campaign leads to the web edition’s site, where the app’s user is signed in, too', async () => {
  await serve(webUrl)
  await context.addInitScript(
    url => {
      if (window === window.top) localStorage.setItem('app:jump_url', url)
    },
    JSON.stringify(`${appSite}/act/campaigns?from=https?&code=qadusample-user`),
  )
  const app = await startApp('/pages/webview/index')
  await app.frameLocator('iframe').getByText('全部活动').first().waitFor()
  const asked = app.waitForRequest(`${webUrl}/mobile/**`)
  await app.frames()[1]!.evaluate(address => location.assign(address), `${webUrl}/#/pages/order/order_list`)
  expect((await asked).headers().authorization).toBe('sample-user')
  await expect.poll(() => app.locator('.frame:visible > header').count()).toBe(0)
  expect(await app.frames()[1]!.evaluate(() => document.fullscreenEnabled)).toBe(true)
})
