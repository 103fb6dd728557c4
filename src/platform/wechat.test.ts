import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setEdition } from '@/config/edition'

const signed = { appId: 'wx1', timestamp: 1, nonceStr: 'n', signature: 's' }
const share = { title: '岚川', desc: '', link: 'https://a.cn/', imgUrl: '' }

const script = readFileSync(createRequire(import.meta.url).resolve('weixin-js-sdk'), 'utf8')

/** WeChat's script as a page that has just opened runs it. */
function runScript() {
  const module = { exports: {} }
  new Function('module', script)(module)
  return { default: module.exports }
}

/** What WeChat was asked for. */
let asked: string[]

/** The WeChat browser, which accepts a page's signature or doesn't. */
function openWechat(accepts: boolean) {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('iPhone MicroMessenger/8.0.50')
  Object.assign(window, {
    WeixinJSBridge: {
      invoke(name: string, _: unknown, done: (result: object) => void) {
        asked.push(name)
        const failed = name === 'preVerifyJSAPI' && !accepts
        done({ err_msg: `${name}:${failed ? 'fail' : 'ok'}` })
      },
    },
  })
}

beforeEach(() => {
  asked = []
  setEdition('web')
  vi.resetModules()
  vi.doMock('weixin-js-sdk', runScript)
})
afterEach(() => {
  for (const name of ['wx', 'jWeixin', 'WeixinJSBridge']) Reflect.deleteProperty(window, name)
})

test('a share set before WeChat has accepted the page still counts', async () => {
  openWechat(true)
  const wechat = await import('./wechat')
  wechat.setPageShare(share)
  const sign = vi.fn(async () => signed)
  await wechat.joinWechat(sign)
  expect(sign).toHaveBeenCalledWith(location.href.split('#')[0])
  expect(asked).toContain('updateAppMessageShareData')
  expect(wechat.canPayInWechat()).toBe(true)
})

test.each([
  ['another browser', false, signed, 0],
  ['no signature', true, undefined, 1],
  ['a signature that WeChat refuses', true, signed, 1],
])('%s: the page works on, without payments', async (_, isWechat, answer, asks) => {
  if (isWechat) openWechat(false)
  const wechat = await import('./wechat')
  const sign = vi.fn(async () => answer)
  await wechat.joinWechat(sign)
  wechat.setPageShare(share)
  expect(sign).toHaveBeenCalledTimes(asks)
  expect(wechat.canPayInWechat()).toBe(false)
})
