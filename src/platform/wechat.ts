import { insideApp } from '@/config/edition'
import { loadCode } from '@/runtime/code'
import { briefly, now } from '@/utils/clock'
import { platform } from './device'
import type { PaymentOutcome, ShareResult } from './host'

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
interface JsapiPayParams {
  timeStamp: string
  nonceStr: string
  package: string
  signType: string
  paySign: string
  appId: string
}

export interface WechatSdk {
  ready(fn: () => void): void
  /** What the page menu sends. */
  updateAppMessageShareData(share: PageShare): void
  updateTimelineShareData(share: PageShare): void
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

/** The calls above, by the names that WeChat itself has for them. */
const verifyJsApiList = [
  'updateAppMessageShareData',
  'updateTimelineShareData',
  'menu:share:appmessage',
  'menu:share:timeline',
  'checkJsApi',
  'getBrandWCPayRequest',
]

export const inWechat = () => /MicroMessenger/i.test(navigator.userAgent)

const addressNow = () => location.href.split('#')[0]!

/** WeChat judges a page by its address; on iPhones by the one with which it was loaded, whatever it is by now. */
const loadedAddress = addressNow()
const judgedAddress = () => (platform() === 'ios' ? loadedAddress : addressNow())

/** The address for which WeChat has accepted the page. Its stand-ins ask for none. */
let acceptedAddress: string | undefined

/** WeChat's services, once they are open to the page as it is now. */
const services = () => (!acceptedAddress || acceptedAddress === judgedAddress() ? window.wx : undefined)

type Sign = (url: string) => Promise<SignPackage | undefined>

let sign: Sign = async () => undefined
let underWay: Promise<void> | undefined

/** One try at a time, which is given up after a while. If it succeeds later, that counts all the same. */
function tryToJoin() {
  underWay ??= briefly(askWechat()).finally(() => {
    underWay = undefined
  })
  return underWay
}

/** In the WeChat browser, opens its services to the page, which `signPage` signs for an address. */
export function joinWechat(signPage: Sign) {
  sign = signPage
  return acceptedByWechat()
}

/** Whether WeChat's services are open to the page. Where a signature was lost or refused, it asks for a new one. */
export async function acceptedByWechat(): Promise<boolean> {
  if (!inWechat() || insideApp()) return !!window.wx
  if (!services()) await underWay
  if (!services()) await tryToJoin()
  return !!services()
}

type Script = WechatSdk & {
  config(settings: SignPackage & { check: false }): void
  invoke(name: string, fields: object, done: (answer: { errMsg?: string; err_msg?: string }) => void): void
  checkJsApi(question: {
    jsApiList: string[]
    success(answer: { checkResult?: Record<string, boolean> }): void
  }): void
}

async function askWechat() {
  const address = judgedAddress()
  const signed = await sign(address)
  const script = signed && (await loadCode(() => import('weixin-js-sdk')).catch(() => undefined))
  // A later signature may have been faster.
  if (!script || services()) return
  const sdk = script.default as unknown as Script
  if (!(await accepts(sdk, signed))) return
  acceptedAddress = address
  window.wx = sdk
  offer()
  sdk.checkJsApi({
    jsApiList: [...tellingCalls],
    success({ checkResult }) {
      tellsShares = tellingCalls.every(name => checkResult?.[name] !== false)
      if (!tellsShares) offer()
    },
  })
}

/** Left to itself, WeChat's script tells how the first signature was judged, and of any later one "ready" at once. */
const accepts = (sdk: Script, { appId, timestamp, nonceStr, signature }: SignPackage) =>
  new Promise<boolean>(resolve => {
    sdk.config({ appId, timestamp, nonceStr, signature, check: false })
    sdk.ready(() =>
      sdk.invoke('preVerifyJSAPI', { verifyJsApiList }, ({ errMsg, err_msg }) =>
        resolve(/:ok$/.test(errMsg ?? err_msg ?? '')),
      ),
    )
  })

let pageShare: PageShare | undefined
let onShared: OnResult | undefined

/** false: a later WeChat, without the calls that tell of shares. */
let tellsShares = true

/** Which kinds of calls have given WeChat a share. It keeps both, so each kind has to follow the page on screen. */
const used = { plain: false, telling: false }

function offer() {
  const sdk = services()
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

/** The user is asked to share by the menu, which may not know yet what it sends. */
export function openPageMenu() {
  acceptedByWechat()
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
