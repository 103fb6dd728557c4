import { $along, type Http } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { storedToken } from '@/request/session'

const $asUser: Http = (path, fields, options, base) =>
  $along(path, fields, { ...options, tellsRefusal: true }, base)

/**
 * For a request that cancels an account. If its answer is lost, `look` finds out whether the account is gone: it sends
 * another request as the user. For a cancelled account, the server refuses this request, and the sign-in page opens.
 */
export const certainOfAccount = (look: (request: Http) => unknown) =>
  makeCertain(
    () => look($asUser),
    () => !storedToken(),
  )
