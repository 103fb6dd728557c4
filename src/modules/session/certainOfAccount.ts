import { $along, type Http } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { storedToken } from '@/request/session'

const $asUser: Http = (path, fields, options, base) =>
  $along(path, fields, { ...options, tellsRefusal: true }, base)

/** For cancelling an account, with which its session ends: without an answer that said so, `look` leads to the sign-in. */
export const certainOfAccount = (look: (request: Http) => unknown) =>
  makeCertain(
    () => look($asUser),
    () => !storedToken(),
  )
