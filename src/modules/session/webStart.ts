import { isFramed } from '@/config/edition'
import { askForUser } from '@/platform/webView'
import { $quiet, apis, recordOf } from '@/request/api'
import { insteadOfSignIn, missingByCode } from '@/request/blocked'
import { forgetOthers, storedToken } from '@/request/session'
import { onStored, standAlone, storage } from '@/runtime/storage'
import { sessionIn, withoutSession } from '@/runtime/url'
import { after, within } from '@/utils/clock'
import { becomeUserOf, storedUser, type UserRecord, userCompletions } from './user'

/** Whoever copies the address, or goes back to it, gets no session. */
function clearAddress() {
  const { pathname, search, hash } = location
  const address = pathname + withoutSession(search) + withoutSession(hash)
  if (address !== pathname + search + hash) history.replaceState(history.state, '', address)
}

/** Anyone can send a link: it never replaces the signed-in user, unless their session has ended by now. */
async function takeLinked() {
  const { token, nickname, avatar } = sessionIn(location.hash) ?? {}
  if (!token) return
  const told = { token, ...(nickname && { nickname }), ...(avatar && { avatar }) }
  const enter = () => storage.set('user', { ...storedUser(), ...told })
  const known = storedToken()
  if (!known || known === token) return enter()
  const forgetLinked = insteadOfSignIn(() => {
    enter()
    location.reload()
  })
  // Otherwise a stranger's link would sign this tab in much later, when the user's own session ends.
  const res = await $quiet(apis.centerMain)
  if (missingByCode[res?.code ?? 0] !== 'user') forgetLinked()
}

async function completeUser(token: string) {
  const res = await $quiet<{ info: UserRecord }>(apis.centerMain)
  const user = storedUser()
  const info = recordOf(res)?.info
  if (!info?.id || user?.token !== token) return
  const { id, nickname, avatar } = info
  forgetOthers(id)
  storage.set('user', { ...user, id, nickname, avatar })
  userCompletions.value++
}

async function joinUserOfApp() {
  const asked = askForUser().then(told => {
    if (told.pages) history.replaceState(told.pages, '')
    return told
  })
  const told = await within(2000, asked)
  if (told) return becomeUserOf(told)
  // Another site has framed this page, and could lead its user's hand. Or the app was busy, and answers yet.
  standAlone(true)
  asked.then(() => location.reload())
}

/** The web edition's start: in a frame it has the app's user, or none; elsewhere a link may bring one. */
export async function startSession() {
  if (isFramed()) {
    clearAddress()
    return joinUserOfApp()
  }
  takeLinked()
  clearAddress()
  const user = storedUser()
  if (user && !(user.id && user.nickname)) completeUser(user.token)
}

/** Begins anew when another window has signed the user out, or somebody else in. The result ends that. */
export function followOtherWindows(): () => void {
  let token = storedToken()
  const check = () => token !== storedToken() && location.reload()
  const stop = onStored('user', isElsewhere => {
    if (!isElsewhere) token = storedToken()
    // A new record comes in two steps.
    else after(100, check)
  })
  // The browser has put this page away, and brings it back as it was: it has heard of nothing.
  addEventListener('pageshow', check)
  return () => {
    stop()
    removeEventListener('pageshow', check)
  }
}
