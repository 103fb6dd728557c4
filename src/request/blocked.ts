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

/** What keeps the user from seeing something, where they can do something about it. */
const blockedReason = shallowRef<string>()

/** Stands in the place of what didn't come; a tap on it asks again. */
export const retryText = computed(() => blockedReason.value ?? '加载失败，点击重试')

let version = 0

// Who isn't shown something is led to the page that mends it: from the page that asked, and once for each tap. Back from
// there, nobody is led away again by what a page asks by itself.

let taps = 0
/** Up to this one, no tap leads away any more. */
let spent = 0

const tapped = () => {
  taps++
}

/** Counts the user's taps anew. The start is the first one: of a link, or of the app's icon. The result ends it. */
export function startTaps(): () => void {
  taps = 1
  spent = 0
  let before: Page[] = []
  let knownVersion = version
  const stopWatching = watch(
    () => [...pages()],
    now => {
      // A tap that leads back, or past one of these pages, asks for nothing.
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

/** What a request says of its sender, and what its answer may be about. */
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

/** A phone number was bound or a subject chosen: answers to earlier requests say nothing about the user any more. */
export function userChanged() {
  version++
  taps++
  blockedReason.value = undefined
}

let successor: { after?: string; enter: () => void } | undefined

/** Should the session that is stored now be refused, `enter` signs somebody else in. The result takes that back. */
export function insteadOfSignIn(enter: () => void): () => void {
  successor = { after: storedToken(), enter }
  return () => {
    successor = undefined
  }
}

/** `token`: what the refused request was sent with. An old one says nothing of who has signed in since. */
export function signedOut(token: string | undefined, from?: Sender) {
  if (token !== storedToken()) return
  endSession()
  if (token && token === successor?.after) successor.enter()
  else if (!from || mayLead(from)) openSignIn()
}

/** Web pages are where their visitor goes on after binding a phone number or choosing a subject. */
export function rememberRoute() {
  const url = topPage()?.url
  if (url && edition() === 'web' && !remedies.some(isOnTop)) wayBack.store(url)
}

function phoneMissing(from: Sender) {
  if (isOnTop(phonePage) || !mayLead(from)) return
  rememberRoute()
  relaunch(phonePage)
}

/** The message can be read, then the subject page opens. */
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

/** What keeps the user from an answer, by its code. */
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
 * Leads the user to where it is mended. Who isn't led away reads why, in the place of what wasn't shown. The result says
 * what the answer asks for.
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
