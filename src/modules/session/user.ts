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
  /** The id of the study group; 0 or empty without one. */
  xzid: number
}

/** Goes up by one when the web edition has loaded the missing fields of the user's record, like the name. */
export const userCompletions = shallowRef(0)

/** After a link has signed the user in, only the token is known at first. So all other fields may be missing. */
export const storedUser = () => {
  // Reading the counter makes components that show the user render again once the record is complete.
  void userCompletions.value
  return withNumbers(withoutGaps(storage.get<{ token: string } & Partial<UserRecord>>('user')), ['token'])
}

export const goHome = () => relaunch(`/${appConfig.entryPage}`)

/** The signed-in user, in the form in which the app and the web page in its frame send it to each other. */
export const userHere = (): AppUser => ({ user: storage.get('user'), last: storage.get(lastUserKey) })

/** Called after a sign-in or sign-out. If this is a web page inside the app, the app then signs in or out, too. */
export function tellApp() {
  if (insideApp()) tellNewUser(userHere())
}

/**
 * Keeps the app and the web page in its frame signed in as the same user. Called on one side with the user of the other
 * side. If nobody is signed in there, the user is signed out here, too.
 */
export function becomeUserOf({ user, last }: AppUser) {
  const stored = storedUser()
  if (stored && stored.token !== user?.token) {
    // Without an id, nobody could tell later to whom the data on the device belongs. So it is deleted.
    if (!stored.id) clearDevice()
    endSession()
  }
  if (user) {
    forgetOthers(user.id)
    storage.set('user', user)
  }
  // If the user's session has expired, their data stay on the device for their next sign-in. If they have signed out,
  // the data are deleted.
  else if (storage.get(lastUserKey) !== last) {
    clearDevice()
    storage.set(lastUserKey, last)
  }
}

/**
 * Signs in as `info`, the user in the server's answer, and shows the message `text`. `go` runs after `wait` ms, when
 * the user has read it. If they have left the page `from` by then, the open pages load anew instead. If the answer
 * holds no user, nothing changes and the result is false.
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

/** Opens the page that was remembered before the sign-in or, without one, the home tab. */
export function returnToRoute() {
  const route = wayBack.take()
  if (!route || !relaunch(route)) goHome()
}
