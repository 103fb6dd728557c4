/*
 * Runs `requestPayment` against fake payment services on `window` and checks the outcome. The
 * table covers WeChat's answers in the web edition, the last test the phone's `pay`. The fakes are
 * removed after each test, so none reaches the next.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { openPage, type PageOptions } from '../../tests/openPage'
import { requestPayment } from './payment'
import type { WechatSdk } from './wechat'

const blank = '/pages/webview/index'
const order = {
  appId: 'wx1',
  timeStamp: 1798600000,
  nonceStr: 'n',
  package: 'prepay_id=7',
  signType: 'RSA',
  paySign: 's',
}

afterEach(() => {
  delete window.wx
  delete window.phoneHost
})

test.each<[string, string, PageOptions?]>([
  ['chooseWXPay:ok', 'paid'],
  ['chooseWXPay: ok', 'paid'],
  ['chooseWXPay:cancel', 'cancelled'],
  ['chooseWXPay:fail', 'failed'],
  ['chooseWXPay:ok', 'failed', { insideApp: true }],
])('WeChat says "%s": payment %s; in the app, WeChat isn’t asked', async (errMsg, outcome, options) => {
  const chooseWXPay = vi.fn<WechatSdk['chooseWXPay']>(({ complete }) => complete({ errMsg }))
  await openPage(blank, { edition: 'web', ...options })
  window.wx = { chooseWXPay } as Partial<WechatSdk> as WechatSdk
  expect(await requestPayment('wxpay', order)).toBe(outcome)
  // Only the last row has options. There `canPay` refuses first, so the outcome is "failed"
  // although the fake would answer "ok".
  if (options) return expect(chooseWXPay).not.toHaveBeenCalled()
  const time = '1798600000'
  // The number 1798600000 must reach WeChat as text, under both spellings. `toMatchObject`
  // tolerates the additional `complete`.
  expect(chooseWXPay.mock.lastCall![0]).toMatchObject({ ...order, timeStamp: time, timestamp: time })
})

test('a payment that breaks off isn’t reported as failed, since the money may have been taken', async () => {
  await openPage(blank)
  window.phoneHost = {}
  // Without `pay`, `canPay` refuses before any payment starts, so "failed" is certain here.
  expect(await requestPayment('alipay', 'order'), 'none is possible').toBe('failed')
  window.phoneHost = { pay: () => Promise.reject(new Error('closed')) }
  expect(await requestPayment('alipay', 'order')).toBeUndefined()
})
