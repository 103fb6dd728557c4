import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { afterEach, beforeEach, vi } from 'vitest'
import type { WechatSdk } from '@/platform/wechat'

const script = readFileSync(createRequire(import.meta.url).resolve('weixin-js-sdk'), 'utf8')

/** WeChat's own script, as a page that has just opened runs it. */
export function runScript() {
  const module = { exports: {} }
  new Function('module', script)(module)
  return { default: module.exports }
}

/** What the browser's menu sends, and how the user ends that. */
interface Sent {
  title: string
  desc?: string
  link: string
  success(): void
  cancel(): void
}

type Fields = Record<string, any>

/**
 * WeChat's side of its script. It answers each setting at once; of a share it tells only when the user has tapped the
 * menu, and only a listener. `tellsShares: false`: a later WeChat that has no listeners any more.
 */
export function createBridge({ accepts = true, tellsShares = true } = {}) {
  const listeners: Record<string, (event: Fields) => void> = {}
  const set: Record<string, Fields> = {}
  let sent: Sent | undefined

  const bridge = {
    asked: [] as string[],
    /** How the next payments end: "ok", "cancel", "fail". */
    payments: [] as string[],

    invoke(name: string, fields: Fields, done: (result: Fields) => void) {
      bridge.asked.push(name)
      const end = (outcome = 'ok') => done({ err_msg: `${name}:${outcome}` })
      if (name === 'sendAppMessage' || name === 'shareTimeline')
        sent = { ...(fields as Sent), success: () => end(), cancel: () => end('cancel') }
      else if (name === 'checkJsApi')
        done({
          err_msg: 'checkJsApi:ok',
          checkResult: Object.fromEntries(fields.jsApiList.map((api: string) => [api, tellsShares])),
        })
      else if (name === 'getBrandWCPayRequest') end(bridge.payments.shift())
      else {
        set[name] = fields
        end(name === 'preVerifyJSAPI' && !accepts ? 'fail' : 'ok')
      }
    },

    on(event: string, fn: (event: Fields) => void) {
      if (tellsShares) listeners[event] = fn
    },

    /** The user taps an entry of the menu. */
    tapMenu(entry: 'friend' | 'moments' = 'friend'): Sent {
      const [event, call] =
        entry === 'friend'
          ? ['menu:share:appmessage', 'updateAppMessageShareData']
          : ['menu:share:timeline', 'updateTimelineShareData']
      sent = undefined
      listeners[event!]?.({ scene: entry })
      const plain = { title: document.title, link: location.href, ...set[call!] }
      return sent ?? { ...plain, success() {}, cancel() {} }
    },
  }
  return bridge
}

/** Puts each test of a file into WeChat's browser, which has accepted the page. */
export function insideWechat() {
  const outside = window.wx
  let bridge = createBridge()
  beforeEach(() => {
    bridge = createBridge()
    Object.assign(window, { WeixinJSBridge: bridge })
    const agent = vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('MicroMessenger/8.0.50')
    const sdk = runScript().default as WechatSdk & { config(settings: object): void }
    sdk.config({ jsApiList: [] })
    agent.mockRestore()
    window.wx = sdk
  })
  afterEach(() => {
    window.wx = outside
    Reflect.deleteProperty(window, 'WeixinJSBridge')
  })
  return {
    /** What the browser's menu sends now. */
    get offered() {
      return bridge.tapMenu()
    },
    set payments(outcomes: string[]) {
      bridge.payments = outcomes
    },
  }
}
