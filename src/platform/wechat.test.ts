/*
 * Imitates WeChat's browser and checks when the page may use WeChat's services and what the menu
 * then shares. A test sets up the phone and its bridge with `openWechat`, imports a fresh copy of
 * the module, and passes `joinWechat` a signing function whose results it controls. The outcome is
 * read from two places: the calls of that function, and what `tapMenu` on the bridge would send.
 * The module reads the page's address when it is imported, so a test that needs a certain address
 * sets it before the import.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setEdition } from '@/config/edition'
import { createBridge, runScript, signAddress } from '../../tests/wechat'

const share = { title: '岚川', desc: '', link: 'https://a.cn/', imgUrl: '' }
const other = { ...share, link: 'https://a.cn/other' }

/** Makes the test's browser act as WeChat's browser on the given phone. */
function openWechat(phone = 'iPhone', options?: Parameters<typeof createBridge>[0]) {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(`${phone} MicroMessenger/8.0.50`)
  const bridge = createBridge(options)
  Object.assign(window, { WeixinJSBridge: bridge })
  return bridge
}

beforeEach(() => {
  setEdition('web')
  // The module keeps the accepted address, the running request and the shared page in variables.
  // Without this reset, a signature accepted in one test would still count in the next.
  vi.resetModules()
  // Unlike `vi.mock`, `doMock` isn't hoisted and affects only later imports. That is why the tests
  // import the module dynamically.
  vi.doMock('weixin-js-sdk', runScript)
})
afterEach(() => {
  history.replaceState(null, '', '/')
  // A fresh module takes a `window.wx` without an accepted address for the simulator, whose
  // services are open. A leftover one would therefore make the next test succeed without a
  // signature.
  for (const name of ['wx', 'jWeixin', 'WeixinJSBridge']) Reflect.deleteProperty(window, name)
})

const refused = async (url: string) => ({ ...(await signAddress(url)), signature: 'of another page' })
const lost = async () => undefined

test('outside WeChat’s browser, the server isn’t asked for a signature', async () => {
  const wechat = await import('./wechat')
  const sign = vi.fn(signAddress)
  expect([await wechat.joinWechat(sign), sign.mock.calls]).toEqual([false, []])
})

test.each([
  ['lost', lost],
  ['refused', refused],
])(
  'after a %s signature the next one opens payments and shares, and no further one is asked for',
  async (_, first) => {
    const bridge = openWechat()
    const wechat = await import('./wechat')
    // No services are open yet, so this only stores the page. It is offered to WeChat once a
    // signature is accepted.
    wechat.setPageShare(share)
    const sign = vi.fn(signAddress).mockImplementationOnce(first as typeof signAddress)
    expect(await wechat.joinWechat(sign)).toBe(false)
    expect(bridge.tapMenu().link).not.toBe(share.link)
    expect(await wechat.acceptedByWechat()).toBe(true)
    expect(bridge.tapMenu().link).toBe(share.link)
    expect(await wechat.acceptedByWechat()).toBe(true)
    expect(sign).toHaveBeenCalledTimes(2)
  },
)

test('when the user is asked to share, WeChat’s menu sends the right page, even if the first signature was lost', async () => {
  const bridge = openWechat()
  const wechat = await import('./wechat')
  await wechat.joinWechat(vi.fn(signAddress).mockImplementationOnce(lost as unknown as typeof signAddress))
  wechat.setPageShare(share)
  wechat.openPageMenu()
  await vi.waitFor(() => expect(bridge.tapMenu().link).toBe(share.link))
})

test('if WeChat refuses the second signature, too, its services count as unavailable', async () => {
  openWechat()
  const wechat = await import('./wechat')
  expect([await wechat.joinWechat(refused), await wechat.acceptedByWechat()]).toEqual([false, false])
})

test('before a payment, the app waits 5 seconds for the signature for WeChat, then requests another one', async () => {
  vi.useFakeTimers()
  openWechat()
  const wechat = await import('./wechat')
  const sign = vi.fn(signAddress).mockReturnValueOnce(new Promise(() => {}))
  wechat.joinWechat(sign)
  // Lets the first call get as far as starting its request. Otherwise the second call would find
  // nothing to wait for, share that same request and give up along with it, instead of asking for
  // another signature.
  await vi.advanceTimersByTimeAsync(0)
  const accepted = wechat.acceptedByWechat()
  await vi.advanceTimersByTimeAsync(4000)
  expect(sign).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1000)
  expect(await accepted).toBe(true)
})

test.each([
  ['Android', ['/?a=1', '/?a=2']],
  ['iPhone', ['/?a=1']],
])('when the address changes, WeChat on %s gets the signatures for %j', async (phone, signed) => {
  history.replaceState(null, '', '/?a=1#/x')
  openWechat(phone)
  const wechat = await import('./wechat')
  const sign = vi.fn(signAddress)
  await wechat.joinWechat(sign)
  // On an iPhone the address from loading still counts, so the accepted `/?a=1` stays valid. On
  // Android the accepted address no longer matches, and `/?a=2` has to be signed.
  history.replaceState(null, '', '/?a=2#/y')
  expect(await wechat.acceptedByWechat()).toBe(true)
  expect(sign.mock.calls.flat()).toEqual(signed.map(path => location.origin + path))
})

test.each(['friend', 'moments'] as const)('a share with %s is reported once it is made', async entry => {
  const bridge = openWechat()
  const wechat = await import('./wechat')
  await wechat.joinWechat(signAddress)
  wechat.setPageShare(other)
  const heard = vi.fn()
  wechat.setPageShare({ ...share, imgUrl: '/static/share.png' }, heard)
  const sent = bridge.tapMenu(entry)
  expect(sent).toMatchObject({ img_url: `${location.origin}/static/share.png` })
  wechat.menuHintClosed()
  expect(heard, 'set, and the menu opened').not.toHaveBeenCalled()
  sent.cancel()
  sent.success()
  expect([sent.link, ...heard.mock.calls.flat()]).toEqual([share.link, 'cancelled', 'shared'])

  // This page has no listener, yet the reporting functions must be called again, since they still
  // hold the previous page.
  wechat.setPageShare(other)
  const later = bridge.tapMenu(entry)
  later.success()
  expect(later.link).toBe(other.link)
  expect(heard, 'its page was left').toHaveBeenCalledTimes(2)
})

test('in a newer WeChat, which doesn’t report shares, closing the hint about the menu counts as a share', async () => {
  const bridge = openWechat('iPhone', { tellsShares: false })
  const wechat = await import('./wechat')
  const heard = vi.fn()
  wechat.setPageShare(share, heard)
  await wechat.joinWechat(signAddress)
  const sent = bridge.tapMenu()
  sent.success()
  expect([sent.link, bridge.tapMenu('moments').link]).toEqual([share.link, share.link])
  wechat.openPageMenu()
  wechat.menuHintClosed()
  expect(heard, 'nobody shares that fast').not.toHaveBeenCalled()
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 1500)
  wechat.menuHintClosed()
  expect(heard.mock.calls).toEqual([['shared']])
})
