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
 * One order at a time in the whole app, from the tap to what follows the payment, even if its page was left. It ends
 * earlier for a user who comes back from the payment service without an answer.
 */
const locked = ref(false)
export const paying = readonly(locked)

/** Cancels what is to follow the last success. */
let cancelNext = () => {}
/** Ends the wait for a user who is away to pay. */
let stopWaiting = () => {}

/** Orders, and pays what is left to pay. After a success nothing can be ordered before `afterPayment` has gone on. */
export const pay = (payment: Payment): Promise<Paid | undefined> => alone(lock => settle(payment, lock))

/** Posts an order that is paid on a page of its own. After a success, `afterPayment` has to go on here, too. */
export const placeOrder = (
  post: () => Promise<Answer<CheckoutResult>>,
): Promise<CheckoutResult | undefined> => alone(async () => recordOf(await post(), 'prepay'))

/** Runs `go` once there was time to read of the success, wherever the user is by then. */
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

/** Keeps all other orders out while one is under way. */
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
  // The message of a failed try would read like the result of this one.
  hideToast()
  let done: T | undefined
  try {
    done = await order(lock)
  } finally {
    if (!done) lock.release()
  }
  if (!done) return undefined
  // The lock was released early: a user who does something else by now isn't led away from it.
  if (lock.isReleased && (locked.value || page !== topPage())) {
    if (!locked.value) msg('支付成功！')
    paymentHeardLate()
    return undefined
  }
  locked.value = true
  studyChanged()
  return done
}

/** Orders and pays, unless an earlier try turns out to be paid. */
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
      // Only a part is paid. The rest has another price, which the page has to show first.
      paymentHeardLate()
      return undefined
    }
    if (overlap === 'same' && earlier.order.prepay) unpaid = earlier
  }
  if (page !== topPage()) return undefined
  // An order that may be paid already is handed over again: no payment service takes the money for one order twice.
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
  // A user who has left the page isn't asked to pay any more.
  if (!method.service || !order?.prepay || page !== topPage()) return undefined
  return collect(new OpenPayment(payment, order), payment, lock)
}

/** The answer to an order that needs no payment service was lost: asks the server, while the user may go on. */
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

/**
 * What the payment service answers. If the user comes back without an answer, the server is asked, and the user may go
 * on.
 */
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
