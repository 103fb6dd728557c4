import { edition } from '@/config/edition'
import { askForSignIn, insideApp } from '@/platform/webView'
import { msg } from '@/runtime/feedback'
import { afterwards, push, relaunch, replace, topPage } from '@/runtime/stack'
import { storage } from '@/runtime/storage'

/** The signed-in user's token; read at each call. */
export const storedToken = () => storage.get<{ token?: string }>('user')?.token

const isOnTop = (url: string) => topPage()?.url.startsWith(url) ?? false

const login = '/pages/login/login'
const bindPhone = '/pages/bindPhone/bindPhone'
const project = '/pages/project/project'

let changes = 0

/** A phone number was bound or a subject chosen: what was asked before says nothing about the user any more. */
export const userChanged = () => {
  changes++
}

export const userChanges = () => changes

/** Opens the sign-in page, once for any number of answers that ask for it. */
export function indexLogin() {
  if (insideApp()) askForSignIn()
  else if (!isOnTop(login)) push(login)
}

/** `token`: what the refused request was sent with. An old one says nothing of who has signed in since. */
export function signedOut(token: string | undefined) {
  if (token !== storedToken()) return
  storage.remove('user')
  indexLogin()
}

/** Web pages are where their visitor goes on after binding a phone number or choosing a subject. */
export function rememberRoute() {
  if (edition() === 'web' && ![login, bindPhone, project].some(isOnTop)) storage.set('page', topPage()?.url)
}

export function phoneMissing() {
  if (isOnTop(bindPhone)) return
  rememberRoute()
  relaunch(bindPhone)
}

let subjectWaits = false

export function subjectMissing() {
  msg('您还未选择科目！')
  if (subjectWaits) return
  subjectWaits = true
  afterwards(1500, () => {
    subjectWaits = false
    if (isOnTop(project)) return
    rememberRoute()
    replace(project)
  })
}
