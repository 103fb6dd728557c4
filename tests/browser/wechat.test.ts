/*
 * Builds the web edition, serves it locally and takes it through sign-in, payment and an encrypted
 * lesson as WeChat would show it. The build and its server are shared by all tests here, while the
 * routes for signatures and sign-in are set before each one. `enterWechat` has to be called before
 * a page is opened, because it adds a script that runs ahead of the page's own. A test can fill
 * `nextSignatures` to spoil the first signatures that a page receives.
 */
import { setTimeout as wait } from 'node:timers/promises'
import type { Route } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { buildBy } from '../../scripts/buildBy'
import { openSample } from '../../server/serve'
import { createBridge, signAddress } from '../wechat'
import { context, onTop, page, signIn, tap } from './phone'

// These tests open the web edition as users get it, without simulated services. It runs in a stand-in for WeChat that
// checks a page's signature as strictly as the real one.

let app: Awaited<ReturnType<typeof buildBy>>
let server: Awaited<ReturnType<typeof openSample>>

beforeAll(async () => {
  app = await buildBy({
    VITE_SIMULATOR: 'false',
    VITE_WECHAT_ACCOUNT: 'wx1',
    VITE_VIDEO_LICENSE_DOMAIN: 'web.example',
    VITE_VIDEO_LICENSE_KEY: 'made-up key',
  })
  server = await openSample({ root: app.root })
})
// Runs even if the build or the start of the server failed, hence the `?.`. The server closes
// before the files it serves are removed.
afterAll(async () => {
  await server?.close()
  await app?.remove()
})

type Answer = (route: Route, signature: object) => Promise<unknown>

/**
 * Takes the same arguments as the other answers, so it serves both as the default and as the last
 * step of an answer that delays or alters the signature.
 */
const sign: Answer = (route, data) => route.fulfill({ json: { code: 1, msg: '', data } })

/** How the server answers the next requests to sign a page for WeChat. Requests after these get a good signature. */
let nextSignatures: Answer[] = []

beforeEach(async () => {
  await context.route('**/base/wx_share?*', async route => {
    const address = new URL(route.request().url()).searchParams.get('url')!
    // `shift()` gives `undefined` once the list is empty. With one answer in the list, the first
    // request gets that one and the second gets `sign`.
    await (nextSignatures.shift() ?? sign)(route, await signAddress(address))
  })
  await context.route('https://open.weixin.qq.com/**', route => {
    const asked = new URL(route.request().url()).searchParams
    const [address, place] = (asked.get('redirect_uri') ?? '').split('#')
    const back = `${address}?code=sample-user&state=${asked.get('state')}#${place}`
    return route.fulfill({ contentType: 'text/html', body: `<a href="${back}">OK</a>` })
  })
})

/**
 * Lets pages run as in WeChat. They call WeChat through its "bridge", an object that appears a moment after the page
 * has begun to load and answers slowly.
 */
const enterWechat = (phone: string) =>
  context.addInitScript(`{
    Object.defineProperty(navigator, 'userAgent', { value: '${phone} MicroMessenger/8.0.50' })
    const bridge = (${createBridge})()
    const { invoke } = bridge
    bridge.invoke = (name, fields, done) => invoke(name, fields, answer => setTimeout(done, 50, answer))
    setTimeout(() => {
      window.WeixinJSBridge = bridge
      document.dispatchEvent(new Event('WeixinJSBridgeReady'))
    }, 100)
  }`)

test.each(['Android', 'iPhone'])(
  'on %s, a visitor comes by a shared link, signs in and pays',
  async phone => {
    await enterWechat(phone)
    await page.goto(`${server.origin}/?from=singlemessage#/pages/course_purchase/course?id=104`)
    await tap('立即抢')
    await page.getByRole('checkbox').tap()
    await tap('微信登录')
    await page.getByText('OK').tap()
    await onTop('立即付款').waitFor()
    // Looks at the whole query, so `state` and `from=singlemessage` have to be gone along with the
    // code.
    expect(new URL(page.url()).search, 'a code works once').toBe('')
    await tap('立即付款')
    await onTop('支付成功！感谢你的购买').waitFor()
  },
)

test.each<[string, string, Answer]>([
  ['slow', 'Android', (...answer) => wait(1500).then(() => sign(...answer))],
  ['lost', 'iPhone', route => route.abort()],
  ['refused', 'Android', (route, data) => sign(route, { ...data, signature: 'of another page' })],
])('one tap pays in WeChat, even if the page’s first signature is %s', async (_, phone, first) => {
  nextSignatures = [first]
  await enterWechat(phone)
  await signIn('web')
  await page.goto(`${server.origin}/#/pages/course_purchase/purchase?id=104`)
  await tap('立即付款')
  await onTop('支付成功！感谢你的购买').waitFor()
  // An empty list proves that the page did receive the spoiled signature. Otherwise the payment
  // could succeed without having met the problem.
  expect(nextSignatures).toEqual([])
})

test('an encrypted lesson is requested from the cloud video service, with a new authorization if the first has expired', async () => {
  // Each request for the lesson takes the next entry, so the name in `AuthInfo` tells later which
  // answer the page has used.
  const authorizations = ['first', 'second']
  await context.route('**/course/video_url?*', route => {
    const authorization = {
      AuthInfo: authorizations.shift(),
      AccessKeyId: 'id',
      AccessKeySecret: 'secret',
      SecurityToken: 'token',
      Region: 'cn-shanghai',
    }
    return route.fulfill({ json: { code: 1, msg: '', data: { auth: btoa(JSON.stringify(authorization)) } } })
  })
  const hosts = new Set<string>()
  const films: (string | null)[][] = []
  const reports: string[] = []
  // Catches all requests to other hosts. Of several matching routes the one added last comes
  // first, so this one also goes before the sign-in route above.
  await context.route(
    ({ origin }) => origin !== server.origin,
    route => {
      const { host, searchParams } = new URL(route.request().url())
      // Keeps the last two parts of a host, so `vod.cn-shanghai.aliyuncs.com` counts as
      // `aliyuncs.com`.
      hosts.add(host.split('.').slice(-2).join('.'))
      reports.push(route.request().postData() ?? '')
      if (searchParams.get('Action') !== 'GetPlayInfo') return route.abort()
      films.push([searchParams.get('VideoId'), searchParams.get('AuthInfo')])
      // Every request for a film is refused as expired, so the test follows the authorizations and
      // not the playback. Without the header, the page's script couldn't read the answer of
      // another origin.
      return route.fulfill({
        status: 403,
        headers: { 'Access-Control-Allow-Origin': '*' },
        json: { RequestId: '1', Code: 'InvalidAuthInfo.ExpireTime', Message: 'Expired' },
      })
    },
  )
  await enterWechat('Android')
  await signIn('web')
  await page.goto(`${server.origin}/#/pages/video_class/detail?course_id=201&chapter_id=20111`)
  await page.getByText('点击重试').tap()
  await expect
    .poll(() => films)
    .toEqual([
      ['vod-20111', 'first'],
      ['vod-20111', 'second'],
    ])
  expect([...hosts], 'its parts come from our own host').toEqual(['aliyuncs.com'])
  expect(reports.join(), 'the licence').toContain('made-up key')
})
