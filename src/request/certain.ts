import { briefly } from '@/utils/clock'
import { $http, $quiet, type Http, refused, type ServerAnswer } from './api'
import { type Fields, type Options, shownFailure, withdrawFailure } from './core'

/**
 * For actions that the server accepts only once, like cancelling an order. If its answer is lost, the action may still
 * have been done, and a second try would be refused. So after a lost answer, and after a refusal that follows one,
 * `look` quietly loads the true state and shows it, but leaves alone what the user has typed or opened. `isDone` then
 * tells from that state whether the action was done: if so, the dialog about the network failure closes. Without
 * `isDone` the dialog stays. Both functions are given `about`, which says what the action concerns.
 */
export function makeCertain<About extends unknown[]>(
  look: (request: Http, ...about: About) => unknown,
  isDone: (...about: About) => boolean = () => false,
) {
  let isUnsure = false

  return async <T>(request: Promise<ServerAnswer<T>>, ...about: About): Promise<ServerAnswer<T>> => {
    const res = await request
    const wasUnsure = isUnsure
    isUnsure = res?.code === undefined
    if (!isUnsure && !(wasUnsure && refused(res))) return res
    const failure = isUnsure ? shownFailure() : undefined
    const looked = Promise.resolve(look($quiet, ...about))
    await briefly(looked.then(() => failure && isDone(...about) && withdrawFailure(failure)))
    return res
  }
}

/**
 * For actions that the server repeats as often as it is asked, like publishing a text. After a lost answer, `find`
 * quietly looks for a result that wasn't there before, so that the user doesn't publish the text twice. If `find` gives
 * nothing, the action counts as not done, and the next tap sends it again.
 */
export async function postOrFind<T>(
  path: string,
  fields: Fields,
  find?: (request: Http) => Promise<T | undefined>,
  options: Options = {},
): Promise<ServerAnswer<T>> {
  const res = await $http<T>(path, fields, { ...options, type: 'post' })
  if (res?.code !== undefined || !find) return res
  const data = await briefly(find($quiet))
  if (data === undefined) return res
  withdrawFailure()
  return { code: 1, msg: '', data }
}
