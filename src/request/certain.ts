import { quietly } from '@/runtime/quiet'
import { within } from '@/utils/clock'
import { $http, refused, type ServerAnswer } from './api'
import { type Fields, type Options, withdrawFailure } from './core'
import { storedToken } from './session'

/** How long an action waits for the true state, in ms. What comes later is shown all the same. */
const patience = 5000

/**
 * For what can be done once: the server may have done it though its answer was lost, and refuses the next try then. So
 * after no answer, and after a refusal that follows one, `look` asks quietly for the true state and shows it. It leaves
 * alone what the user has typed or opened. It hears what the action is `about`, if that is given.
 */
export function makeCertain<About extends unknown[]>(look: (...about: About) => unknown) {
  let isUnsure = false

  return async <T>(request: Promise<ServerAnswer<T>>, ...about: About): Promise<ServerAnswer<T>> => {
    const res = await request
    const wasUnsure = isUnsure
    isUnsure = res?.code === undefined
    if (isUnsure || (wasUnsure && refused(res)))
      await within(patience, Promise.resolve(quietly(() => look(...about))))
    return res
  }
}

/** What a lost answer said. null: the server never heard of the request. Nothing: that can't be told yet. */
type Recovery<T> = () => Promise<T | null | undefined>

/**
 * For what the server does as often as it is asked, like publishing a text: the result posts something. After no answer,
 * `recover` asks the server what came of it, and gives that as the answer. The next try asks again before it sends
 * anything, so that what is there already isn't sent twice.
 */
export function makeOnce() {
  const unsure = new Map<string, Recovery<any>>()

  return async <T>(
    path: string,
    fields: Fields,
    recover: Recovery<T>,
    options: Options = {},
  ): Promise<ServerAnswer<T>> => {
    const key = JSON.stringify([storedToken(), path, fields])
    const found = (data: T): ServerAnswer<T> => {
      unsure.delete(key)
      withdrawFailure()
      return { code: 1, msg: '', data }
    }

    // That of the first try knows best what there was before it.
    const ask: Recovery<T> = unsure.get(key) ?? recover
    if (unsure.has(key)) {
      const data = await ask()
      if (data === undefined) return undefined
      if (data !== null) return found(data)
    }
    const res = await $http<T>(path, fields, { ...options, type: 'post' })
    if (res?.code !== undefined) {
      unsure.delete(key)
      return res
    }
    unsure.set(key, ask)
    const data = await within(patience, quietly(ask))
    return data === undefined || data === null ? res : found(data)
  }
}
