import { shallowRef } from 'vue'

/** All code gets the time and random numbers from here, so that tests can set both. */
export const now = () => Date.now()

/** How far the phone's clock is ahead of the server's, in ms. Undefined until an answer has told the server's time. */
const ahead = shallowRef<number>()

export const isTimeKnown = () => ahead.value !== undefined

/** The server's time, or the phone's until an answer has told it. For deadlines, as the phone's clock may be wrong. */
export const serverNow = () => now() - (ahead.value ?? 0)

/**
 * Learns the server's time from the answer to a request. `askedAt` is when the phone sent the request, `date` the
 * server's time at some moment since then, in whole seconds.
 */
export function learnServerTime(date: string | null, askedAt: number) {
  const told = Date.parse(date ?? '')
  if (told) ahead.value = Math.min(now() - told, Math.max(askedAt - told - 1000, ahead.value ?? 0))
}

/**
 * The day in Beijing at a given moment, as midnight in the phone's own time zone: all dates are calculated and written
 * in this form.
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
 * Like `within`, for answers that a tap can do without: waits 5 s at most. `promise` itself goes on, so a later answer
 * still takes effect.
 */
export const briefly = <T>(promise: Promise<T>) => within(5000, promise)

/** Runs `fn` every `ms`, until the returned function is called. */
export function repeat(ms: number, fn: () => void): () => void {
  const timer = setInterval(fn, ms)
  return () => clearInterval(timer)
}
