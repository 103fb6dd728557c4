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
  /** the study group; 0 or empty: none */
  xzid: number
}

/** Rises when a web page has learned the rest about its user. */
export const userCompletions = shallowRef(0)

/** A web page may know little more than the token of its user. */
export const storedUser = () => {
  // Read, so that whatever shows the user is drawn again.
  void userCompletions.value
  return withNumbers(withoutGaps(storage.get<{ token: string } & Partial<UserRecord>>('user')), ['token'])
}

export const goHome = () => relaunch(`/${appConfig.entryPage}`)

/** Who is signed in here, for the other side of a web page's frame. */
export const userHere = (): AppUser => ({ user: storage.get('user'), last: storage.get(lastUserKey) })

/** The app takes over whom its web page has signed in or out. */
export function tellApp() {
  if (insideApp()) tellNewUser(userHere())
}

/** Takes over the user of the other side. */
export function becomeUserOf({ user, last }: AppUser) {
  const stored = storedUser()
  if (stored && stored.token !== user?.token) {
    // Nobody knows yet whose things the pages have kept.
    if (!stored.id) clearDevice()
    endSession()
  }
  if (user) {
    forgetOthers(user.id)
    storage.set('user', user)
  }
  // Nothing is kept for who has signed out.
  else if (storage.get(lastUserKey) !== last) {
    clearDevice()
    storage.set(lastUserKey, last)
  }
}

/**
 * Signs in as the user of an answer, and goes on once the message could be read; whoever has left the page `from` by
 * then stays where they are, and sees what is theirs. An answer without a user changes nothing, and gives false.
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

/** Goes on at the remembered route, else on the home tab. */
export function returnToRoute() {
  const route = wayBack.take()
  if (!route || !relaunch(route)) goHome()
}
