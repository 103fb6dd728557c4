import { setTimeout as wait } from 'node:timers/promises'
import { afterAll, beforeEach, inject } from 'vitest'
import { openSample } from '../../server/serve'

// Each test file that imports this module gets a sample server of its own, so that other files can't change its data.

const { origin, close } = await openSample({ root: inject('root') })
afterAll(close)

export { origin }

// A test that begins in the last minute of a day waits for the next day. Otherwise, the daily practice and the calendars
// could change during the test.
beforeEach(async () => {
  const left = new Date().setHours(24, 0, 0, 0) - Date.now()
  if (left < 60_000) await wait(left)
})

/** Sets what the sample server replies to the next request for a path. */
export const answerNext = (path: string, answer: object) =>
  fetch(`${origin}/__next`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ path, answer }),
  })

/** How many requests for a path the sample server has received. */
export async function timesAsked(path: string) {
  const calls: { path: string }[] = await (await fetch(`${origin}/__log`)).json()
  return calls.filter(call => call.path === path).length
}
