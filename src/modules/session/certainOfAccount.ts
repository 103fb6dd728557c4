import { $along, type Http } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { storedToken } from '@/request/session'

const $asUser: Http = (path, fields, options, base) =>
  $along(path, fields, { ...options, tellsRefusal: true }, base)

/**
 * For cancelling an account. If the server's answer is lost, `look` sends another request with the user's session. If
 * the account is gone, the server refuses that request, and the sign-in page opens.
 */
export const certainOfAccount = (look: (request: Http) => unknown) =>
  makeCertain(
    () => look($asUser),
    () => !storedToken(),
  )
