import { edition, insideApp } from '@/config/edition'
import { loadCode } from '@/runtime/code'

interface Version {
  name: string
  code: number
}

export interface CacheEntry {
  name: string
  isFolder: boolean
}

export interface DownloadOptions {
  /** 0 to 1, once the size is known */
  onState?: (state: 'started' | 'connected' | 'receiving' | 'finished', part: number) => void
}

export interface SharedContent {
  title: string
  summary: string
  imageUrl: string
  href: string
}

export type ShareResult = 'shared' | 'cancelled'

export type ShareTarget = 'friend' | 'moments' | 'copy' | 'more'

export type PaymentService = 'wxpay' | 'alipay' | 'appleiap'

export type PaymentOutcome = 'paid' | 'cancelled' | 'failed'

/** Why a service gave nothing: its own words, and its number for them. */
export interface ServiceFailure {
  error: string
  number?: number
}

/** A purchase as the store tells it; the server reads it unchanged. */
export interface StoreTransaction {
  /** 1: paid, as a text or a number */
  transactionState: string | number
  transactionReceipt?: string
  /** With the order's `username`, if the store still knows it. */
  payment?: { productid?: string; username?: string }
}

/** Sells coins. Purchases that were paid but never finished are kept for the next visit. */
export interface CoinStore {
  channels(): Promise<{ id: string }[]>
  products(ids: string[]): Promise<{ productid: string }[]>
  /** Rejects when the user cancels, too. */
  buy(order: {
    productid: string
    username: string
    manualFinishTransaction: true
  }): Promise<StoreTransaction>
  /** What was paid and not finished. */
  restore(): Promise<StoreTransaction[]>
  finish(transaction: StoreTransaction): Promise<void>
}

interface AppleIdentity {
  openId: string
  authorizationCode?: string
  identityToken?: string
  fullName?: Record<string, string>
  email?: string
}

export interface PlayerOptions {
  cover?: string
  /** Without a tap. */
  autoplay?: boolean
  /** Seconds: where to go on. */
  from?: number
  /** Seconds of a trial, which ends there, however one gets that far. */
  limit?: number
  /** The video came to rest by itself or by the user's hand. */
  onPause?: () => void
  /** At the end of the video or of the trial. */
  onEnded?: () => void
  onDefinition?: (label: string) => void
  /** Puts a control there that leads on. */
  onNext?: () => void
}

export interface Player {
  /** Seconds. */
  position(): number
  /** The one that it began with; "": there is only one. */
  definition(): string
  /** Whether it was playing until now; `onPause` doesn't hear of it. */
  pause(): boolean
  /** Nothing is heard of it any more. */
  end(): void
}

/**
 * What the phone does for the app. The shell around the app's web view sets `window.phoneHost`; a service that it
 * leaves out is missing, and the user is told so.
 *
 * The shell serves all of `dist/` from the root of one site, as a web server does: "/app/" is the app, "/" the web edition,
 * which the app shows in frames.
 *
 * Web pages in a frame of the app ask the app for these services, but a player has to stand in their own window. So the
 * shell sets `window.phoneHost` there, too, with `playProtected` alone, and only for pages from the app's own site and from
 * that of the web edition (`VITE_WEB_URL`): frames also show other people's pages.
 */
export interface PhoneHost {
  system?: 'android' | 'ios'
  /** Of the system: "17.4". */
  systemVersion?: string
  /** What `version.json` says in the `dist/` that the app was installed with, and in the one that it runs. */
  versions?(): Promise<{ app: Version; resources: Version }>
  /** Keeps the screen lit while the app is shown. */
  keepAwake?(): void
  /** Fetches a package; the answer holds the HTTP status and where the file lies. */
  download?(url: string, options: DownloadOptions): Promise<{ status: number; file: string }>
  /** Hands a whole package to the system's installer. */
  installPackage?(file: string): Promise<boolean>
  /** Puts new resources into the installed app. */
  installResources?(file: string): Promise<boolean>
  restart?(): void
  openStore?(address: string): void
  /** Shows a web address in the phone's browser. false, as without it: the user gets the address to paste there. */
  openBrowser?(address: string): Promise<boolean>
  /** Size of the cache in bytes. */
  cacheSize?(): Promise<number>
  /** iOS empties the whole cache; Android lists its cache folder and deletes one entry at a time. */
  clearCache?(): Promise<boolean>
  cacheEntries?(): Promise<CacheEntry[]>
  removeCacheEntry?(entry: CacheEntry): Promise<boolean>
  /** Gives the authorization code. Answers too when the user comes back undecided. */
  wechatSignIn?(): Promise<{ code: string } | ServiceFailure>
  /** Asks anew, whoever signed in last. */
  appleSignIn?(): Promise<boolean>
  /** Who signed in with Apple; passed on as it is. */
  appleIdentity?(): Promise<AppleIdentity | undefined>
  /**
   * `prepay`: what the server prepared for the service, unread. Answers how the payment ended, once that is known, be it
   * after the user has come back: without an answer then, the app asks the server and lets the user go on, and a late
   * one still counts. A `prepay` may come again. It is never paid twice: once paid, the answer is "paid" or "failed".
   */
  pay?(service: PaymentService, prepay: unknown): Promise<PaymentOutcome>
  /** Apple's in-app purchase. Failures reject with the service's message. */
  inAppPurchase?: CoinStore
  /** Whether the user did share; "copy" never comes here. */
  share?(target: ShareTarget, content: SharedContent): Promise<boolean>
  /** Fetches a picture into the album. */
  savePicture?(url: string): Promise<boolean>
  /** Lets the user keep a file, wherever the phone puts such files; false: it wasn't kept. */
  saveFile?(name: string, file: Blob): Promise<boolean>
  /** Puts a video of the cloud video service into `box`, with the authorization to play it. */
  playProtected?(box: HTMLElement, video: { id: string; auth: string }, options: PlayerOptions): Player
}

declare global {
  interface Window {
    phoneHost?: PhoneHost
  }
}

let standIn: PhoneHost | undefined

/** With the simulator on, visible stand-ins take the place of the phone's services. */
export async function startSimulator() {
  if (import.meta.env.VITE_SIMULATOR !== 'true') return
  const { simulatedPhone, simulatedWechat } = await loadCode(() => import('./simulator/simulator'))
  const { playProtected } = simulatedPhone
  standIn = insideApp() ? { playProtected } : simulatedPhone
  if (edition() === 'web') window.wx ??= simulatedWechat
}

export const phoneHost = (): PhoneHost => window.phoneHost ?? standIn ?? {}

/** What a service of the phone gives; nothing where it is missing or fails. */
export async function fromPhone<T>(
  ask: (phone: PhoneHost) => Promise<T> | undefined,
): Promise<T | undefined> {
  try {
    return await ask(phoneHost())
  } catch {
    return undefined
  }
}
