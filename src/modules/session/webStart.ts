import { isFramed } from '@/config/edition'
import { askForUser } from '@/platform/webView'
import { $quiet, apis, recordOf } from '@/request/api'
import { insteadOfSignIn, missingByCode } from '@/request/blocked'
import { forgetOthers, storedToken } from '@/request/session'
import { onStored, standAlone, storage } from '@/runtime/storage'
import { sessionIn, withoutSession } from '@/runtime/url'
import { after, within } from '@/utils/clock'
import { becomeUserOf, storedUser, type UserRecord, userCompletions } from './user'

/** Removes the session from the address, so that nobody gets it by copying the link or going back to it. */
function clearAddress() {
  const { pathname, search, hash } = location
  const address = pathname + withoutSession(search) + withoutSession(hash)
  if (address !== pathname + search + hash) history.replaceState(history.state, '', address)
}

/**
 * Signs in with the session that a link contains. Anyone can send such a link. So if a user is already signed in, the
 * link only takes effect if their own session has expired.
 */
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
  // Asks the server now whether the user's own session has expired. If it hasn't, the session from the opened link is
  // forgotten: otherwise, a stranger's link could still sign this tab in later, when the user's own session expires.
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
  // The app hasn't answered. So the frame around this page may belong to another site that wants to trick the user into
  // tapping. To be safe, the page starts without a signed-in user. But the app may only have been busy: if it answers
  // later, the page reloads.
  standAlone(true)
  asked.then(() => location.reload())
}

/**
 * Finds the user when the web edition starts. In the app's frame, that is the app's user. In a browser, it is the
 * stored user or, if there is none, the user whose session a link carries.
 */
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

/**
 * Reloads the page when the user has signed out in another window, or somebody else has signed in there. The returned
 * function stops this.
 */
export function followOtherWindows(): () => void {
  let token = storedToken()
  const check = () => token !== storedToken() && location.reload()
  const stop = onStored('user', isElsewhere => {
    if (!isElsewhere) token = storedToken()
    // When another window stores the user, it first deletes the old record from the browser's storage, then writes the
    // new one. The check waits until both have happened.
    else after(100, check)
  })
  // When the user goes back, the browser may show a page that it kept in memory. Such a page doesn't know yet whether
  // the user has signed out meanwhile, or somebody else has signed in.
  addEventListener('pageshow', check)
  return () => {
    stop()
    removeEventListener('pageshow', check)
  }
}
