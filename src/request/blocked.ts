import { computed, shallowRef, watch } from 'vue'
import { edition } from '@/config/edition'
import { msg } from '@/runtime/feedback'
import type { Page } from '@/runtime/page'
import { pages, relaunch, replace, topPage } from '@/runtime/stack'
import { after } from '@/utils/clock'
import { endSession, isOnTop, openSignIn, signInPage, storedToken, wayBack } from './session'

const phonePage = '/pages/bindPhone/bindPhone'
const subjectPage = '/pages/project/project'
const remedies = [signInPage, phonePage, subjectPage]

/**
 * Tells the user what to do to see missing content, like "登录后查看" ("sign in to see this"). Undefined if the user can't
 * do anything about it.
 */
const blockedReason = shallowRef<string>()

/** Shown in place of content that couldn't be loaded. A tap on this text loads the content again. */
export const retryText = computed(() => blockedReason.value ?? '加载失败，点击重试')

let version = 0

// The server may answer that the user must first sign in, bind a phone number or choose a subject. The app then opens
// the page for that, but only if the page that sent the request is still on top, and only once per tap. Otherwise, a
// user who comes back without having signed in would be sent to the sign-in page again by each request that a page
// sends by itself.

let taps = 0
/**
 * The number of the last tap that is used up: until the next tap, no request opens the page where the user signs in,
 * binds a phone number or chooses a subject. Otherwise this page would open again and again.
 */
let spent = 0

const tapped = () => {
  taps++
}

/**
 * Starts counting the user's taps. Opening the app or a link counts as the first one. The returned function stops the
 * counting.
 */
export function startTaps(): () => void {
  taps = 1
  spent = 0
  let before: Page[] = []
  let knownVersion = version
  const stopWatching = watch(
    () => [...pages()],
    now => {
      // If the user has gone back, or has left the sign-in page or a similar one without doing what it asks, no such
      // page opens again before the next tap.
      const isBack = now.every((page, place) => page === before[place])
      const wasInVain = remedies.includes(`/${before.at(-1)?.route}`) && version === knownVersion
      if (isBack || wasInVain) spent = taps
      before = now
      knownVersion = version
    },
  )
  const kinds = ['click', 'keydown']
  for (const kind of kinds) addEventListener(kind, tapped, true)
  return () => {
    stopWatching()
    for (const kind of kinds) removeEventListener(kind, tapped, true)
  }
}

/**
 * What was true when a request was sent. By the time the server answers, another user may have signed in, or another
 * page may be open.
 */
interface Sender {
  token: string | undefined
  version: number
  page: Page | undefined
  tap: number
}

export const sender = (): Sender => ({ token: storedToken(), version, page: topPage(), tap: taps })

function mayLead({ page, tap }: Sender): boolean {
  if (page !== topPage() || tap <= spent) return false
  spent = taps
  return true
}

/**
 * Call this when the user has signed in, bound a phone number or chosen a subject. The server may still refuse requests
 * that were sent before, when the number or subject was missing. After this call, such a refusal no longer opens the
 * page where the user can add it.
 */
export function userChanged() {
  version++
  taps++
  blockedReason.value = undefined
}

let successor: { after?: string; enter: () => void } | undefined

/**
 * Prepares for the case that the server refuses the session that is stored now. The sign-in page then doesn't open:
 * `enter` is called instead and signs in another user. The returned function cancels this.
 */
export function insteadOfSignIn(enter: () => void): () => void {
  successor = { after: storedToken(), enter }
  return () => {
    successor = undefined
  }
}

/**
 * Ends the session that the server has refused, and opens the sign-in page. `token` is the session with which the
 * refused request was sent. If another user has signed in since then, nothing happens. With `from`, the sign-in page
 * opens only if the page that sent the request is still on top, and only once after each tap of the user. Otherwise,
 * users who leave the sign-in page could be sent there again and again.
 */
export function signedOut(token: string | undefined, from?: Sender) {
  if (token !== storedToken()) return
  endSession()
  if (token && token === successor?.after) successor.enter()
  else if (!from || mayLead(from)) openSignIn()
}

/**
 * Remembers the current page, but only in the web edition. The page opens again after the user has signed in, bound a
 * phone number or chosen a subject.
 */
export function rememberRoute() {
  const url = topPage()?.url
  if (url && edition() === 'web' && !remedies.some(isOnTop)) wayBack.store(url)
}

function phoneMissing(from: Sender) {
  if (isOnTop(phonePage) || !mayLead(from)) return
  rememberRoute()
  relaunch(phonePage)
}

/** Opens the subject page after a delay, so that the user can read the message first. */
function subjectMissing(from: Sender) {
  if (!mayLead(from)) return
  msg('您还未选择科目！')
  after(1500, () => {
    if (from.version !== version || from.page !== topPage() || isOnTop(subjectPage)) return
    rememberRoute()
    replace(subjectPage)
  })
}

type Missing = 'user' | 'phone' | 'subject'

/** What the user lacks when the server answers with one of these codes: a session, a phone number or a subject. */
export const missingByCode: Record<number, Missing | undefined> = {
  201: 'user',
  202: 'user',
  203: 'user',
  401: 'user',
  204: 'phone',
  301: 'subject',
}

const reasons: Record<Missing, string> = {
  user: '登录后查看',
  phone: '绑定手机号后查看',
  subject: '选择科目后查看',
}

/**
 * Opens the page where the user can sign in, bind a phone number or choose a subject, if the server's answer asks for
 * that. Each tap can open such a page only once. If it doesn't open, `retryText` says in place of the missing content
 * what the user has to do first. Returns what the user lacks.
 */
export function leadToRemedy(body: { code: number } | undefined, from: Sender): Missing | undefined {
  const missing = body && missingByCode[body.code]
  if (missing || body?.code !== 1) blockedReason.value = missing && reasons[missing]
  if (missing === 'user') signedOut(from.token, from)
  else if (missing && from.version === version) {
    if (missing === 'phone') phoneMissing(from)
    else subjectMissing(from)
  }
  return missing
}
