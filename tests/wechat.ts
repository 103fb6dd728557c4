import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { afterEach, beforeEach, vi } from 'vitest'
import type { SignPackage, WechatSdk } from '@/platform/wechat'

const script = readFileSync(createRequire(import.meta.url).resolve('weixin-js-sdk'), 'utf8')

/** Runs WeChat's own script anew, as a page does when it opens. */
export function runScript() {
  const module = { exports: {} }
  new Function('module', script)(module)
  return { default: module.exports }
}

/** What the user shares by WeChat's menu, with the functions that end the share as sent or as cancelled. */
interface Sent {
  title: string
  desc?: string
  link: string
  success(): void
  cancel(): void
}

type Fields = Record<string, any>

/**
 * Stands in for the server's signature of a page's address: `createBridge` accepts the address itself as its signature.
 */
export const signAddress = async (url: string): Promise<SignPackage> => ({
  appId: 'wx1',
  timestamp: 1,
  nonceStr: 'n',
  signature: url,
})

/**
 * Stands in for the WeChat app, to which WeChat's script talks. It serves a page only if the server has signed the
 * right address: on Android the current one, on iPhones the one with which the page was loaded. When a page sets what
 * WeChat's menu shares, WeChat only confirms the setting. Whether the user really shares, WeChat tells only pages that
 * listen for the menu's events, and newer versions don't tell even these (`tellsShares: false`). Browser tests pass
 * this function to the page as text, so it can use nothing from outside.
 */
export function createBridge({ tellsShares = true } = {}) {
  const addressNow = () => location.href.split('#')[0]
  const loaded = addressNow()
  const isAndroid = /Android/.test(navigator.userAgent)
  const judged = () => (isAndroid ? addressNow() : loaded)
  let accepted: string | undefined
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
      else if (name === 'checkJsApi') {
        const told = Object.fromEntries(fields.jsApiList.map((api: string) => [api, tellsShares]))
        done({ err_msg: 'checkJsApi:ok', checkResult: isAndroid ? JSON.stringify(told) : told })
      } else if (name === 'preVerifyJSAPI') {
        const isRight = fields.verifySignature === judged()
        if (isRight) accepted = judged()
        end(isRight ? 'ok' : 'fail_invalid signature')
      } else if (accepted !== judged()) end('permission denied')
      else if (name === 'getBrandWCPayRequest') end(bridge.payments.shift())
      else {
        set[name] = fields
        end()
      }
    },

    on(event: string, fn: (event: Fields) => void) {
      if (tellsShares) listeners[event] = fn
    },

    /** Taps an entry of WeChat's menu, as a user does, and returns what it shares. */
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

/**
 * Gives each test of a file the services of WeChat's browser. `inWechat()` stays false, as the browser keeps its name.
 */
export function insideWechat() {
  const outside = window.wx
  let bridge = createBridge()
  beforeEach(() => {
    bridge = createBridge()
    Object.assign(window, { WeixinJSBridge: bridge })
    const agent = vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('MicroMessenger/8.0.50')
    const sdk = runScript().default as WechatSdk & { config(settings: object): void }
    sdk.config({ signature: location.href.split('#')[0], jsApiList: [] })
    agent.mockRestore()
    window.wx = sdk
  })
  afterEach(() => {
    window.wx = outside
    Reflect.deleteProperty(window, 'WeixinJSBridge')
  })
  return {
    /** What WeChat's menu would share now. */
    get offered() {
      return bridge.tapMenu()
    },
    set payments(outcomes: string[]) {
      bridge.payments = outcomes
    },
  }
}
