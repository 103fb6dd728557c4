import { edition } from '@/config/edition'
import { settings } from '@/config/settings'
import { msg } from '@/runtime/feedback'
import { pressBack } from '@/runtime/history'
import { isRoute, notOpen, push, standInside, topPage } from '@/runtime/stack'
import { storage } from '@/runtime/storage'
import { splitUrl } from '@/runtime/url'
import { within } from '@/utils/clock'

/** The route that a link to the web edition names. */
export function routeIn(address: string): string | undefined {
  const start = `${settings.webUrl}/#/`
  return address.startsWith(start) ? splitUrl(address.slice(start.length)).path : undefined
}

export const isWebAddress = (address: string) => /^https?:\/\//i.test(address)

/** Shows a web address: the app in a page of its own, a browser in place of this one or in a window of its own. */
export function openAddress(address: string, { ownWindow = false } = {}) {
  const route = routeIn(address)
  if (route && !isRoute(route)) msg(notOpen)
  else if (edition() === 'app') {
    storage.set('jump_url', address)
    push('/pages/webview/index')
  } else if (!isWebAddress(address)) return
  else if (ownWindow && !insideApp()) window.open(address, '_blank', 'noopener')
  else location.assign(address)
}

/** The name that the phone app gives the frames of its web views. It outlives every change of page in there. */
export const hostedFrame = 'lanchuan-app'

/** Whether this is the web edition in a web view of the phone app. */
export const insideApp = () => edition() === 'web' && window.name === hostedFrame && window.parent !== window

/** What a web page asks of the app around it. Fields go as JSON; "保存相册" sends its address as it is. */
export function postToHost(title: string, data: Record<string, unknown> | string = {}) {
  const text = typeof data === 'string' ? data : JSON.stringify(data)
  window.parent.postMessage({ data: { msg: { title, data: text } } }, '*')
}

/** What the web edition tells the app, so that both feel like one. */
export type WebSignal =
  /** It is on screen, with a bar of its own. */
  | { signal: 'up' }
  /** After a back key: it went back by itself, or has nothing to go back to. */
  | { signal: 'stays' | 'leave' }
  | { signal: 'tab'; url: string }
  | { signal: 'signIn' }
  /** The admission to a mock exam is used up, or given back. */
  | { signal: 'admissionEnds' }
  /** The user may have got something new to study. */
  | { signal: 'studyChanged' }
  /** To be kept for the user. */
  | { signal: 'file'; name: string; file: Blob }

export type HostSignal = {
  /** "hide" and "show": another page of the app lies over it, or does no longer. */
  signal: 'hello' | 'back' | 'hide' | 'show'
}

const tell = (signal: WebSignal) => window.parent.postMessage(signal, '*')

export const askForSignIn = () => tell({ signal: 'signIn' })

export const tellAdmissionEnds = () => tell({ signal: 'admissionEnds' })

export const tellStudyChanged = () => tell({ signal: 'studyChanged' })

export const postFile = (name: string, file: Blob) => tell({ signal: 'file', name, file })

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

/** Makes the web edition a part of the app around it; called before its first page opens. The result ends that. */
export function joinApp(): () => void {
  function hear({ source, data }: MessageEvent<HostSignal | undefined>) {
    if (source !== window.parent) return
    if (data?.signal === 'hello') tell({ signal: 'up' })
    if (data?.signal === 'back') {
      if (pressBack()) tell({ signal: 'stays' })
      else leave()
    }
    if (data?.signal === 'hide' || data?.signal === 'show') topPage()?.run(data.signal)
  }
  addEventListener('message', hear)
  standInside({
    leave,
    openTab: url => tell({ signal: 'tab', url }),
  })
  requestAnimationFrame(() => tell({ signal: 'up' }))
  return () => {
    removeEventListener('message', hear)
    standInside()
  }
}
