/*
 * Checks that the app follows a change of user made in a web page inside it. Each case first acts
 * in the web page and records what that page posts to its parent window, then replays these
 * messages into the app's webview page. So both sides are tested against the same real messages,
 * and a change to their form on one side shows up here.
 */
import { expect, test, vi } from 'vitest'
import type { WebSignal } from '@/platform/webView'
import { openPage } from '../../../tests/openPage'

type Opened = Awaited<ReturnType<typeof openPage>>

const home = '/pages/index/index'
const bound = { token: 'bound', id: 8, nickname: '阿美', avatar: '', mobile: '13900139000' }

async function bindPhone(page: Opened) {
  await page.type('input[type=tel]', bound.mobile)
  await page.type('input[autocomplete=one-time-code]', '123456')
  await page.tap('立即绑定')
}

async function cancelAccount(page: Opened) {
  await page.tap('账号注销')
  await page.tap('.warning button')
  await page.type('.warning input', bound.mobile)
  await page.tap('.warning .phone ~ button')
}

test.each<[string, string, (page: Opened) => Promise<void>, object | undefined]>([
  ['binds the phone of another account', '/pages/bindPhone/bindPhone', bindPhone, bound],
  ['signs out', '/pages/setting/setting', page => page.tap('退出登录'), undefined],
  ['cancels the account', '/pages/setting/setting', cancelAccount, undefined],
])('a user who %s in a web page of the app does so in the app, too', async (_, url, act, user) => {
  vi.useFakeTimers()
  const page = await openPage(url, {
    edition: 'web',
    insideApp: true,
    storage: { recordList: [1] },
    answers: { 'authorize/mobile': { code: 1, data: { info: bound } }, 'mine/logout': { code: 1 } },
  })
  const told = vi.spyOn(window.parent, 'postMessage')
  await act(page)
  // Fake time lets delayed steps run, such as the opening of the next page, for which `signInAs`
  // waits 1000 ms by default.
  vi.advanceTimersByTime(2000)
  await page.settle()
  if (user) expect(page.storage.get('recordList'), 'of the last user').toBeUndefined()
  const signals = told.mock.calls.map(([signal]) => signal as unknown as WebSignal)

  const app = await openPage('/pages/webview/index', {
    storage: { jump_url: `${location.origin}/#${url}`, recordList: [1] },
  })
  const frame = app.root.querySelector('iframe')!
  const address = frame.src
  // The recorded messages arrive after an `up`, in the order they were sent. The frame must still
  // be there before each of them, so none but the last may close the web page.
  for (const data of [{ signal: 'up' }, ...signals]) {
    expect(app.root.contains(frame), 'the web page goes on').toBe(true)
    dispatchEvent(new MessageEvent('message', { data, source: frame.contentWindow, origin: location.origin }))
    await app.settle()
    expect(frame.src).toBe(address)
  }
  expect(app.storage.get('user')).toEqual(user)
  expect(app.storage.get('recordList')).toBeUndefined()
  expect(app.stack()).toEqual([home])
})
