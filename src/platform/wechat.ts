import type { PaymentOutcome } from './host'
import { insideApp } from './webView'

/** What a page opened in the WeChat browser can ask of it. */
export interface PageShare {
  title: string
  desc: string
  link: string
  imgUrl: string
}

type Shared = PageShare & { success(): void; cancel(): void }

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
  updateAppMessageShareData(share: Shared): void
  updateTimelineShareData(share: Shared): void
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

const calls = ['updateAppMessageShareData', 'updateTimelineShareData', 'chooseWXPay'] as const

let answered: Promise<void> = Promise.resolve()

/** Kept once WeChat has accepted or refused the page; at once in other browsers. */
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
  const { default: script } = await import('weixin-js-sdk')
  const sdk = script as unknown as WechatSdk & {
    config(settings: SignPackage & { jsApiList: string[] }): void
    error(fn: () => void): void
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
  })
  const { appId, timestamp, nonceStr, signature } = signed
  sdk.config({ appId, timestamp, nonceStr, signature, jsApiList: [...calls] })
}

let pageShare: Shared | undefined

function offer() {
  const sdk = window.wx
  const shared = pageShare
  if (!sdk || !shared) return
  sdk.ready(() => {
    sdk.updateAppMessageShareData(shared)
    sdk.updateTimelineShareData(shared)
  })
}

/** Says what the page menu's share sends; `onResult` hears 1 when the user shared and 2 when not. */
export function setPageShare(share: PageShare, onResult?: (result: 1 | 2) => void) {
  pageShare = {
    ...share,
    imgUrl: share.imgUrl && new URL(share.imgUrl, location.href).href,
    success: () => onResult?.(1),
    cancel: () => onResult?.(2),
  }
  offer()
}

export const openPageMenu = () => window.wx?.openPageMenu?.()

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
