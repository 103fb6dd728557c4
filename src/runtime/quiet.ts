import { briefly } from '@/utils/clock'

let isOn = false

/** Whether nobody waits for what is asked at this moment: its failure shows nothing and leads nowhere. */
export const isQuiet = () => isOn

/**
 * Runs `ask`, whose requests are quiet: those that it sends at once. Code that sends more of them after an `await` has to
 * look at `isQuiet` before it.
 */
export function quietly<T>(ask: () => T): T {
  const before = isOn
  isOn = true
  try {
    return ask()
  } finally {
    isOn = before
  }
}

/** For what is asked after an `await`: the result runs it as quietly as this moment is. */
export const keepQuiet = () => (isOn ? quietly : <T>(ask: () => T) => ask())

/**
 * `ask` tells whether an answer came; one that can't be read is none. The result asks one time after another until one
 * did: quietly ahead, and again for the tap that needs it. None waits long for the one before it.
 */
export function untilKnown(ask: () => Promise<boolean>) {
  let asked = Promise.resolve(false)
  const tryIt = async () => {
    try {
      return await ask()
    } catch (error) {
      console.error(error)
      return false
    }
  }
  return () => {
    const inKind = keepQuiet()
    asked = briefly(asked).then(isKnown => isKnown || inKind(tryIt))
    return asked
  }
}
