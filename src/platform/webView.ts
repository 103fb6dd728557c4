import { edition, insideApp } from '@/config/edition'
import { settings } from '@/config/settings'
import { pressBack } from '@/runtime/backKey'
import { msg } from '@/runtime/feedback'
import type { Page } from '@/runtime/page'
import { isRoute, notOpen, openRoute, push, sells, standInside, topPage } from '@/runtime/stack'
import { storage } from '@/runtime/storage'
import { splitUrl } from '@/runtime/url'
import { renewScreen } from '@/runtime/visits'
import { within } from '@/utils/clock'
import type { SharedContent, ShareResult } from './host'

/**
 * The two sites from which the web edition can be loaded: its public site, to which links lead, and the site from which
 * this app was loaded, as the app's package contains a copy of the web edition.
 */
const ownSites = () => [settings.webUrl, location.origin]

/** The route in a link to the web edition. Undefined for any other address. */
export function routeIn(address: string): string | undefined {
  const start = ownSites()
    .map(site => `${site}/#/`)
    .find(start => address.startsWith(start))
  return start && splitUrl(address.slice(start.length)).path
}

/**
 * Gives the address from which a frame of the app loads a web page. Pages of the web edition come from the copy on the
 * app's own site. If they came from the public site, phones would delete the pages' stored data whenever the app ends.
 */
export const frameAddress = (address: string) =>
  routeIn(address) === undefined ? address : location.origin + address.slice(address.indexOf('/#/'))

export const isWebAddress = (address: string) => /^https?:\/\//i.test(address)

/**
 * The site of an address, like "https://example.com", written as in the `origin` of a message event. "null" if the
 * address has no site.
 */
function siteOf(address: string): string {
  try {
    return new URL(address, location.href).origin
  } catch {
    return 'null'
  }
}

const isAmong = (addresses: string[], site: string) => site !== 'null' && addresses.map(siteOf).includes(site)

/** Whether a site is our own: the public site of the web edition, or the site from which this app was loaded. */
export const isOwnSite = (site: string) => isAmong(ownSites(), site)

/**
 * Whether pages of this site get the user's session and may act for the user. This holds only for our own sites, the
 * server's and those of our campaigns.
 */
export const isTrustedSite = (site: string) =>
  isAmong([...ownSites(), settings.apiHost, ...settings.campaignSites], site)

export const isTrustedAddress = (address: string) => isTrustedSite(siteOf(address))

/** Opens an address in a new window. Returns false if the browser doesn't allow that, as in WeChat or without a tap. */
function openWindow(address: string): boolean {
  // With "noopener", `window.open` wouldn't tell whether a window was opened. So `opener` is cleared by hand.
  const opened = window.open(address, '_blank')
  if (opened) opened.opener = null
  return !!opened
}

/**
 * Opens a web address. The app shows it in a frame on a new page. A browser shows it in the same window or, with
 * `ownWindow`, in a new one if it can.
 */
export function openAddress(address: string, { ownWindow = false } = {}) {
  const route = routeIn(address)
  const openHere = () => openRoute(address.slice(address.indexOf('#') + 1))
  if (route && !isRoute(route)) return msg(notOpen)
  if (edition() === 'app') {
    if (route && sells(route)) return openHere()
    storage.set('jump_url', address)
    return push('/pages/webview/index')
  }
  if (!isWebAddress(address)) return
  if (ownWindow && !insideApp() && openWindow(address)) return
  // An address of the web edition opens as a page on top of the current one, without a reload. So the current page
  // keeps what the user has done there.
  if (route) openHere()
  else if (insideApp() && !isTrustedAddress(address)) tell({ signal: 'tab', url: address })
  else location.assign(address)
}

/**
 * Sends a message to another window. Don't write `return` before `postMessage`: that would make it a tail call, and
 * WebKit leaves a function before it makes such a call. The receiver would then see its own window as the sender.
 */
export function post(receiver: Window | null | undefined, message: unknown, site = '*') {
  receiver?.postMessage(message, site)
}

/** Sends a message that only the app can read, even if another site has put this page into a frame. */
function postToApp(message: unknown) {
  const sites = settings.appSites.map(siteOf).filter(site => site !== 'null')
  // The app around this page is on one of these sites. If the browser tells on which one, the message is sent only to
  // that site. Otherwise it is sent to all of them: the app gets it once, and for each site on which the app isn't, the
  // browser writes a warning into the console.
  const around = sites.filter(site => site === location.ancestorOrigins?.[0])
  for (const site of around.length ? around : sites) post(window.parent, message, site)
}

const isFromApp = ({ source, origin }: MessageEvent) =>
  source === window.parent && isAmong(settings.appSites, origin)

/** Asks the app around this web page for something, like a purchase. Fields are sent as JSON, a text as it is. */
export function postToHost(title: string, data: Record<string, unknown> | string = {}) {
  const text = typeof data === 'string' ? data : JSON.stringify(data)
  postToApp({ data: { msg: { title, data: text } } })
}

/**
 * Identifies a mock exam paper, by the same two values as in the address of its exam room. The `id` alone isn't enough:
 * papers of different types may have the same one.
 */
export interface MockPaper {
  id?: string
  type?: string
}

/** Messages from the web edition to the app around it. */
export type WebSignal =
  /** The web page asks who is signed in. */
  | { signal: 'user' }
  /**
   * The web page is on screen. It draws its own title bar, so the app hides the app's bar. `isLoading`: the frame's
   * load event is still to come.
   */
  | { signal: 'up'; isLoading?: boolean }
  /**
   * The web page's answer to "back", which the app sends when the back key is pressed. "stays": the web page has gone
   * back by itself or closed something. "leave": it has nothing to go back to, so the app closes it. The web page also
   * sends "leave" without being asked, for example when the user taps the back arrow on the only page open in the
   * frame.
   */
  | { signal: 'stays' | 'leave' }
  /**
   * Asks the app to open what the web page can't show itself: one of the app's main tabs, a page that sells something,
   * or another site.
   */
  | { signal: 'tab'; url: string }
  /**
   * The pages that the user has opened one after another inside the frame. The app stores this list, so that they open
   * again after a reload, which deletes the frame's history.
   */
  | { signal: 'pages'; pages: unknown }
  /**
   * Asks the app to let the user sign in. `token` is the session that the app gave to the web page and that the server
   * has refused. It is undefined if nobody was signed in.
   */
  | { signal: 'signIn'; token?: string }
  /** The user's admission to a mock exam no longer counts, so the app deletes its copy of the admission. */
  | { signal: 'admissionEnds'; paper: MockPaper }
  /** The user may have got a new course or made progress. So the app's lists of courses have to load again. */
  | { signal: 'studyChanged' }
  /** The user has chosen another exam subject. */
  | { signal: 'subjectChanged' }
  /** Another user has signed in, or the user has signed out or bound another phone number or WeChat account. */
  | ({ signal: 'newUser' } & AppUser)
  /** A file that the app should store for the user. */
  | { signal: 'file'; name: string; file: Blob }

export type HostSignal =
  /**
   * "hello": the frame has loaded. "back": the back key was pressed. "hide" and "show": another page of the app has
   * covered the web page, or covers it no longer.
   */
  | { signal: 'hello' | 'back' | 'hide' | 'show' }
  /**
   * Asks the web page to load its data again. A price, for example, may be out of date after the user has paid in the
   * app.
   */
  | { signal: 'renew' }
  /** The result of a share that the web page asked for. 1: the user has shared, 2: they haven't. */
  | { signal: 'shared'; result: 1 | 2 }
  | ({ signal: 'user' } & AppUser)

/**
 * Tells who is signed in. The phone app and the web edition in its frame send this to each other. Only the app sends
 * `pages`: the pages that were open in the frame before the phone app was reloaded. The web edition opens them again.
 */
export interface AppUser {
  pages?: unknown
  /** All that is stored about the user, as the server sent it. Only these two fields are needed here. */
  user?: { token: string; id: number }
  /**
   * The user's id if their session has expired. The data that pages have stored for them is then kept for their next
   * sign-in. Undefined if they have signed out: then this data is deleted.
   */
  last?: number
}

const tell = (signal: WebSignal) => postToApp(signal)

let sessionOfApp: string | undefined

/** Asks the app around this web page who is signed in. Messages from any other sender are ignored. */
export const askForUser = () =>
  new Promise<AppUser>(resolve => {
    addEventListener('message', function hear(event: MessageEvent<HostSignal | undefined>) {
      if (!isFromApp(event) || event.data?.signal !== 'user') return
      removeEventListener('message', hear)
      sessionOfApp = event.data.user?.token
      resolve(event.data)
    })
    tell({ signal: 'user' })
  })

export const tellPages = (pages: unknown) => tell({ signal: 'pages', pages })

export const askForSignIn = () => tell({ signal: 'signIn', token: sessionOfApp })

export const tellAdmissionEnds = ({ id, type }: MockPaper) =>
  tell({ signal: 'admissionEnds', paper: { id, type } })

export const tellStudyChanged = () => tell({ signal: 'studyChanged' })

export const tellSubjectChanged = () => tell({ signal: 'subjectChanged' })

export function tellNewUser(user: AppUser) {
  sessionOfApp = user.user?.token
  tell({ signal: 'newUser', ...user })
}

export const postFile = (name: string, file: Blob) => tell({ signal: 'file', name, file })

let onShared: ((result: ShareResult) => void) | undefined

/** Lets the user share a page of the web edition by the app's share menu. */
export function shareByApp(content: SharedContent, onResult?: typeof onShared) {
  onShared = onResult
  postToHost('分享参数', { ...content })
}

let lastWords: Promise<unknown> = Promise.resolve()

/**
 * Call this with a request whose effect is visible on the app's page below this web page, like progress in a list. If
 * the user then leaves the web page, it closes only when the request has ended, or after half a second. Otherwise the
 * page below could load the old data.
 */
export const leaveAfter = (request: Promise<unknown>) => {
  lastWords = request
}

/**
 * Asks the app to close this web page. The page's `hide` hooks run first, so that they can still send what has to be
 * saved.
 */
async function leave() {
  topPage()?.run('hide')
  await within(500, lastWords)
  tell({ signal: 'leave' })
}

const tellUp = () => tell({ signal: 'up', isLoading: document.readyState !== 'complete' })

/**
 * Lets the app open what a web page can't show itself: a page that sells something, or one of the app's main tabs. For
 * memberships, goods and courses, the messages have an older form, which older versions of the app also understand.
 */
function openByApp({ route, query: { id, sce }, url }: Page) {
  if (route === 'pages/tabbar/member/openVip') postToHost('购买会员', { sce })
  else if (route === 'pages/goods/detail') postToHost('活动内跳转购买', { type: 2, id, sce })
  else if (route === 'pages/course_purchase/course' && sce) postToHost('活动内跳转购买', { type: 1, id, sce })
  else if (route === 'pages/course_purchase/course') postToHost('购买课程', { id })
  else tell({ signal: 'tab', url })
}

/**
 * Connects the web edition with the phone app that shows it in a frame. Call this before the first page opens. Returns
 * a function that ends the connection.
 */
export function joinApp(): () => void {
  function hear(event: MessageEvent<HostSignal | undefined>) {
    if (!isFromApp(event)) return
    const { data } = event
    if (data?.signal === 'hello') tellUp()
    if (data?.signal === 'back') {
      if (pressBack()) tell({ signal: 'stays' })
      else leave()
    }
    if (data?.signal === 'shared') onShared?.(data.result === 1 ? 'shared' : 'cancelled')
    if (data?.signal === 'hide' || data?.signal === 'show') topPage()?.run(data.signal)
    if (data?.signal === 'renew') renewScreen()
  }
  addEventListener('message', hear)
  standInside({
    leave,
    open: openByApp,
  })
  requestAnimationFrame(tellUp)
  return () => {
    removeEventListener('message', hear)
    standInside()
  }
}
