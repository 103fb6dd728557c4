import { within } from '@/utils/clock'
import { type Answer, refused } from './api'
import { quietly } from './quiet'

/** How long an action waits for the true state, in ms. What comes later is shown all the same. */
const patience = 5000

/**
 * For what can be done once: the server may have done it though its answer was lost, and refuses the next try then. So
 * after no answer, and after a refusal that follows one, `look` asks quietly for the true state and shows it. It leaves
 * alone what the user has typed or opened. It hears what the action is `about`, if that is given.
 */
export function makeCertain<About extends unknown[]>(look: (...about: About) => unknown) {
  let isUnsure = false

  return async <T>(request: Promise<Answer<T>>, ...about: About): Promise<Answer<T>> => {
    const res = await request
    const wasUnsure = isUnsure
    isUnsure = res?.code === undefined
    if (isUnsure || (wasUnsure && refused(res)))
      await within(patience, Promise.resolve(quietly(() => look(...about))))
    return res
  }
}
