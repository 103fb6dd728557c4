import { insideApp } from '@/config/edition'
import { loadCode } from '@/runtime/code'
import { briefly, now } from '@/utils/clock'
import { platform } from './device'
import type { PaymentOutcome, ShareResult } from './host'

/** What is sent when the user shares a page from WeChat's menu. */
export interface PageShare {
  title: string
  desc: string
  link: string
  imgUrl: string
}

type OnResult = (result: ShareResult) => void

type HeardShare = PageShare & { success(): void; cancel(): void }

/** What WeChat's browser needs to let the user pay for an order. The server prepares and signs it. */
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
  /**
   * This function and the next set what WeChat sends when the user shares the page from WeChat's menu: the first for a
   * message to friends, the second for the user's timeline.
   */
  updateAppMessageShareData(share: PageShare): void
  updateTimelineShareData(share: PageShare): void
  /**
   * This function and the next set what the user shares from WeChat's menu, and report whether they have shared it or
   * cancelled.
   */
  onMenuShareAppMessage(share: HeardShare): void
  onMenuShareTimeline(share: HeardShare): void
  /**
   * Lets the user pay. The server sends the time as `timeStamp`, but WeChat's script reads it from `timestamp`. So
   * `params` needs this field, too.
   */
  chooseWXPay(
    params: JsapiPayParams & { timestamp: string; complete(result: { errMsg: string }): void },
  ): void
  /** Only in the simulator: opens the page menu. In WeChat, only the user can open it. */
  openPageMenu?(): void
}

/** The server's signature for the address of a page. WeChat opens its services only to signed pages. */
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

/** The functions for which our page asks WeChat's permission, by the names that WeChat uses internally. */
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

/**
 * WeChat opens its services only to a page whose address our server has signed. On iPhones, this must be the address
 * with which the page was loaded, even if it has changed since.
 */
const loadedAddress = addressNow()
const judgedAddress = () => (platform() === 'ios' ? loadedAddress : addressNow())

/**
 * The address of our page, once WeChat has accepted the server's signature for it. Stays empty in the simulator, which
 * opens WeChat's services without a signature.
 */
let acceptedAddress: string | undefined

/**
 * WeChat's services, if they are open to the page at its current address. Before WeChat has accepted a signature,
 * `window.wx` is set only in the simulator, whose services are always open.
 */
const services = () => (!acceptedAddress || acceptedAddress === judgedAddress() ? window.wx : undefined)

type Sign = (url: string) => Promise<SignPackage | undefined>

let sign: Sign = async () => undefined
let underWay: Promise<void> | undefined

/**
 * Asks WeChat to open its services, unless such a request is still under way. Waits 5 seconds at most, but a later
 * success still counts.
 */
function tryToJoin() {
  underWay ??= briefly(askWechat()).finally(() => {
    underWay = undefined
  })
  return underWay
}

/** In WeChat's browser, opens WeChat's services to the page. `signPage` gets the server's signature for an address. */
export function joinWechat(signPage: Sign) {
  sign = signPage
  return acceptedByWechat()
}

/** Whether WeChat's services are open to the page. If not, this first asks WeChat again, with a new signature. */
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
  // An earlier call of this function may have taken so long that the app stopped waiting for it. If it has succeeded in
  // the meantime, WeChat's services are open already.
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

/**
 * Whether WeChat accepts a signature. WeChat's script waits for WeChat's answer only on the first signature, and calls
 * all later ones "ready" at once. So we switch off the script's check and ask WeChat directly.
 */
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

/**
 * Whether WeChat tells a page when the user has shared it. Newer versions of WeChat don't: this becomes false once
 * WeChat has answered that it can't.
 */
let tellsShares = true

/**
 * Two kinds of functions tell WeChat what to share: `plain` ones, and `telling` ones, which also report whether the
 * user has shared it. This notes which kinds were called so far. WeChat remembers what each kind has set. So for every
 * new page, each kind noted here is called again: otherwise WeChat could still share the previous page.
 */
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

/** Sets what WeChat's menu shares. `onResult` is told whether the user has shared it, as far as WeChat reports that. */
export function setPageShare(share: PageShare, onResult?: OnResult) {
  pageShare = { ...share, imgUrl: share.imgUrl && new URL(share.imgUrl, location.href).href }
  onShared = onResult
  offer()
}

let askedAt = 0

/**
 * Call this when the user is asked to share the page from WeChat's menu. A page can tell WeChat what to share only with
 * a signature from our server. If WeChat hasn't accepted one for the page's address yet, this asks for a new one.
 */
export function openPageMenu() {
  acceptedByWechat()
  askedAt = now()
  window.wx?.openPageMenu?.()
}

/**
 * Call this when the user closes the hint that asks them to share from WeChat's menu. If WeChat doesn't report shares,
 * closing the hint counts as a share. It doesn't if the hint was open for less than a second: nobody shares that fast.
 */
export function menuHintClosed() {
  if (!tellsShares && now() - askedAt > 1000) onShared?.('shared')
}

/** How WeChat reports the end of a payment. Some versions put a blank after the colon, which is removed first. */
const outcomes: Record<string, PaymentOutcome> = {
  'chooseWXPay:ok': 'paid',
  'chooseWXPay:cancel': 'cancelled',
}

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
