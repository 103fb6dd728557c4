import { shallowRef } from 'vue'
import { appConfig } from '@/config/appConfig'
import { insideApp, tellMobile } from '@/platform/webView'
import { userChanged } from '@/request/lacks'
import { endSession, forgetOthers, wayBack } from '@/request/session'
import { toast } from '@/runtime/feedback'
import type { Page } from '@/runtime/page'
import { pages, relaunch } from '@/runtime/stack'
import { storage } from '@/runtime/storage'
import { after } from '@/utils/clock'
import { withNumbers } from '@/utils/numbers'
import { forgetInviters } from './inviters'

export { rememberRoute } from '@/request/lacks'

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
  return withNumbers(storage.get<{ token: string } & Partial<UserRecord>>('user'), ['token'])
}

export const goHome = () => relaunch(`/${appConfig.entryPage}`)

/**
 * Signs in as the user of an answer, and goes on once the message could be read; whoever has left the page `from` by
 * then stays where they are. An answer without a user changes nothing, and gives false.
 */
export function signInAs(
  info: UserRecord | undefined,
  text: string,
  { wait = 1000, mask, from, go }: { wait?: number; mask?: boolean; from?: Page; go: () => void },
): boolean {
  const goOn = () => {
    if (!from || pages().includes(from)) go()
  }
  if (!info?.token) {
    toast('登录失败')
    return false
  }
  endSession()
  forgetOthers(info.id)
  forgetInviters()
  storage.set('user', info)
  if (insideApp()) tellMobile(info.id, info.mobile)
  userChanged()
  toast(text, { mask })
  if (wait) after(wait, goOn)
  else goOn()
  return true
}

/** A number that was bound in a web page. */
export function learnMobile(id: number, mobile: string) {
  const user = storedUser()
  if (user && Number(id) === user.id && mobile) storage.set('user', { ...user, mobile })
}

/** Goes on at the remembered route, else on the home tab. */
export function returnToRoute() {
  const route = wayBack.take()
  if (!route || !relaunch(route)) goHome()
}
