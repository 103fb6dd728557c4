import { edition } from '@/config/edition'
import { askForSignIn, insideApp } from '@/platform/webView'
import { msg } from '@/runtime/feedback'
import { push, relaunch, replace, topPage } from '@/runtime/stack'
import { storage } from '@/runtime/storage'
import { after } from '@/utils/clock'

/** The signed-in user's token; read at each call. */
export const storedToken = () => storage.get<{ token?: string }>('user')?.token

const isOnTop = (url: string) => topPage()?.url.startsWith(url) ?? false

const signInPage = '/pages/login/login'
const phonePage = '/pages/bindPhone/bindPhone'
const subjectPage = '/pages/project/project'

let version = 0

/** A phone number was bound or a subject chosen: answers to earlier requests say nothing about the user any more. */
export const userChanged = () => {
  version++
}

/** Rises with each change of the user. */
export const userVersion = () => version

/** Opens the sign-in page, once for any number of answers that ask for it. */
export function openSignIn() {
  if (insideApp()) askForSignIn()
  else if (!isOnTop(signInPage)) push(signInPage)
}

/** While nobody is signed in: the id of the last user, whose data the pages still keep on the device. */
const ownerKey = 'last_user'

/** Ends the session. What the pages keep waits for its user to come back. */
export function endSession() {
  const id = storage.get<{ id?: number }>('user')?.id
  if (id) storage.set(ownerKey, id)
  storage.remove('user')
}

/** The user of this id comes: what the pages kept for another one goes. The way through the sign-in stays. */
export function forgetOthers(id: number) {
  const owner = storage.get<number>(ownerKey)
  storage.remove(ownerKey)
  if (!owner || Number(owner) === Number(id)) return
  const way = ['page', 'taken_token'].map(key => [key, storage.get(key)] as const)
  storage.clear()
  for (const [key, value] of way) storage.set(key, value)
}

/** `token`: what the refused request was sent with. An old one says nothing of who has signed in since. */
export function signedOut(token: string | undefined) {
  if (token !== storedToken()) return
  endSession()
  openSignIn()
}

/** Web pages are where their visitor goes on after binding a phone number or choosing a subject. */
export function rememberRoute() {
  if (edition() === 'web' && ![signInPage, phonePage, subjectPage].some(isOnTop))
    storage.set('page', topPage()?.url)
}

export function phoneMissing() {
  if (isOnTop(phonePage)) return
  rememberRoute()
  relaunch(phonePage)
}

/** The message can be read, then the subject page opens. */
let subjectPageDue = false
let versionWithoutSubject = 0

export function subjectMissing() {
  msg('您还未选择科目！')
  versionWithoutSubject = version
  if (subjectPageDue) return
  subjectPageDue = true
  after(1500, () => {
    subjectPageDue = false
    if (versionWithoutSubject !== version || isOnTop(subjectPage)) return
    rememberRoute()
    replace(subjectPage)
  })
}
