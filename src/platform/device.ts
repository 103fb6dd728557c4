import { appConfig } from '@/config/appConfig'
import { after } from '@/utils/clock'
import { fromPhone, phoneHost } from './host'

/** Whether this is an iPhone or iPad. An iPad's browser claims to run on a Mac, but Macs have no touch screen. */
const isApple = () =>
  /iPhone|iPad|iPod/.test(navigator.userAgent) ||
  (navigator.userAgent.includes('Macintosh') && navigator.maxTouchPoints > 1)

/** The phone's system. Every device that isn't an iPhone or iPad counts as "android", even a computer. */
export const platform = (): 'android' | 'ios' => phoneHost().system ?? (isApple() ? 'ios' : 'android')

/** The first number of the system's version, like 17 for iOS 17.4, or 0 if the version is unknown. */
export function systemVersion(): number {
  const version =
    phoneHost().systemVersion ?? navigator.userAgent.match(/(?:OS |Macintosh.*Version\/)(\d+)[_.]/)?.[1]
  return Number.parseInt(version ?? '', 10) || 0
}

/**
 * The name of the version that is running. An update may replace only the resources (the app's pages and scripts)
 * without installing the app anew. The name is then that of the new resources.
 */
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

/** Opens the app's page in the phone's app store. Returns false if there is no such store. */
export function openStore(address: string): boolean {
  phoneHost().openStore?.(address)
  return !!phoneHost().openStore
}

/** Returns a function that stops the calls of `fn`. */
export function onForeground(fn: () => void): () => void {
  const changed = () => document.visibilityState === 'visible' && fn()
  document.addEventListener('visibilitychange', changed)
  return () => document.removeEventListener('visibilitychange', changed)
}

/**
 * Some apps that are opened from ours only cover it, and nothing tells us when they close. If the user taps our app
 * again, the other app must have closed. But a tap counts only after this many ms: before that, the other app may not
 * have opened yet.
 */
const coverTime = 3000

/**
 * Runs `fn` if the user comes back from another app, like a payment app, and that app's `answer` is still missing one
 * second later. Returns a function that stops the waiting.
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
 * For a button that is disabled (`busy`) while another app, like WeChat, is open. If the user comes back and the other
 * app hasn't answered, the button can be tapped again. If the answer comes later, it still counts.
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
