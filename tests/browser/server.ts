import { afterAll, inject } from 'vitest'
import { openSample } from '../../server/serve'

// Each test file that imports it has a sample server of its own: nobody else buys, answers or signs in there.

const { origin, close } = await openSample({ root: inject('root') })
afterAll(close)

export { origin }

/** Sets what a path answers the next time. */
export const answerNext = (path: string, answer: object) =>
  fetch(`${origin}/__next`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ path, answer }),
  })

/** How many times a path has been asked for. */
export async function timesAsked(path: string) {
  const calls: { path: string }[] = await (await fetch(`${origin}/__log`)).json()
  return calls.filter(call => call.path === path).length
}
