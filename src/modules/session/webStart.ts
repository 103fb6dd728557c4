import { insideApp } from '@/platform/webView'
import { $http, apis } from '@/request/api'
import { storage } from '@/runtime/storage'
import { parseQuery } from '@/runtime/url'
import { storedUser, type UserRecord } from './session'

/** A link from the app ends with the session of its user: "&code=qadu", the token, and on some links more of the user. */
function sessionOf(address: string) {
  const start = address.search(/[?&]code=qadu/)
  if (start < 0) return undefined
  const { code, id, nickname, avatar } = parseQuery(address.slice(start))
  return { token: code!.slice('qadu'.length), id: Number(id) || undefined, nickname, avatar }
}

function takeSession() {
  const carried = sessionOf(location.hash)
  if (!carried) return
  const { token } = carried
  const stored = storedUser()
  // An address outlives its session: a reload must not bring back who was signed in before.
  const takenBefore = token === storage.get('taken_token')
  const isSame = stored && (stored.token === token || takenBefore)
  const changes = !isSame && (!!token || insideApp())
  // Nothing that the pages kept for one user meets the next.
  if (stored && changes) storage.clear()
  storage.set('taken_token', token)
  if (token && changes) storage.set('user', carried)
}

async function completeUser(token: string) {
  const res = await $http<{ info: UserRecord }>(apis.centerMain, {}, { quiet: true })
  const user = storedUser()
  if (res?.code !== 1 || user?.token !== token) return
  const { id, nickname, avatar } = res.data.info
  storage.set('user', { ...user, id, nickname, avatar })
}

/** The web edition's start: whoever opens it from the app is signed in there. */
export function startSession() {
  takeSession()
  const user = storedUser()
  if (user && !(user.id && user.nickname)) completeUser(user.token)
}
