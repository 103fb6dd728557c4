import { briefly } from '@/utils/clock'
import { $http, $quiet, type Http, refused, type ServerAnswer } from './api'
import { type Fields, type Options, shownFailure, withdrawFailure } from './core'

/**
 * For actions that the server accepts only once, like cancelling an order. If the server's answer gets lost,
 * the order may already be cancelled, and the server would then refuse a second try. So after a lost answer, and again
 * after a refused second try, `look` loads the current state in the background and shows it, without changing what the
 * user has typed or opened. If `isDone` then returns true, the action was done, and the dialog about the network
 * failure closes. Without `isDone`, the dialog stays. Both functions get `about`, which says what the action concerns,
 * like the order.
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
 * For actions that the server would do twice if asked twice, like publishing a comment. If the server's response gets
 * lost, `find` checks in the background whether the server has the new comment. It mustn't take an older comment with
 * the same text for the new one. If `find` returns the comment, the action counts as done, so that the user doesn't
 * publish it again. Otherwise the action counts as failed, and the user can try again.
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
