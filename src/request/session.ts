import { insideApp } from '@/config/edition'
import { routes } from '@/config/routes'
import { askForSignIn } from '@/platform/webView'
import { push, renewPages, topPage } from '@/runtime/stack'
import { storage } from '@/runtime/storage'
import { splitUrl } from '@/runtime/url'
import { isText } from '@/utils/shapes'
import { clearDevice, lastUserKey, leftover } from './leftovers'

/** The secret text by which the server recognises the signed-in user, or `undefined` for a guest. */
export const storedToken = () => storage.get<{ token?: string }>('user')?.token

export const signInPage = '/pages/login/login'

export const isOnTop = (url: string) => topPage()?.url.startsWith(url) ?? false

/** Opens the sign-in page, unless it is already open: several refused requests may ask for it at once. */
export function openSignIn() {
  if (insideApp()) askForSignIn()
  else if (!isOnTop(signInPage)) push(signInPage)
}

/**
 * Stored in place of the last user's id if they have deleted their account. As nobody has this id, the next sign-in
 * deletes their data from the device, whoever signs in.
 */
const gone = -1

/**
 * Signs the user out. Their data stays on the device in case they sign in again. If their account was deleted
 * (`withAccount`), the next sign-in deletes the data.
 */
export function endSession({ withAccount = false } = {}) {
  const user = storage.get<{ id?: number }>('user')
  if (!user) return
  if (user.id) storage.set(lastUserKey, withAccount ? gone : user.id)
  storage.remove('user')
  renewPages()
}

/**
 * Call this when the user with this id signs in. If somebody else was signed in before, that user's data is deleted
 * from the device.
 */
export function forgetOthers(id: number) {
  const owner = storage.get<number>(lastUserKey)
  storage.remove(lastUserKey)
  if (owner && Number(owner) !== Number(id)) clearDevice()
}

const isPersonal = (url: string) => !!routes.find(({ route }) => `/${route}` === splitUrl(url).path)?.personal

/** The page to return to after signing in, binding a phone number or choosing a subject. */
export const wayBack = leftover('page', isText, { inTab: true, forNext: url => !isPersonal(url) })
