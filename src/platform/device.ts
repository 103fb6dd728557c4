import { appConfig } from '@/config/appConfig'
import { after } from '@/utils/clock'
import { fromPhone, phoneHost } from './host'

/** iPads say that they are Macs, but Macs have no touch screen. */
const isApple = () =>
  /iPhone|iPad|iPod/.test(navigator.userAgent) ||
  (navigator.userAgent.includes('Macintosh') && navigator.maxTouchPoints > 1)

/** "android" or "ios"; anything else counts as Android. */
export const platform = (): 'android' | 'ios' => phoneHost().system ?? (isApple() ? 'ios' : 'android')

/** The main number of the system's version, like 17 for "17.4". 0 if it is unknown. */
export function systemVersion(): number {
  const version =
    phoneHost().systemVersion ?? navigator.userAgent.match(/(?:OS |Macintosh.*Version\/)(\d+)[_.]/)?.[1]
  return Number.parseInt(version ?? '', 10) || 0
}

/** The name of the running version: that of the downloaded resources if they are newer than the installed app. */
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

/** Runs `fn` each time the app comes back to the foreground. */
export function onForeground(fn: () => void): () => void {
  const changed = () => document.visibilityState === 'visible' && fn()
  document.addEventListener('visibilitychange', changed)
  return () => document.removeEventListener('visibilitychange', changed)
}

/**
 * Some apps only lie over ours and don't hide it, so we aren't told when they close. If the user taps our app after
 * this many ms, the other app must have closed.
 */
const coverTime = 3000

/**
 * Runs `fn` if the user comes back from another app, like a payment app, and its `answer` still doesn't come. Returns a
 * function that ends the wait.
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
 * For a button that waits for another app. If the user comes back without an answer from there, the button can be
 * tapped again. A late answer still counts.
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
