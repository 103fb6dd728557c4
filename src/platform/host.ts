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
  /** `part` is the share of the file that has arrived, from 0 to 1. It stays 0 while the file's size is unknown. */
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

/** Why a service of the phone failed: its message, and its error number if there is one. */
export interface ServiceFailure {
  error: string
  number?: number
}

/** A purchase as the phone's store reports it. It is sent to the server unchanged. */
export interface StoreTransaction {
  /** 1, as a number or a text, means that the purchase is paid. */
  transactionState: string | number
  transactionReceipt?: string
  /** Holds the `username` that was passed to `buy`, if the store still knows it. */
  payment?: { productid?: string; username?: string }
}

/** The phone's store, which sells coins. It remembers each paid purchase until the app calls `finish` for it. */
export interface CoinStore {
  channels(): Promise<{ id: string }[]>
  products(ids: string[]): Promise<{ productid: string }[]>
  /** The promise also rejects when the user cancels. */
  buy(order: {
    productid: string
    username: string
    manualFinishTransaction: true
  }): Promise<StoreTransaction>
  /** Returns the purchases that were paid but not finished. */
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
  /** Starts the video without a tap. */
  autoplay?: boolean
  /** The second at which the video starts. */
  from?: number
  /** The length of a trial in seconds. The video stops there, even if the user has dragged the progress bar. */
  limit?: number
  /** Called when the video has paused, by itself or by the user. */
  onPause?: () => void
  /** Called at the end of the video or of the trial. */
  onEnded?: () => void
  onDefinition?: (label: string) => void
  /** If given, the player has a button for the next lesson, which calls this. */
  onNext?: () => void
}

export interface Player {
  /** The current position in seconds. */
  position(): number
  /** The definition with which the video began, or "" if there is only one. */
  definition(): string
  /** Pauses the video and returns whether it was playing. `onPause` isn't called. */
  pause(): boolean
  /** Removes the player. No callback is called after that. */
  end(): void
}

/**
 * What the phone does for the app. The shell around the app's web view sets `window.phoneHost`. The shell may leave out
 * services: the user is then told that they are missing.
 *
 * The shell serves all of `dist/` from the root of one site, as a web server does: "/app/" is the app, "/" the web
 * edition, which the app shows in frames.
 *
 * Web pages in a frame of the app ask the app for these services. Only a video player has to be created in their own
 * window. So the shell sets `window.phoneHost` in frames, too, with `playProtected` alone. It does so only for pages
 * from the app's own site and from the web edition's (`VITE_WEB_URL`), since frames also show other people's pages.
 */
export interface PhoneHost {
  system?: 'android' | 'ios'
  /** The version of the phone's system, like "17.4". */
  systemVersion?: string
  /** `app` is the version in the `version.json` of the installed `dist/`, `resources` that of the one now running. */
  versions?(): Promise<{ app: Version; resources: Version }>
  /** Keeps the screen lit while the app is shown. */
  keepAwake?(): void
  /** Downloads the package of an update. Returns the HTTP status and where the phone has stored the file. */
  download?(url: string, options: DownloadOptions): Promise<{ status: number; file: string }>
  /** Hands a package that contains the whole app to the system's installer. */
  installPackage?(file: string): Promise<boolean>
  /** Puts new resources into the installed app. */
  installResources?(file: string): Promise<boolean>
  restart?(): void
  openStore?(address: string): void
  /**
   * Shows a web address in the phone's browser. If this returns false or is missing, the app copies the address, so
   * that the user can paste it there.
   */
  openBrowser?(address: string): Promise<boolean>
  /** Size of the cache in bytes. */
  cacheSize?(): Promise<number>
  /** Only on iOS: empties the whole cache. On Android, the app lists the entries of the cache and deletes each one. */
  clearCache?(): Promise<boolean>
  cacheEntries?(): Promise<CacheEntry[]>
  removeCacheEntry?(entry: CacheEntry): Promise<boolean>
  /** Returns WeChat's authorization code. The promise must also end if the user comes back without having decided. */
  wechatSignIn?(): Promise<{ code: string } | ServiceFailure>
  /** Asks the user to sign in with Apple, even if somebody has signed in before. */
  appleSignIn?(): Promise<boolean>
  /** The user who has signed in with Apple. Sent to the server unchanged. */
  appleIdentity?(): Promise<AppleIdentity | undefined>
  /**
   * Pays an order. `prepay` is what the server prepared for the payment service; the app doesn't read it.
   *
   * Returns how the payment ended, as soon as that is known. If the user comes back before that, the app asks the
   * server and lets the user go on; a late answer still counts.
   *
   * The same `prepay` may come again, but must never be paid twice: if it is paid already, the answer is "paid" or
   * "failed".
   */
  pay?(service: PaymentService, prepay: unknown): Promise<PaymentOutcome>
  /** Apple's in-app purchase. After a failure, its promises reject with the service's message. */
  inAppPurchase?: CoinStore
  /** Returns whether the user really shared. Never called with "copy", which the app does itself. */
  share?(target: ShareTarget, content: SharedContent): Promise<boolean>
  /** Downloads a picture into the phone's album. */
  savePicture?(url: string): Promise<boolean>
  /** Lets the user keep a file, in the place that the phone has for files. Returns false if it wasn't stored. */
  saveFile?(name: string, file: Blob): Promise<boolean>
  /** Plays a video of the cloud video service in `box`. `auth` is the authorization to play it. */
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

/** Asks the phone for a service. Returns nothing if the service is missing or fails. */
export async function fromPhone<T>(
  ask: (phone: PhoneHost) => Promise<T> | undefined,
): Promise<T | undefined> {
  try {
    return await ask(phoneHost())
  } catch {
    return undefined
  }
}
