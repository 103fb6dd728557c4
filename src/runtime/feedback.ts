import { computed, shallowReactive, shallowRef } from 'vue'
import { after } from '@/utils/clock'

interface Toast {
  text: string
  icon?: 'success' | 'fail'
  mask: boolean
}

interface WaitingSign {
  title: string
  /** Whether taps are blocked while the loading indicator is shown. */
  mask: boolean
}

/** The toast on screen. It comes and goes independently of the loading indicator (`shownLoading`). */
export const shownToast = shallowRef<Toast>()

/** One item for each thing that is loading right now. The loading indicator shows the title of the newest one. */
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

/** Shows a toast with only a text, which is what most pages need. */
export const msg = (text: string, duration = 1500) => toast(text, { duration })

/**
 * Shows the loading indicator until the returned function is called. In pages, use `Page.showLoading` instead: it also
 * removes the indicator when the page is closed.
 */
export function showLoading(title = '', { mask = false } = {}): () => void {
  const sign = { title, mask }
  waitingSigns.push(sign)
  return () => {
    const place = waitingSigns.indexOf(sign)
    if (place >= 0) waitingSigns.splice(place, 1)
  }
}

/** For tests: removes the loading indicators that an earlier test has left on the screen. */
export const clearLoading = () => waitingSigns.splice(0)

export interface Question {
  title?: string
  text?: string
  /** Whether the dialog has a cancel button. It has one unless this is false. */
  cancel?: boolean
  /** Adds a close button to the dialog, for users who want neither of its two choices and have no back key. */
  closable?: boolean
  confirmText?: string
  cancelText?: string
}

type Reply = 'ok' | 'cancel' | 'dismissed'

interface Dialog extends Question {
  reply: Promise<Reply>
  answer: (reply: Reply) => void
}

/** All dialogs that the user has yet to answer. The first one is on screen, the others wait for their turn. */
export const dialogs = shallowReactive<Dialog[]>([])

/**
 * Asks the user a question in a dialog. If another dialog already asks the same question, no second one opens: both
 * callers get the same answer.
 */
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
