import { insideApp } from '@/platform/webView'
import { $http, apis, recordOf } from '@/request/api'
import { forgetOthers } from '@/request/session'
import { storage } from '@/runtime/storage'
import { parseQuery } from '@/runtime/url'
import { storedUser, type UserRecord, userCompletions } from './user'

/** A link from the app ends with the session of its user: "&code=qadu", the token, and on some links more of the user. */
function sessionOf(address: string) {
  const start = address.search(/[?&]code=qadu/)
  if (start < 0) return undefined
  const { code, id, nickname, avatar } = parseQuery(address.slice(start))
  return {
    token: code!.slice('qadu'.length),
    ...(Number(id) && { id: Number(id) }),
    ...(nickname && { nickname }),
    ...(avatar && { avatar }),
  }
}

function takeSession() {
  const carried = sessionOf(location.hash)
  if (!carried) return
  const { token } = carried
  const stored = storedUser()
  if (stored?.token === token) {
    storage.set('taken_token', token)
    storage.set('user', { ...stored, ...carried })
    return
  }
  // An address outlives its session: a reload must not bring back who was signed in before.
  if (stored && token === storage.get('taken_token')) return
  // Anyone can send a link: outside the app, none takes the place of who is signed in.
  if (!insideApp() && (stored || !token)) return
  // Nothing that the pages kept for one user meets the next.
  if (stored) storage.clear()
  storage.set('taken_token', token)
  if (carried.id) forgetOthers(carried.id)
  if (token) storage.set('user', carried)
}

async function completeUser(token: string) {
  const res = await $http<{ info: UserRecord }>(apis.centerMain, {}, { quiet: true })
  const user = storedUser()
  const info = recordOf(res)?.info
  if (!info?.id || user?.token !== token) return
  const { id, nickname, avatar } = info
  forgetOthers(id)
  storage.set('user', { ...user, id, nickname, avatar })
  userCompletions.value++
}

/** The web edition's start: whoever opens it from the app is signed in there. */
export function startSession() {
  takeSession()
  const user = storedUser()
  // Name and picture are changed in the app, and few of its links carry them.
  if (user && (insideApp() || !(user.id && user.nickname))) completeUser(user.token)
}
