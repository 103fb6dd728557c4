import { briefly } from '@/utils/clock'
import { $http, $quiet, type Http, refused, type ServerAnswer } from './api'
import { type Fields, type Options, shownFailure, withdrawFailure } from './core'

/**
 * For what can be done once: the server may have done it though its answer was lost, and refuses the next try then. So
 * after no answer, and after a refusal that follows one, `look` asks quietly for the true state and shows it. It leaves
 * alone what the user has typed or opened. `isDone` reads from what is known then whether it was done: if so, nobody needs
 * to read of the network any more. Without it, or as long as it isn't known, they do. Both hear what the action is `about`,
 * if that is given.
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
 * For what the server does as often as it is asked, like publishing a text. After a lost answer `find` looks quietly for
 * what came of it: something that wasn't there before. Where it finds nothing, it isn't done, and the next tap sends.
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
