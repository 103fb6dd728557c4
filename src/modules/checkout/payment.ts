import { readonly, ref } from 'vue'
import { edition } from '@/config/edition'
import { studyChanged } from '@/modules/study/useStudyItems'
import { onReturnWithout } from '@/platform/device'
import type { PaymentOutcome } from '@/platform/host'
import { canPay, requestPayment } from '@/platform/payment'
import { type Answer, recordOf } from '@/request/api'
import type { Fields } from '@/request/core'
import { confirm, hideToast, msg } from '@/runtime/feedback'
import { topPage } from '@/runtime/stack'
import { after } from '@/utils/clock'
import {
  type CheckoutResult,
  confirmingText,
  forgetOpenPayments,
  OpenPayment,
  openPayments,
  paymentHeardLate,
  type Sale,
} from './openPayments'
import type { PayMethod } from './payMethods'

export type { CheckoutResult } from './openPayments'

interface Payment extends Sale {
  method: PayMethod
  /** The price on screen, where there is one. */
  due?: string
  /** Posts the order. */
  post: (fields: Fields) => Promise<Answer<CheckoutResult>>
  paidInFull?: (order: CheckoutResult) => boolean
  askForCoins?: boolean
  /** Said when the user has cancelled the payment. */
  cancelledText?: string
}

export interface Paid {
  order: CheckoutResult
  /** The server, when nothing was left to pay or coins paid it. */
  by: 'server' | 'service'
}

/**
 * One order at a time in the whole app, also when its page was left: from the tap to what follows the payment. Who comes
 * back from a payment service that doesn't answer may order before.
 */
const locked = ref(false)
export const paying = readonly(locked)

/** Cancels what is to follow the last success. */
let cancelNext = () => {}
/** Ends the wait for a user who is away to pay. */
let stopWaiting = () => {}

/** Orders, and pays what is left to pay. After a success nothing can be ordered before `afterPayment` has gone on. */
export const pay = (payment: Payment): Promise<Paid | undefined> => alone(lock => settle(payment, lock))

/** Orders what has a payment page of its own. After a success, too, `afterPayment` goes on. */
export const placeOrder = (
  post: () => Promise<Answer<CheckoutResult>>,
): Promise<CheckoutResult | undefined> => alone(async () => recordOf(await post(), 'prepay'))

/** Goes on once the success could be read, wherever the user is by then. */
export const afterPayment = (ms: number, go: () => void) => {
  cancelNext = after(ms, () => {
    locked.value = false
    go()
  })
}

/** For the end of the app. */
export const clearPayment = () => {
  cancelNext()
  stopWaiting()
  forgetOpenPayments()
  locked.value = false
}

/** What one order keeps all others out with. */
class Lock {
  isReleased = false

  release() {
    if (!this.isReleased) locked.value = false
    this.isReleased = true
  }
}

async function alone<T>(order: (lock: Lock) => Promise<T | undefined>): Promise<T | undefined> {
  if (locked.value) return undefined
  const page = topPage()
  const lock = new Lock()
  locked.value = true
  // How the last one failed says nothing about this one.
  hideToast()
  let done: T | undefined
  try {
    done = await order(lock)
  } finally {
    if (!done) lock.release()
  }
  if (!done) return undefined
  // Who does something else by now isn't led away from it.
  if (lock.isReleased && (locked.value || page !== topPage())) {
    if (!locked.value) msg('支付成功！')
    paymentHeardLate()
    return undefined
  }
  locked.value = true
  studyChanged()
  return done
}

/** What was paid for by an earlier try isn't ordered again. */
async function settle(payment: Payment, lock: Lock): Promise<Paid | undefined> {
  const { due = '1', askForCoins = true } = payment
  const { service } = payment.method
  if (service && Number(due) > 0 && !canPay(service)) {
    msg('当前环境无法支付！')
    return undefined
  }
  if (!service && askForCoins) {
    const reply = await confirm({ text: '确定使用医学币支付吗？', confirmText: '确定', cancelText: '取消' })
    if (reply !== 'ok') return undefined
  }

  const page = topPage()
  let unpaid: OpenPayment | undefined
  for (const earlier of openPayments(payment)) {
    const overlap = earlier.overlap(payment)
    if (await wasPaid(earlier, lock)) {
      if (overlap !== 'part') return { order: earlier.order, by: 'service' }
      // What is left has another price.
      paymentHeardLate()
      return undefined
    }
    if (overlap === 'same' && earlier.order.prepay) unpaid = earlier
  }
  if (page !== topPage()) return undefined
  // What may be paid already is handed over again: no payment service takes the money for an order twice.
  return unpaid ? collect(unpaid, payment, lock) : orderAnew(payment, lock)
}

/** Whether an earlier payment was made. Until the server knows of it, too, other things can be ordered. */
async function wasPaid(earlier: OpenPayment, lock: Lock): Promise<boolean> {
  if (await earlier.askServer()) return true
  if (!earlier.isReported) return false
  msg(confirmingText)
  lock.release()
  await earlier.confirmed
  return true
}

async function orderAnew(payment: Payment, lock: Lock): Promise<Paid | undefined> {
  const { method, fields, post, isPaid, paidInFull = order => order.type === 2 } = payment
  const page = topPage()
  const res = await post(fields)
  if (!res && !method.service && isPaid) return findOut(payment, lock)
  const order = recordOf(res, 'prepay')
  if (order && paidInFull(order)) return { order, by: 'server' }
  // Nobody is asked to pay for a page that was left.
  if (!method.service || !order?.prepay || page !== topPage()) return undefined
  return collect(new OpenPayment(payment, order), payment, lock)
}

/** The answer of an order that the server settles alone got lost: its user may go on, and the server is asked. */
async function findOut(payment: Payment, lock: Lock): Promise<Paid> {
  const order: CheckoutResult = { order_id: '', type: 2 }
  const lost = new OpenPayment(payment, order)
  if (!(await lost.askServer())) {
    lost.keepAsking()
    lock.release()
  }
  await lost.confirmed
  return { order, by: 'server' }
}

/** Has the payment service take the money. */
async function collect(open: OpenPayment, payment: Payment, lock: Lock): Promise<Paid | undefined> {
  const { method, cancelledText = edition() === 'web' ? '取消支付！' : '支付失败！' } = payment
  const { order } = open
  const outcome = await outcomeOf(open, requestPayment(method.service!, order.prepay), lock)
  if (outcome === 'paid') {
    open.report()
    return { order, by: 'service' }
  }
  if (outcome === 'cancelled') open.close()
  if (!lock.isReleased) msg(outcome === 'cancelled' ? cancelledText : '支付失败！')
  return undefined
}

/** What the payment service answers. Who comes back without its answer may go on, and the server is asked. */
async function outcomeOf(
  open: OpenPayment,
  answer: Promise<PaymentOutcome>,
  lock: Lock,
): Promise<PaymentOutcome> {
  const outcome = Promise.race([open.confirmed, answer])
  let isKnown = false
  stopWaiting = onReturnWithout(outcome, async () => {
    if ((await open.askServer()) || isKnown) return
    open.keepAsking()
    lock.release()
  })
  await outcome
  isKnown = true
  return outcome
}
