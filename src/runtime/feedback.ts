import { shallowReactive, shallowRef } from 'vue'
import { after } from '@/utils/clock'

export interface Toast {
  text: string
  icon?: 'success' | 'fail'
  mask: boolean
}

/** The one toast and the one loading indicator; they come and go apart from each other. */
export const shownToast = shallowRef<Toast>()
export const shownLoading = shallowRef<{ title: string; mask: boolean }>()

let endToast = () => {}

export function toast(
  text: string,
  { duration = 1500, mask = false, icon }: Partial<Toast> & { duration?: number } = {},
) {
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

export function showLoading(title = '', { mask = false } = {}) {
  shownLoading.value = { title, mask }
}

export function hideLoading() {
  shownLoading.value = undefined
}

export interface Question {
  title?: string
  text?: string
  /** false: only the confirm button stands there */
  cancel?: boolean
  confirmText?: string
  cancelText?: string
}

export type Reply = 'ok' | 'cancel' | 'dismissed'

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
