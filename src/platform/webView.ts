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

/** The web edition is on two sites: its own, used in links, and the app's, as the app's package contains it, too. */
const ownSites = () => [settings.webUrl, location.origin]

/** The route in a link to the web edition. Undefined for any other address. */
export function routeIn(address: string): string | undefined {
  const start = ownSites()
    .map(site => `${site}/#/`)
    .find(start => address.startsWith(start))
  return start && splitUrl(address.slice(start.length)).path
}

/**
 * The address that a frame of the app really loads. The web edition comes from the app's own site: when the app ends,
 * phones delete what frames of other sites have stored.
 */
export const frameAddress = (address: string) =>
  routeIn(address) === undefined ? address : location.origin + address.slice(address.indexOf('/#/'))

export const isWebAddress = (address: string) => /^https?:\/\//i.test(address)

/** The site of an address, written as the sender's site in a message event (`origin`). "null" if there is none. */
function siteOf(address: string): string {
  try {
    return new URL(address, location.href).origin
  } catch {
    return 'null'
  }
}

const isAmong = (addresses: string[], site: string) => site !== 'null' && addresses.map(siteOf).includes(site)

/** Whether the site is the web edition's or the app's. */
export const isOwnSite = (site: string) => isAmong(ownSites(), site)

/** Our own sites and those of the server's campaigns. Their pages get the user's session and may act for the user. */
export const isTrustedSite = (site: string) =>
  isAmong([...ownSites(), settings.apiHost, ...settings.campaignSites], site)

export const isTrustedAddress = (address: string) => isTrustedSite(siteOf(address))

/** Returns false if the browser opens no window, as in WeChat or without a tap. */
function openWindow(address: string): boolean {
  // With "noopener", the browser wouldn't tell whether a window was opened.
  const opened = window.open(address, '_blank')
  if (opened) opened.opener = null
  return !!opened
}

/**
 * Shows a web address. The app opens it in a page of its own. A browser opens it in place of the current page or, with
 * `ownWindow`, in a new window if it can.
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
  // Opens on top of the current page, which keeps everything that the user has done there.
  if (route) openHere()
  else if (insideApp() && !isTrustedAddress(address)) tell({ signal: 'tab', url: address })
  else location.assign(address)
}

/**
 * Sends a message from this window. Don't write `return` before `postMessage`: that would make it a tail call, and
 * WebKit, which leaves a function before its tail call, would name the receiver as the sender.
 */
export function post(receiver: Window | null | undefined, message: unknown, site = '*') {
  receiver?.postMessage(message, site)
}

/** Sends a message to the app alone, even if another site has framed this page. */
function postToApp(message: unknown) {
  const sites = settings.appSites.map(siteOf).filter(site => site !== 'null')
  // Sending to a site that isn't the parent puts a warning into the console. Some browsers tell which site the parent
  // is: then only that one gets the message.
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

/** A mock exam paper, as named in the address of its exam room. Papers with the same `id` differ in `type`. */
export interface MockPaper {
  id?: string
  type?: string
}

/** Messages from the web edition to the app around it. */
export type WebSignal =
  /** The web page asks who is signed in. */
  | { signal: 'user' }
  /** The web page is on screen and draws its own title bar. `isLoading`: the frame hasn't sent its load event yet. */
  | { signal: 'up'; isLoading?: boolean }
  /** The answer to a back key. "stays": the web page has handled it. "leave": it has nothing to go back to. */
  | { signal: 'stays' | 'leave' }
  /** Asks the app to open what only the app shows: a tab, a page that sells something, or another site. */
  | { signal: 'tab'; url: string }
  /** The web page's entry in the browser's history. The app stores it, since a reload deletes the frame's history. */
  | { signal: 'pages'; pages: unknown }
  /** The user has to sign in. `token`: the session that the app gave the web page, if any. The server refused it. */
  | { signal: 'signIn'; token?: string }
  /** The admission to a mock exam has been used or given back. */
  | { signal: 'admissionEnds'; paper: MockPaper }
  /** The user may have something new to study, or may have made progress. */
  | { signal: 'studyChanged' }
  /** The user has chosen another exam subject. */
  | { signal: 'subjectChanged' }
  /** Another user has signed in, the user's record has changed, or the user has signed out. */
  | ({ signal: 'newUser' } & AppUser)
  /** A file that the app should store for the user. */
  | { signal: 'file'; name: string; file: Blob }

export type HostSignal =
  /**
   * "hello": the frame has loaded. "back": the back key was pressed. "hide" and "show": another page of the app has
   * covered the web page, or covers it no longer.
   */
  | { signal: 'hello' | 'back' | 'hide' | 'show' }
  /** The web page may be out of date, like a price after the user has paid in the app. */
  | { signal: 'renew' }
  /** The result of a share that the web page asked for. 1: the user has shared, 2: they haven't. */
  | { signal: 'shared'; result: 1 | 2 }
  | ({ signal: 'user' } & AppUser)

/**
 * Who is signed in, in messages between the app and a web page. `pages`: the pages that were open in the web page
 * before a reload.
 */
export interface AppUser {
  pages?: unknown
  /** The user's whole record, as the server sent it. */
  user?: { token: string; id: number }
  /** If nobody is signed in: the id of the last user, who may sign in again. */
  last?: number
}

const tell = (signal: WebSignal) => postToApp(signal)

let sessionOfApp: string | undefined

/** Asks the app who is signed in. Answers from any other sender are ignored. */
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
 * Call this with a request that changes what the app's page below shows. Leaving the web page then waits for the
 * request, for half a second at most.
 */
export const leaveAfter = (request: Promise<unknown>) => {
  lastWords = request
}

/** Runs the page's `hide` hooks first, so that it can send what must be saved before the app closes it. */
async function leave() {
  topPage()?.run('hide')
  await within(500, lastWords)
  tell({ signal: 'leave' })
}

const tellUp = () => tell({ signal: 'up', isLoading: document.readyState !== 'complete' })

/**
 * Lets the app open a page that sells something, or a tab. For memberships, goods and courses, the app gets messages
 * that its older versions know, too.
 */
function openByApp({ route, query: { id, sce }, url }: Page) {
  if (route === 'pages/tabbar/member/openVip') postToHost('购买会员', { sce })
  else if (route === 'pages/goods/detail') postToHost('活动内跳转购买', { type: 2, id, sce })
  else if (route === 'pages/course_purchase/course' && sce) postToHost('活动内跳转购买', { type: 1, id, sce })
  else if (route === 'pages/course_purchase/course') postToHost('购买课程', { id })
  else tell({ signal: 'tab', url })
}

/**
 * Connects the web edition with the app around it. Call this before the first page opens. Returns a function that
 * disconnects it.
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
