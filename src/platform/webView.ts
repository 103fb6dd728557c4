import { edition } from '@/config/edition'
import { pressBack } from '@/runtime/history'
import { standInside } from '@/runtime/stack'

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

export type HostSignal = { signal: 'hello' | 'back' }

const tell = (signal: WebSignal) => window.parent.postMessage(signal, '*')

export const askForSignIn = () => tell({ signal: 'signIn' })

/** Makes the web edition a part of the app around it; called before its first page opens. The result ends that. */
export function joinApp(): () => void {
  function hear({ source, data }: MessageEvent<HostSignal | undefined>) {
    if (source !== window.parent) return
    if (data?.signal === 'hello') tell({ signal: 'up' })
    if (data?.signal === 'back') tell({ signal: pressBack() ? 'stays' : 'leave' })
  }
  addEventListener('message', hear)
  standInside({
    leave: () => tell({ signal: 'leave' }),
    openTab: url => tell({ signal: 'tab', url }),
  })
  requestAnimationFrame(() => tell({ signal: 'up' }))
  return () => {
    removeEventListener('message', hear)
    standInside()
  }
}
