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

/** A purchase as the phone's app store reports it. The app sends these fields to the server unchanged. */
export interface StoreTransaction {
  /** Whether the purchase is paid: 1 or "1" means yes. */
  transactionState: string | number
  transactionReceipt?: string
  /**
   * What was bought. `username`: not a user, but the name that the app gave the purchase when it called `buy`. The
   * store may have forgotten it.
   */
  payment?: { productid?: string; username?: string }
}

/**
 * The phone's store (Apple's), where users buy coins, the app's own currency. The store remembers each paid purchase
 * until the app calls `finish` for it.
 */
export interface CoinStore {
  channels(): Promise<{ id: string }[]>
  products(ids: string[]): Promise<{ productid: string }[]>
  /** Lets the user buy a product. The promise rejects if the purchase fails, and also if the user cancels it. */
  buy(order: {
    productid: string
    username: string
    manualFinishTransaction: true
  }): Promise<StoreTransaction>
  /** Returns the purchases for which `finish` hasn't been called yet. */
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
  autoplay?: boolean
  /** The second at which the video starts. */
  from?: number
  /** For a free trial: the second at which the video stops, even if the user drags the progress bar past it. */
  limit?: number
  /** Called when the user pauses the video or it stops by itself, but not when the app calls `pause`. */
  onPause?: () => void
  /** Called when the video ends or, in a free trial, when it stops at the trial's limit. */
  onEnded?: () => void
  onDefinition?: (label: string) => void
  /** If given, the player has a button for the next lesson, which calls this. */
  onNext?: () => void
}

export interface Player {
  /** The current position in seconds. */
  position(): number
  /** The definition (picture quality) with which the video began, like "高清", or "" if the video has only one. */
  definition(): string
  /** Pauses the video and returns whether it was playing. `onPause` isn't called. */
  pause(): boolean
  /** Removes the player. No callback is called after that. */
  end(): void
}

/**
 * The services that the phone offers to the app. The app runs in the web view of a native program, the "shell", which
 * sets `window.phoneHost`. The shell may leave out services: a user who needs one is usually told that it is missing.
 *
 * The shell serves all of `dist/` from the root of one site, as a web server does. "/app/" is then the app, and "/" is
 * the web edition, whose pages the app shows in frames.
 *
 * A web page in such a frame doesn't call these services itself, but asks the app to do so. Only the player for
 * protected videos has to be created in the web page's own window. So the shell sets `window.phoneHost` in frames, too,
 * but with `playProtected` alone. Frames also show other people's pages, which must not get it. Only pages from two
 * sites do: the app's own site, and the public site of the web edition (`VITE_WEB_URL`), to which campaigns can link.
 */
export interface PhoneHost {
  system?: 'android' | 'ios'
  /** The version of the phone's system, like "17.4". */
  systemVersion?: string
  /**
   * Returns two versions, each read from a `version.json`. `app` is the version of the `dist/` that was installed with
   * the app. `resources` is the version of the `dist/` that is running now, which may come from an update.
   */
  versions?(): Promise<{ app: Version; resources: Version }>
  /** Keeps the screen lit while the app is shown. */
  keepAwake?(): void
  /** Downloads the package of an update. Returns the HTTP status and where the phone has stored the file. */
  download?(url: string, options: DownloadOptions): Promise<{ status: number; file: string }>
  /** Hands a package that contains the whole app to the system's installer. */
  installPackage?(file: string): Promise<boolean>
  /** Installs a newer `dist/`, the app's pages and scripts. `file`: where `download` has stored the update. */
  installResources?(file: string): Promise<boolean>
  restart?(): void
  openStore?(address: string): void
  /**
   * Opens a web address in the phone's browser. If this function returns false or is missing, the app copies the
   * address instead, and the user can paste it into the browser.
   */
  openBrowser?(address: string): Promise<boolean>
  /** Size of the cache in bytes. */
  cacheSize?(): Promise<number>
  /** Only on iOS: empties the whole cache. On Android, the app lists the entries of the cache and deletes each one. */
  clearCache?(): Promise<boolean>
  cacheEntries?(): Promise<CacheEntry[]>
  removeCacheEntry?(entry: CacheEntry): Promise<boolean>
  /**
   * Asks the user to sign in with WeChat, and returns the code by which our server learns from WeChat who they are. The
   * promise must also settle if the user comes back without having agreed or refused.
   */
  wechatSignIn?(): Promise<{ code: string } | ServiceFailure>
  /**
   * Asks the user to sign in with Apple, and returns whether they agreed. Asks again each time, even if somebody has
   * signed in before.
   */
  appleSignIn?(): Promise<boolean>
  /**
   * Returns Apple's data about the user who has signed in with Apple. The app sends the data to our server unchanged.
   */
  appleIdentity?(): Promise<AppleIdentity | undefined>
  /**
   * Lets the user pay an order. `prepay` is what the server has prepared for the payment service. The app passes it on
   * unread.
   *
   * Returns how the payment ended, as soon as the phone knows. If the user comes back to the app earlier, the app asks
   * the server whether the order is paid, and lets the user go on. If the phone answers later, its answer still counts.
   *
   * If the user tries again, the app may pass the same `prepay`, but they must never pay twice for it. If it is paid
   * already, return "paid" or "failed".
   */
  pay?(service: PaymentService, prepay: unknown): Promise<PaymentOutcome>
  /** Apple's in-app purchase. If one of its functions fails, the promise rejects with Apple's message. */
  inAppPurchase?: CoinStore
  /**
   * Lets the user share a page, and returns whether they really did. `target` is never "copy": the app copies links
   * itself.
   */
  share?(target: ShareTarget, content: SharedContent): Promise<boolean>
  /** Downloads a picture into the phone's album. */
  savePicture?(url: string): Promise<boolean>
  /** Stores a file where the user can find it on the phone. Returns false if the file wasn't stored. */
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

/** If `VITE_SIMULATOR` is "true", simulated services take the place of a missing `window.phoneHost`. */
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
