import { appConfig } from '@/config/appConfig'
import { after } from '@/utils/clock'
import { fromPhone, phoneHost } from './host'

/** iPads call themselves Macs, which have no touch screen. */
const isApple = () =>
  /iPhone|iPad|iPod/.test(navigator.userAgent) ||
  (navigator.userAgent.includes('Macintosh') && navigator.maxTouchPoints > 1)

/** "android" or "ios"; anything else counts as Android. */
export const platform = (): 'android' | 'ios' => phoneHost().system ?? (isApple() ? 'ios' : 'android')

/** The main number of the system's version; 0 when it isn't told. */
export function systemVersion(): number {
  const version =
    phoneHost().systemVersion ?? navigator.userAgent.match(/(?:OS |Macintosh.*Version\/)(\d+)[_.]/)?.[1]
  return Number.parseInt(version ?? '', 10) || 0
}

/** The version in use: newer resources count before the app that they were put into. */
export async function runningVersion(): Promise<string> {
  const told = await fromPhone(phone => phone.versions?.())
  const { app, resources } = told ?? { app: appConfig.resources, resources: appConfig.resources }
  return app.code < resources.code ? resources.name : app.name
}

export async function keepAwake() {
  const host = phoneHost()
  if (host.keepAwake) return host.keepAwake()
  await navigator.wakeLock?.request('screen').catch(() => {})
}

/** Opens the app's page in the phone's store; false: there is none here. */
export function openStore(address: string): boolean {
  phoneHost().openStore?.(address)
  return !!phoneHost().openStore
}

/** Runs `fn` each time the app comes back to the foreground. */
export function onForeground(fn: () => void): () => void {
  const changed = () => document.visibilityState === 'visible' && fn()
  document.addEventListener('visibilitychange', changed)
  return () => document.removeEventListener('visibilitychange', changed)
}

/** ms after which another app lies over this one: whoever taps here then is back. */
const coverTime = 3000

/**
 * Runs `fn` when the user is back from another app and its `answer` still doesn't come. Some only lie over ours, which
 * isn't told when they go. The result ends the wait.
 */
export function onReturnWithout(answer: Promise<unknown>, fn: () => void): () => void {
  let isOver = false
  const back = () => {
    stop()
    after(1000, () => isOver || fn())
  }
  const stopListening = onForeground(back)
  const stopWaiting = after(coverTime, () => addEventListener('pointerdown', back, true))
  function stop() {
    stopListening()
    stopWaiting()
    removeEventListener('pointerdown', back, true)
  }
  const end = () => {
    isOver = true
    stop()
  }
  answer.then(end, end)
  return end
}

/**
 * For a button that waits for another app: who is back without its answer can tap again. A late one still counts.
 */
export function freeOnReturn<T>(busy: { value: boolean }, answer: Promise<T>): Promise<T> {
  onReturnWithout(answer, () => {
    busy.value = false
  })
  return answer
}

export function dial(number: string) {
  location.href = `tel:${number}`
}
