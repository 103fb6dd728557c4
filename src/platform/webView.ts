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

/** Where the web edition lies: on its own site, which links name, and in the app's package. */
const ownSites = () => [settings.webUrl, location.origin]

/** The route that a link to the web edition names. */
export function routeIn(address: string): string | undefined {
  const start = ownSites()
    .map(site => `${site}/#/`)
    .find(start => address.startsWith(start))
  return start && splitUrl(address.slice(start.length)).path
}

/**
 * What a frame of the app loads for an address: the web edition from the app's own site. For frames of other sites,
 * phones keep nothing once the app has ended.
 */
export const frameAddress = (address: string) =>
  routeIn(address) === undefined ? address : location.origin + address.slice(address.indexOf('/#/'))

export const isWebAddress = (address: string) => /^https?:\/\//i.test(address)

/** The site of an address, as messages name their senders: "null" where there is none. */
function siteOf(address: string): string {
  try {
    return new URL(address, location.href).origin
  } catch {
    return 'null'
  }
}

const isAmong = (addresses: string[], site: string) => site !== 'null' && addresses.map(siteOf).includes(site)

/** The web edition's and the app's. */
export const isOwnSite = (site: string) => isAmong(ownSites(), site)

/** Ours, and those of the server's campaigns: their pages know the user, and act as the user does. */
export const isTrustedSite = (site: string) =>
  isAmong([...ownSites(), settings.apiHost, ...settings.campaignSites], site)

export const isTrustedAddress = (address: string) => isTrustedSite(siteOf(address))

/** false: the browser opens none, as in WeChat, or without a tap. */
function openWindow(address: string): boolean {
  // With "noopener", nothing would tell whether there is one.
  const opened = window.open(address, '_blank')
  if (opened) opened.opener = null
  return !!opened
}

/** Shows a web address: the app in a page of its own, a browser in place of this one or, if it can, in its own window. */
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
  // Over the page that leads there, which keeps all that was done on it.
  if (route) openHere()
  else if (insideApp() && !isTrustedAddress(address)) tell({ signal: 'tab', url: address })
  else location.assign(address)
}

/**
 * Sends a message from this window. It may never be the result of a function: WebKit leaves a function that ends in a
 * call, and then takes the receiver for the sender.
 */
export function post(receiver: Window | null | undefined, message: unknown, site = '*') {
  receiver?.postMessage(message, site)
}

/** To the app alone, whoever else may have framed this page. */
function postToApp(message: unknown) {
  const sites = settings.appSites.map(siteOf).filter(site => site !== 'null')
  // The console warns of each site that isn't there. Not every browser tells which one is.
  const around = sites.filter(site => site === location.ancestorOrigins?.[0])
  for (const site of around.length ? around : sites) post(window.parent, message, site)
}

const isFromApp = ({ source, origin }: MessageEvent) =>
  source === window.parent && isAmong(settings.appSites, origin)

/** What a web page asks of the app around it. Fields go as JSON; "保存相册" sends its address as it is. */
export function postToHost(title: string, data: Record<string, unknown> | string = {}) {
  const text = typeof data === 'string' ? data : JSON.stringify(data)
  postToApp({ data: { msg: { title, data: text } } })
}

/** As the query of its exam room names it: `type` tells papers of the same id apart. */
export interface MockPaper {
  id?: string
  type?: string
}

/** What the web edition tells the app, so that both feel like one. */
export type WebSignal =
  /** The web page wants to know its user. */
  | { signal: 'user' }
  /** The web page is on screen, with a bar of its own; `isLoading`: the frame hasn't told of it yet. */
  | { signal: 'up'; isLoading?: boolean }
  /** After a back key: the web page went back by itself, or has nothing to go back to. */
  | { signal: 'stays' | 'leave' }
  /** What the app shows itself: a tab, a page that sells, or somebody else's web page. */
  | { signal: 'tab'; url: string }
  /** An entry of the history, which frames lose in a reload. */
  | { signal: 'pages'; pages: unknown }
  /** The session that the app gave it was refused; none: its user has to sign in. */
  | { signal: 'signIn'; token?: string }
  /** The admission to a mock exam is used up, or given back. */
  | { signal: 'admissionEnds'; paper: MockPaper }
  /** The user may have got something new to study, or further in it. */
  | { signal: 'studyChanged' }
  /** The user has chosen another exam subject. */
  | { signal: 'subjectChanged' }
  /** Another user is signed in, or has another record, or nobody is any more. */
  | ({ signal: 'newUser' } & AppUser)
  /** To be kept for the user. */
  | { signal: 'file'; name: string; file: Blob }

export type HostSignal =
  /** "hide" and "show": another page of the app lies over it, or does no longer. */
  | { signal: 'hello' | 'back' | 'hide' | 'show' }
  /** What it shows may be old, like a price after a payment that the app has made for it. */
  | { signal: 'renew' }
  /** What became of the share that it asked for; 1: it was shared, 2: it wasn't. */
  | { signal: 'shared'; result: 1 | 2 }
  | ({ signal: 'user' } & AppUser)

/** Who is signed in, as app and web page tell each other. `pages`: where they were in this one before a reload. */
export interface AppUser {
  pages?: unknown
  /** The whole record, as the server sent it. */
  user?: { token: string; id: number }
  /** While nobody is: the id of the user whose session has ended, and who may come back. */
  last?: number
}

const tell = (signal: WebSignal) => postToApp(signal)

let sessionOfApp: string | undefined

/** Asks the app for its user. Nobody else is believed. */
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

/** The app's menu shares a route of the web edition. */
export function shareByApp(content: SharedContent, onResult?: typeof onShared) {
  onShared = onResult
  postToHost('分享参数', { ...content })
}

let lastWords: Promise<unknown> = Promise.resolve()

/** The app's page below shows what this request changes: it comes on screen a little later for it. */
export const leaveAfter = (request: Promise<unknown>) => {
  lastWords = request
}

/** What the page has to keep is on its way before the app closes it. */
async function leave() {
  topPage()?.run('hide')
  await within(500, lastWords)
  tell({ signal: 'leave' })
}

const tellUp = () => tell({ signal: 'up', isLoading: document.readyState !== 'complete' })

/** The app shows the page itself. Older versions of it know the main sales by their messages alone. */
function openByApp({ route, query: { id, sce }, url }: Page) {
  if (route === 'pages/tabbar/member/openVip') postToHost('购买会员', { sce })
  else if (route === 'pages/goods/detail') postToHost('活动内跳转购买', { type: 2, id, sce })
  else if (route === 'pages/course_purchase/course' && sce) postToHost('活动内跳转购买', { type: 1, id, sce })
  else if (route === 'pages/course_purchase/course') postToHost('购买课程', { id })
  else tell({ signal: 'tab', url })
}

/** Makes the web edition a part of the app around it; called before its first page opens. The result ends that. */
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
