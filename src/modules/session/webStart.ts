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
 * Signs in with the session in a link. Anyone can send a link, so it never replaces a signed-in user, unless their own
 * session has expired.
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
  // Checks the user's own session now. Otherwise a stranger's link would sign this tab in when that session ends later.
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
  // The app hasn't answered. So the frame may belong to another site that wants to trick the user into tapping, and
  // nobody is signed in here. But the app may only have been busy: if it answers later, the page reloads.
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
 * Reloads the page when the user has signed out in another window, or somebody else has signed in there. Call the
 * result to stop that.
 */
export function followOtherWindows(): () => void {
  let token = storedToken()
  const check = () => token !== storedToken() && location.reload()
  const stop = onStored('user', isElsewhere => {
    if (!isElsewhere) token = storedToken()
    // The other window first deletes the old record, then stores the new one. So this waits for both.
    else after(100, check)
  })
  // A page that the browser kept and now shows again has missed what other windows changed meanwhile.
  addEventListener('pageshow', check)
  return () => {
    stop()
    removeEventListener('pageshow', check)
  }
}
