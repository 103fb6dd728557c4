import { shallowRef } from 'vue'

/** The one place that asks for time and chance, so that tests can set both. */
export const now = () => Date.now()

/** How far the phone's clock is ahead of the server's, in ms. Nothing: no answer has told. */
const ahead = shallowRef<number>()

export const isTimeKnown = () => ahead.value !== undefined

/** The server's time, as far as its answers have told it. It decides; the phone's clock only shows. */
export const serverNow = () => now() - (ahead.value ?? 0)

/** An answer to what was asked at `askedAt` has come. Its `date` is the server's time in between, in whole seconds. */
export function learnServerTime(date: string | null, askedAt: number) {
  const told = Date.parse(date ?? '')
  if (told) ahead.value = Math.min(now() - told, Math.max(askedAt - told - 1000, ahead.value ?? 0))
}

/** A moment's day in Beijing, at its beginning in the phone's own time: so dates are reckoned and written. */
export function dayInBeijing(moment: number): Date {
  const shifted = new Date(moment + 8 * 3600_000)
  return new Date(shifted.getUTCFullYear(), shifted.getUTCMonth(), shifted.getUTCDate())
}

/** The exams, and all that is counted by days, follow Beijing's time wherever the user is. */
export const today = () => dayInBeijing(serverNow())

export const random = () => Math.random()

/** Runs `fn` once after `ms`; the result cancels it. */
export function after(ms: number, fn: () => void): () => void {
  const timer = setTimeout(fn, ms)
  return () => clearTimeout(timer)
}

/** What `promise` gives, or nothing after `ms`. */
export const within = <T>(ms: number, promise: Promise<T>): Promise<T | undefined> =>
  Promise.race([promise, new Promise<undefined>(resolve => after(ms, () => resolve(undefined)))])

/** The same for what a tap can do without: it waits 5 s at most. What comes later is shown all the same. */
export const briefly = <T>(promise: Promise<T>) => within(5000, promise)

/** Runs `fn` every `ms`; the result ends it. */
export function repeat(ms: number, fn: () => void): () => void {
  const timer = setInterval(fn, ms)
  return () => clearInterval(timer)
}
