import { appConfig } from '@/config/appConfig'
import { userChanged } from '@/request/session'
import { toast } from '@/runtime/feedback'
import { afterwards, relaunch } from '@/runtime/stack'
import { storage } from '@/runtime/storage'

export { rememberRoute } from '@/request/session'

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

/** A web page may know little more than the token of its user. */
export const storedUser = () => storage.get<{ token: string } & Partial<UserRecord>>('user')

export const goHome = () => relaunch(`/${appConfig.entryPage}`)

/** Signs in as the user of an answer, and goes on once the message could be read. */
export function enterAs(
  info: UserRecord,
  text: string,
  { wait = 1000, mask, go }: { wait?: number; mask?: boolean; go: () => void },
) {
  storage.set('user', info)
  userChanged()
  if (text) toast(text, { mask })
  if (wait) afterwards(wait, go)
  else go()
}

/** Goes on at the remembered route, else on the home tab. */
export function returnRoute() {
  const route = storage.get<string>('page')
  if (!route || !relaunch(route)) goHome()
}
