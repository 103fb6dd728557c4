import { loadCode } from '@/runtime/code'
import { now } from '@/utils/clock'
import type { PaymentOutcome, ShareResult } from './host'
import { insideApp } from './webView'

/** What a page opened in the WeChat browser can ask of it. */
export interface PageShare {
  title: string
  desc: string
  link: string
  imgUrl: string
}

type OnResult = (result: ShareResult) => void

type HeardShare = PageShare & { success(): void; cancel(): void }

/** An order as the server prepared it for WeChat's browser. */
export interface JsapiPayParams {
  timeStamp: string
  nonceStr: string
  package: string
  signType: string
  paySign: string
  appId: string
}

export interface WechatSdk {
  ready(fn: () => void): void
  /** What the page menu sends. `success` would say that it was set, not that anything was shared. */
  updateAppMessageShareData(share: PageShare & { success?(): void }): void
  updateTimelineShareData(share: PageShare & { success?(): void }): void
  /** The same, and each share is told. */
  onMenuShareAppMessage(share: HeardShare): void
  onMenuShareTimeline(share: HeardShare): void
  /** `timestamp` repeats `timeStamp`: WeChat's script spells it that way. */
  chooseWXPay(
    params: JsapiPayParams & { timestamp: string; complete(result: { errMsg: string }): void },
  ): void
  /** The stand-in alone opens its menu; in WeChat the user does. */
  openPageMenu?(): void
}

/** The server's word to WeChat for a page at an address. */
export interface SignPackage {
  appId: string
  timestamp: number | string
  nonceStr: string
  signature: string
}

declare global {
  interface Window {
    wx?: WechatSdk
  }
}

const tellingCalls = ['onMenuShareAppMessage', 'onMenuShareTimeline']
const calls = [
  'updateAppMessageShareData',
  'updateTimelineShareData',
  ...tellingCalls,
  'checkJsApi',
  'chooseWXPay',
]

let answered: Promise<void> = Promise.resolve()

/** Resolves once WeChat has accepted or refused the page; at once in other browsers. */
export const wechatAnswered = () => answered

export const inWechat = () => /MicroMessenger/i.test(navigator.userAgent)

/** In the WeChat browser, makes its services available as `window.wx` once WeChat has accepted what `sign` gives. */
export async function joinWechat(sign: (url: string) => Promise<SignPackage | undefined>) {
  if (window.wx || insideApp() || !inWechat()) return
  let tell = () => {}
  answered = new Promise(resolve => {
    tell = resolve
  })
  const signed = await sign(location.href.split('#')[0]!)
  if (!signed) return tell()
  const script = await loadCode(() => import('weixin-js-sdk')).catch(() => undefined)
  if (!script) return tell()
  const sdk = script.default as unknown as WechatSdk & {
    config(settings: SignPackage & { jsApiList: string[] }): void
    error(fn: () => void): void
    checkJsApi(question: {
      jsApiList: string[]
      success(answer: { checkResult?: Record<string, boolean> }): void
    }): void
  }
  let isRefused = false
  sdk.error(() => {
    isRefused = true
  })
  sdk.ready(() => {
    tell()
    if (isRefused) return
    window.wx = sdk
    offer()
    sdk.checkJsApi({
      jsApiList: [...tellingCalls],
      success({ checkResult }) {
        tellsShares = tellingCalls.every(name => checkResult?.[name] !== false)
        if (!tellsShares) offer()
      },
    })
  })
  const { appId, timestamp, nonceStr, signature } = signed
  sdk.config({ appId, timestamp, nonceStr, signature, jsApiList: [...calls] })
}

let pageShare: PageShare | undefined
let onShared: OnResult | undefined

/** false: a later WeChat, without the calls that tell of shares. */
let tellsShares = true

/** Which kinds of calls have given WeChat a share. It keeps both, so each kind has to follow the page on screen. */
const used = { plain: false, telling: false }

function offer() {
  const sdk = window.wx
  if (!sdk || !pageShare) return
  const share = pageShare
  const onResult = onShared
  if (onResult && tellsShares) used.telling = true
  else used.plain = true
  sdk.ready(() => {
    if (used.plain) {
      sdk.updateAppMessageShareData(share)
      sdk.updateTimelineShareData(share)
    }
    if (used.telling) {
      const heard = { ...share, success: () => onResult?.('shared'), cancel: () => onResult?.('cancelled') }
      sdk.onMenuShareAppMessage(heard)
      sdk.onMenuShareTimeline(heard)
    }
  })
}

/** Says what the page menu's share sends, and who hears of it. */
export function setPageShare(share: PageShare, onResult?: OnResult) {
  pageShare = { ...share, imgUrl: share.imgUrl && new URL(share.imgUrl, location.href).href }
  onShared = onResult
  offer()
}

let askedAt = 0

/** The user is asked to share by the menu. */
export function openPageMenu() {
  askedAt = now()
  window.wx?.openPageMenu?.()
}

/**
 * The user has closed the words that point to the menu. Where WeChat doesn't tell, that counts as the share, unless it
 * comes sooner than anybody shares.
 */
export function menuHintClosed() {
  if (!tellsShares && now() - askedAt > 1000) onShared?.('shared')
}

export const canPayInWechat = () => !!window.wx?.chooseWXPay

/** With or without a blank after the colon, as WeChat's versions have it. */
const outcomes: Record<string, PaymentOutcome> = {
  'chooseWXPay:ok': 'paid',
  'chooseWXPay:cancel': 'cancelled',
}

/** Pays an order in the WeChat browser. */
export function payInWechat(prepay: unknown): Promise<PaymentOutcome> {
  const { timeStamp, nonceStr, package: order, signType, paySign, appId } = prepay as JsapiPayParams
  const time = String(timeStamp)
  return new Promise(resolve => {
    window.wx!.chooseWXPay({
      timeStamp: time,
      nonceStr,
      package: order,
      signType,
      paySign,
      appId,
      timestamp: time,
      complete: ({ errMsg }) => resolve(outcomes[errMsg.replace(': ', ':')] ?? 'failed'),
    })
  })
}
