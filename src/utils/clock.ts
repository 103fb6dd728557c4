import { shallowRef } from 'vue'

/** The whole app gets the time and random numbers from this file, so that tests can set both. */
export const now = () => Date.now()

/** How far the phone's clock is ahead of the server's, in ms. Undefined until the server has first sent its time. */
const ahead = shallowRef<number>()

export const isTimeKnown = () => ahead.value !== undefined

/**
 * The server's time, for deadlines, as the phone's clock may be wrong. Until the server has first sent its time, this
 * is the phone's time.
 */
export const serverNow = () => now() - (ahead.value ?? 0)

/**
 * Learns from a server's answer how far the phone's clock is wrong. The server wrote `date`, in whole seconds, at some
 * moment between the sending of the request (`askedAt`, by the phone's clock) and now. This gives a lower and an upper
 * limit for the error. `ahead`, the error known so far, changes only as far as it must to lie between them.
 */
export function learnServerTime(date: string | null, askedAt: number) {
  const told = Date.parse(date ?? '')
  if (told) ahead.value = Math.min(now() - told, Math.max(askedAt - told - 1000, ahead.value ?? 0))
}

/**
 * The date in Beijing at a given moment. The returned `Date` is the midnight at which this date begins in the phone's
 * own time zone, as the app calculates with dates and writes them in local time.
 */
export function dayInBeijing(moment: number): Date {
  const shifted = new Date(moment + 8 * 3600_000)
  return new Date(shifted.getUTCFullYear(), shifted.getUTCMonth(), shifted.getUTCDate())
}

/** Today in Beijing. The exams and everything that is counted by days follow Beijing's time, wherever the user is. */
export const today = () => dayInBeijing(serverNow())

export const random = () => Math.random()

/** Runs `fn` once after `ms`. The returned function cancels that. */
export function after(ms: number, fn: () => void): () => void {
  const timer = setTimeout(fn, ms)
  return () => clearTimeout(timer)
}

/** The result of `promise`, or undefined if it takes longer than `ms`. */
export const within = <T>(ms: number, promise: Promise<T>): Promise<T | undefined> =>
  Promise.race([promise, new Promise<undefined>(resolve => after(ms, () => resolve(undefined)))])

/**
 * Like `within`, with a limit of 5 s: for answers that are useful, but not worth a longer wait. Only the waiting ends
 * then. The request itself goes on, and whatever it does with its answer, like showing new data, still happens.
 */
export const briefly = <T>(promise: Promise<T>) => within(5000, promise)

/** Runs `fn` every `ms`, until the returned function is called. */
export function repeat(ms: number, fn: () => void): () => void {
  const timer = setInterval(fn, ms)
  return () => clearInterval(timer)
}
