/** The one place that asks for time and chance, so that tests can set both. */
export const now = () => Date.now()

export const random = () => Math.random()

/** Runs `fn` once after `ms`; the result cancels it. */
export function after(ms: number, fn: () => void): () => void {
  const timer = setTimeout(fn, ms)
  return () => clearTimeout(timer)
}

/** What `promise` gives, or nothing after `ms`. */
export const within = <T>(ms: number, promise: Promise<T>): Promise<T | undefined> =>
  Promise.race([promise, new Promise<undefined>(resolve => after(ms, () => resolve(undefined)))])

/** Runs `fn` every `ms`; the result ends it. */
export function repeat(ms: number, fn: () => void): () => void {
  const timer = setInterval(fn, ms)
  return () => clearInterval(timer)
}
