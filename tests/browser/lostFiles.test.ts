import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, afterEach, beforeAll, describe, expect, inject, test } from 'vitest'
import { launchBrowser, phone } from '../../scripts/browser'
import { hasWebKit, launchWebKit } from '../../scripts/webkit'
import { serveSample } from '../../server/serve'
import { sampleUser, userRecord } from '../../server/users'

// Files of the app can fail to load: a bad connection loses them (`lost`), or an update has removed them from the
// server (`gone`).

let lost: RegExp | undefined
let gone: RegExp | undefined
const { listener } = await serveSample({ root: inject('root') })
const server = createServer((request, response) => {
  if (lost?.test(request.url!)) request.socket.destroy()
  else if (gone?.test(request.url!)) response.writeHead(404).end()
  else {
    // Keeps the browser from storing files, so that each start is like a first visit.
    const { writeHead } = response
    response.writeHead = (status: number, headers?: any) =>
      writeHead.call(response, status, { ...headers, 'cache-control': 'no-store' })
    listener(request, response)
  }
})
// Each request gets a connection of its own: WebKit can crash when one that it uses again is cut off.
server.maxRequestsPerSocket = 1
await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
afterAll(() => {
  server.closeAllConnections()
  server.close()
})
afterEach(() => {
  lost = undefined
  gone = undefined
})

/** The functions that the drivers of Chromium and WebKit have in common. */
interface Browser {
  open(url: string): Promise<unknown>
  run<Arg, Result>(fn: (arg: Arg) => Result, arg?: Arg): Promise<Awaited<Result>>
  tap(text: string): Promise<unknown>
  close(): Promise<unknown>
}

async function launchChromium(): Promise<Browser> {
  const browser = await launchBrowser()
  const page = await browser.newPage({ viewport: phone })
  return {
    open: url => page.goto(url),
    run: (fn, arg) => page.evaluate(fn as never, arg as never),
    tap: text => page.getByText(text, { exact: true }).filter({ visible: true }).last().click(),
    close: () => browser.close(),
  }
}

describe.each([
  ['Chromium', true, launchChromium],
  ['WebKit', hasWebKit(), launchWebKit as () => Promise<Browser>],
] as const)('in %s', (_, isThere, launch) => {
  let browser: Browser
  beforeAll(async () => {
    if (!isThere) return
    browser = await launch()
  })
  afterAll(() => browser?.close())

  const text = () => browser.run(() => document.body.textContent)
  const go = (route: string) =>
    browser.run(hash => {
      location.hash = hash
    }, route)
  let starts = 0
  /**
   * Starts the app anew. A new route behind the "#" alone wouldn't reload it, so the address before the "#" changes,
   * too.
   */
  const start = (route: string) => browser.open(`${origin}/app/?${++starts}#${route}`)

  async function tryAgain() {
    // The app would take two quick taps at one place for a double tap and ignore the second.
    const pause = () => new Promise(resolve => setTimeout(resolve, 400))
    await pause()
    lost = /./
    await browser.tap('重新加载')
    await pause()
    await expect.poll(text).toContain('重新加载')
    lost = undefined
    gone = undefined
    await browser.tap('重新加载')
  }

  test.skipIf(!isThere)(
    'if files of the app got lost on a bad connection, one tap loads them again',
    async () => {
      for (const file of [/assets\/main-.*js/, /assets\/main-.*css/]) {
        lost = file
        await start('/pages/index/index')
        await expect.poll(text).toContain('页面加载失败')
        await tryAgain()
        await expect.poll(text).toContain('每日一练')
        await browser.run(
          user => localStorage.setItem('app:user', user),
          JSON.stringify(userRecord(sampleUser)),
        )
      }

      for (const [file, route, content] of [
        [/assets\/help_center-.*js/, '/pages/me/help_center', '怎么更换手机号？'],
        [/assets\/medal-.*css/, '/pages/me/medal', '我的勋章'],
      ] as const) {
        lost = file
        await go(route)
        await expect.poll(text).toContain('页面加载失败')
        await tryAgain()
        await expect.poll(text).toContain(content)
      }
    },
  )

  test.skipIf(!isThere)(
    'after an update, one tap loads the new version, and given answers stay',
    async () => {
      await browser.open(origin)
      await browser.run(
        user => {
          for (const edition of ['app', 'web']) localStorage.setItem(`${edition}:user`, user)
        },
        JSON.stringify(userRecord(sampleUser)),
      )
      await browser.open(`${origin}/?1#/pages/practice/practice`)
      await expect.poll(text).toContain('1 / 10')
      await browser.run(() => document.querySelector<HTMLElement>('.options button')!.click())
      await expect.poll(text).toContain('2 / 10')
      gone = /assets/
      await go('/pages/me/medal')
      await expect.poll(text).toContain('应用已更新，请重新加载')
      await tryAgain()
      await expect.poll(text).toContain('我的勋章')
      await browser.run(() => history.back())
      await expect.poll(text).toContain('2 / 10')

      await start('/pages/index/index')
      await expect.poll(text).toContain('精选考点')
      gone = /assets/
      await browser.tap('精选考点')
      await expect.poll(text).toContain('应用已更新，请重新加载')
      gone = undefined
      await browser.tap('重新加载')
      const begun = () => (performance.getEntriesByType('navigation')[0] as PerformanceNavigationTiming).type
      await expect.poll(() => browser.run(begun)).toBe('reload')
    },
  )
})
