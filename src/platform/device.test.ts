/*
 * Checks how sign-in buttons, version detection and signals between app and page behave when the
 * phone answers late, fails or is absent. Most tests put a fake `window.phoneHost` in place, open
 * a page and look at its toasts and requests; others call the device functions directly. The host
 * is global state, read anew at each `phoneHost()` call, so a hook deletes it after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { held } from '../../tests/held'
import { openPage, type PageOptions } from '../../tests/openPage'
import { platform, runningVersion, systemVersion } from './device'
import type { SharedContent } from './host'
import { shareTo } from './share'

afterEach(() => {
  delete window.phoneHost
})

const wechat = { answer: { code: 'c1' }, service: 'wechatSignIn' as const }
const apple = { answer: true, service: 'appleSignIn' as const }

test.each<[string, string, typeof wechat | typeof apple, string, PageOptions?]>([
  ['微信登录', '/pages/login/login', wechat, 'authorize/wechat', { user: null }],
  ['苹果登录', '/pages/login/login', apple, 'authorize/apple', { user: null }],
  ['更换微信', '/pages/setting/replaceWx', wechat, 'mine/change_wx'],
  ['[type=submit]', '/pages/live/index', wechat, 'live/authorize', { edition: 'web', user: null }],
])(
  'if the user comes back without an answer, %s can be tapped again, and a late answer counts',
  async (button, url, { answer, service }, path, options) => {
    vi.useFakeTimers()
    const late = held<any>()
    const ask = vi.fn(late.answer)
    window.phoneHost = {
      system: 'ios',
      systemVersion: '17.0',
      [service]: ask,
      appleIdentity: async () => ({ openId: 'a' }),
    }
    const page = await openPage(url, options)
    if (url.includes('login')) await page.tap('.van-checkbox__icon')
    // Opening the page may already have called the service, so the calls are counted from here.
    // `before` is then also the index of the first tap's call.
    const before = ask.mock.calls.length
    await page.tap(button)
    if (url.includes('login'))
      expect(page.find('.van-loading')!.closest('button')!.textContent).toContain(button)
    await page.tap(button)
    expect(ask).toHaveBeenCalledTimes(before + 1)
    document.dispatchEvent(new Event('visibilitychange'))
    // `onReturnWithout` waits one second after the return before it frees the button, so the next
    // tap would do nothing without this step.
    await vi.advanceTimersByTimeAsync(1000)
    await page.tap(button)
    expect(ask).toHaveBeenCalledTimes(before + 2)
    // This answers the first tap's call while the second is still pending. Exactly one request
    // must follow from it.
    late.waiting[before]!(answer)
    await page.settle()
    expect(page.sent(path)).toHaveLength(1)
  },
)

// An iPad and a Mac send the same user agent, so only the touch points separate them. "OS X" has
// no digit after "OS ", so their 17 comes from "Version/17.5". The iPhone matches "OS 16_" first,
// which gives 16, and Android matches nothing, which gives 0.
test.each([
  ['an iPad', 'Macintosh; Intel Mac OS X 10_15_7', 5, 'ios', 17],
  ['a Mac', 'Macintosh; Intel Mac OS X 10_15_7', 0, 'android', 17],
  ['an iPhone', 'iPhone; CPU iPhone OS 16_4 like Mac OS X', 5, 'ios', 16],
  ['an Android phone', 'Linux; Android 14', 5, 'android', 0],
])('the browser tells the system’s version for %s', (_, system, maxTouchPoints, name, version) => {
  const userAgent = `Mozilla/5.0 (${system}) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.5 Safari/604.1`
  vi.stubGlobal('navigator', { userAgent, maxTouchPoints })
  expect([platform(), systemVersion()]).toEqual([name, version])
  vi.unstubAllGlobals()
})

test('if the phone’s services fail, users can try again to sign in, and the app still looks for updates', async () => {
  const fail = () => Promise.reject(new Error('no service'))
  const wechatSignIn = vi.fn(fail)
  window.phoneHost = { versions: fail, wechatSignIn, share: fail }
  const page = await openPage('/pages/login/login', { user: null })
  // `fromPhone` turns the rejection into undefined, so `runningVersion` falls back to the version
  // in the app's own config.
  expect(page.sent('version/index')[0]!.fields.version_no).toBe('1.0.0')
  await page.tap('.van-checkbox__icon')
  await page.tap('微信登录')
  expect(page.toast()).toBe('微信登录失败')
  await page.tap('微信登录')
  expect(wechatSignIn).toHaveBeenCalledTimes(2)
  expect(await shareTo('friend', { title: '', summary: '', href: '/' } as SharedContent)).toBe(false)
})

// The installed app has code 120. 120 < 99 is false, so the app's name is used; 120 < 130 is true,
// so the name of the resources is used.
test.each([
  ['older', 99, '1.2.0'],
  ['newer', 130, '1.3.0'],
])('with pages %s than the installed app (code %i), the running version is %s', async (_, code, version) => {
  window.phoneHost = {
    versions: async () => ({ app: { code: 120, name: '1.2.0' }, resources: { code, name: '1.3.0' } }),
  }
  expect(await runningVersion()).toBe(version)
})

test('a web page is told when another page of the app covers it, and when it is on screen again', async () => {
  const { hearApp, top } = await openPage('/pages/me/help_center', { edition: 'web', insideApp: true })
  const heard: string[] = []
  for (const signal of ['hide', 'show'] as const) top().on(signal, () => heard.push(signal))
  await hearApp({ signal: 'hide' })
  await hearApp({ signal: 'show' })
  expect(heard).toEqual(['hide', 'show'])
})
