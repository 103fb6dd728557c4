import { shallowRef } from 'vue'
import { appConfig } from '@/config/appConfig'
import { insideApp } from '@/config/edition'
import { type AppUser, tellNewUser } from '@/platform/webView'
import { userChanged } from '@/request/blocked'
import { withdrawFailure } from '@/request/core'
import { clearDevice, lastUserKey } from '@/request/leftovers'
import { endSession, forgetOthers, wayBack } from '@/request/session'
import { toast } from '@/runtime/feedback'
import type { Page } from '@/runtime/page'
import { pages, relaunch, renewPages } from '@/runtime/stack'
import { storage } from '@/runtime/storage'
import { renewScreen } from '@/runtime/visits'
import { after } from '@/utils/clock'
import { withNumbers } from '@/utils/numbers'
import { withoutGaps } from '@/utils/shapes'
import { forgetInviters } from './inviters'
import { newIdentity } from './newIdentity'

export { rememberRoute } from '@/request/blocked'

/** The signed-in user, stored whole as the server sends it. */
export interface UserRecord {
  token: string
  id: number
  nickname: string
  avatar: string
  mobile: string
  level: number
  /** The id of the user's study group. 0 or empty if they have none. */
  xzid: number
}

/**
 * Goes up by one when the web edition has loaded missing fields of the signed-in user, like the name. Templates that
 * call `storedUser` then render again.
 */
export const userCompletions = shallowRef(0)

/** The signed-in user. After a sign-in by a link, maybe only the token is known, and other fields are missing. */
export const storedUser = () => {
  // This counter rises when missing fields of the user, like the name, have been loaded. Because it is read here, Vue
  // then updates all templates and computed values that call this function.
  void userCompletions.value
  return withNumbers(withoutGaps(storage.get<{ token: string } & Partial<UserRecord>>('user')), ['token'])
}

export const goHome = () => relaunch(`/${appConfig.entryPage}`)

/** The signed-in user as a message, which the app and the web page in its frame send to each other. */
export const userHere = (): AppUser => ({ user: storage.get('user'), last: storage.get(lastUserKey) })

/** Called after a sign-in or sign-out. If this is a web page inside the app, the app then signs in or out, too. */
export function tellApp() {
  if (insideApp()) tellNewUser(userHere())
}

/**
 * Keeps the app and the web page in its frame signed in as the same user. When one of them has sent its `user`, the
 * other calls this and becomes that user. If there is no `user`, it signs out.
 */
export function becomeUserOf({ user, last }: AppUser) {
  const stored = storedUser()
  if (stored && stored.token !== user?.token) {
    // If the user's id is unknown, nobody could tell later whose data is on the device. So the data is deleted.
    if (!stored.id) clearDevice()
    endSession()
  }
  if (user) {
    forgetOthers(user.id)
    storage.set('user', user)
  }
  // The app and the web page in it tell each other who is signed in. Here, the other side has said that nobody is. If
  // the user's session has expired there, `last` is still the user's id, and the data stored on this side stays for
  // their next sign-in. If they have signed out there, `last` is missing, and the data is deleted on this side, too.
  else if (storage.get(lastUserKey) !== last) {
    clearDevice()
    storage.set(lastUserKey, last)
  }
}

/**
 * Signs in as `info`, the user in the server's answer, and shows the message `text`. After `wait` ms, in which the user
 * can read it, `go` opens the next page. If the user has left the page `from` by then, the open pages load anew
 * instead. If the answer holds no user, this returns false, and whoever was signed in before stays signed in.
 */
export function signInAs(
  info: UserRecord | undefined,
  text: string,
  { wait = 1000, mask, from, go }: { wait?: number; mask?: boolean; from?: Page; go: () => void },
): boolean {
  const goOn = () => {
    if (!from || pages().includes(from)) return go()
    renewPages()
    renewScreen()
  }
  if (!info?.token) {
    toast('登录失败')
    return false
  }
  endSession()
  forgetOthers(info.id)
  forgetInviters()
  newIdentity.forget()
  storage.set('user', info)
  tellApp()
  userChanged()
  withdrawFailure()
  toast(text, { mask })
  if (wait) after(wait, goOn)
  else goOn()
  return true
}

/** Opens the page that was remembered before the sign-in, or the home tab if there is no such page. */
export function returnToRoute() {
  const route = wayBack.take()
  if (!route || !relaunch(route)) goHome()
}
