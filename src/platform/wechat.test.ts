import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setEdition } from '@/config/edition'
import { createBridge, runScript } from '../../tests/wechat'

const signed = { appId: 'wx1', timestamp: 1, nonceStr: 'n', signature: 's' }
const share = { title: '岚川', desc: '', link: 'https://a.cn/', imgUrl: '' }
const other = { ...share, link: 'https://a.cn/other' }

/** The WeChat browser. */
function openWechat(options?: Parameters<typeof createBridge>[0]) {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('iPhone MicroMessenger/8.0.50')
  const bridge = createBridge(options)
  Object.assign(window, { WeixinJSBridge: bridge })
  return bridge
}

beforeEach(() => {
  setEdition('web')
  vi.resetModules()
  vi.doMock('weixin-js-sdk', runScript)
})
afterEach(() => {
  for (const name of ['wx', 'jWeixin', 'WeixinJSBridge']) Reflect.deleteProperty(window, name)
})

test('a share set before WeChat has accepted the page still counts', async () => {
  const bridge = openWechat()
  const wechat = await import('./wechat')
  wechat.setPageShare(share)
  const sign = vi.fn(async () => signed)
  await wechat.joinWechat(sign)
  expect(sign).toHaveBeenCalledWith(location.href.split('#')[0])
  expect(bridge.tapMenu().link).toBe(share.link)
  expect(wechat.canPayInWechat()).toBe(true)
})

test.each([
  ['another browser', false, signed, 0],
  ['no signature', true, undefined, 1],
  ['a signature that WeChat refuses', true, signed, 1],
])('%s: the page works on, without payments', async (_, isWechat, answer, asks) => {
  if (isWechat) openWechat({ accepts: false })
  const wechat = await import('./wechat')
  const sign = vi.fn(async () => answer)
  await wechat.joinWechat(sign)
  wechat.setPageShare(share)
  expect(sign).toHaveBeenCalledTimes(asks)
  expect(wechat.canPayInWechat()).toBe(false)
})

test.each(['friend', 'moments'] as const)('a share with %s is heard of once it is made', async entry => {
  const bridge = openWechat()
  const wechat = await import('./wechat')
  await wechat.joinWechat(async () => signed)
  wechat.setPageShare(other)
  const heard = vi.fn()
  wechat.setPageShare(share, heard)
  const sent = bridge.tapMenu(entry)
  wechat.menuHintClosed()
  expect(heard, 'set, and the menu opened').not.toHaveBeenCalled()
  sent.cancel()
  sent.success()
  expect([sent.link, ...heard.mock.calls.flat()]).toEqual([share.link, 'cancelled', 'shared'])

  wechat.setPageShare(other)
  const later = bridge.tapMenu(entry)
  later.success()
  expect(later.link).toBe(other.link)
  expect(heard, 'its page was left').toHaveBeenCalledTimes(2)
})

test('a later WeChat, which tells of no share, believes whoever closes the words about its menu', async () => {
  const bridge = openWechat({ tellsShares: false })
  const wechat = await import('./wechat')
  const heard = vi.fn()
  wechat.setPageShare(share, heard)
  await wechat.joinWechat(async () => signed)
  const sent = bridge.tapMenu()
  sent.success()
  expect(sent.link).toBe(share.link)
  wechat.openPageMenu()
  wechat.menuHintClosed()
  expect(heard, 'nobody shares that fast').not.toHaveBeenCalled()
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 1500)
  wechat.menuHintClosed()
  expect(heard.mock.calls).toEqual([['shared']])
})
