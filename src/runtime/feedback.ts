import { computed, shallowReactive, shallowRef } from 'vue'
import { after } from '@/utils/clock'

interface Toast {
  text: string
  icon?: 'success' | 'fail'
  mask: boolean
}

interface WaitingSign {
  title: string
  /** Nothing can be tapped meanwhile. */
  mask: boolean
}

/** The one toast and the one loading indicator; they come and go apart from each other. */
export const shownToast = shallowRef<Toast>()

/** Several may wait at a time: the newest gives the title. */
const waitingSigns = shallowReactive<WaitingSign[]>([])
export const shownLoading = computed<WaitingSign | undefined>(() => {
  const newest = waitingSigns.at(-1)
  return newest && { title: newest.title, mask: waitingSigns.some(({ mask }) => mask) }
})

let endToast = () => {}

export function toast(
  text: string,
  { duration = 1500, mask = false, icon }: Partial<Toast> & { duration?: number } = {},
) {
  if (!text) return
  endToast()
  shownToast.value = { text, icon, mask }
  endToast = after(duration, hideToast)
}

export function hideToast() {
  endToast()
  shownToast.value = undefined
}

/** The toast that pages use most. */
export const msg = (text: string, duration = 1500) => toast(text, { duration })

/** Shows that something is waited for; the result ends it. `Page.showLoading` ends with its page, too. */
export function showLoading(title = '', { mask = false } = {}): () => void {
  const sign = { title, mask }
  waitingSigns.push(sign)
  return () => {
    const place = waitingSigns.indexOf(sign)
    if (place >= 0) waitingSigns.splice(place, 1)
  }
}

/** For tests, which open the app again and again. */
export const clearLoading = () => waitingSigns.splice(0)

export interface Question {
  title?: string
  text?: string
  /** false: only the confirm button stands there */
  cancel?: boolean
  /** It can be closed without an answer, also where there is no back key. */
  closable?: boolean
  confirmText?: string
  cancelText?: string
}

type Reply = 'ok' | 'cancel' | 'dismissed'

interface Dialog extends Question {
  reply: Promise<Reply>
  answer: (reply: Reply) => void
}

/** Dialogs waiting for their turn; the first one is on screen. */
export const dialogs = shallowReactive<Dialog[]>([])

/** Asks the user. The same question asked again while it stands there gets the same answer. */
export function confirm(question: Question): Promise<Reply> {
  const asked = dialogs.find(({ title, text }) => title === question.title && text === question.text)
  if (asked) return asked.reply
  let answer: Dialog['answer'] = () => {}
  const reply = new Promise<Reply>(resolve => {
    answer = value => {
      const place = dialogs.indexOf(dialog)
      if (place >= 0) dialogs.splice(place, 1)
      resolve(value)
    }
  })
  const dialog: Dialog = { ...question, reply, answer }
  dialogs.push(dialog)
  return reply
}
