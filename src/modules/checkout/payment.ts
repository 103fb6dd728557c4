import { computed, shallowRef } from 'vue'
import { edition } from '@/config/edition'
import { studyChanged } from '@/modules/study/useStudyItems'
import { onReturnWithout } from '@/platform/device'
import type { PaymentOutcome } from '@/platform/host'
import { canPay, requestPayment } from '@/platform/payment'
import { recordOf, type ServerAnswer } from '@/request/api'
import { withdrawFailure } from '@/request/core'
import { storedToken } from '@/request/session'
import { confirm, hideToast, msg } from '@/runtime/feedback'
import { topPage } from '@/runtime/stack'
import { after, now } from '@/utils/clock'
import {
  askServer,
  closePayment,
  confirmingText,
  denyPayment,
  earlierPayments,
  isUpToUser,
  type OpenPayment,
  openPayment,
  openPayments,
  paymentHeardLate,
  paymentSeen,
  paysFor,
  reportPaid,
  type Sale,
  untilKnown,
} from './openPayments'
import type { PayMethod } from './payMethods'

/** What an order action answers. */
export interface CheckoutResult {
  order_id: number | string
  /** 1: still to be paid; 2: nothing is left to pay */
  type: number
  /** For the payment service, unread. */
  prepay?: unknown
}

interface Payment extends Sale {
  method: PayMethod
  /** The price on screen, where there is one. */
  due?: string
  /** Whether that price still counts: asked before anything is ordered. */
  isCurrent?: () => Promise<boolean>
  /** Posts the order. */
  post: () => Promise<ServerAnswer<CheckoutResult>>
  askForCoins?: boolean
  /** Said when the user has cancelled the payment. */
  cancelledText?: string
}

/** Whose order is under way. */
const holder = shallowRef<Lock>()

/** Who holds it keeps all other orders out. */
class Lock {
  get isHeld() {
    return holder.value === this
  }

  release() {
    if (this.isHeld) holder.value = undefined
  }
}

/**
 * One order at a time in the whole app, from the tap to what follows the payment, even if its page was left. It ends
 * earlier for a user who comes back from the payment service without an answer.
 */
export const paying = computed(() => !!holder.value)

/** Cancels what is to follow the last success. */
let cancelNext = () => {}
/** Ends the wait for a user who is away to pay. */
let stopWaiting = () => {}

/** Orders, and pays what is left to pay. After a success nothing can be ordered before `afterPayment` has gone on. */
export const pay = (payment: Payment) => tellOf(lock => settle(payment, lock))

/**
 * For a checkout that opens or loads again: what it sells may be paid for by now, by a payment that nobody has heard of.
 * Then it goes on as after `pay`.
 */
export async function paidBefore(sale: Sale): Promise<OpenPayment | undefined> {
  const earlier = earlierPayments(sale).filter(payment => paysFor(payment, sale.offer))
  if (!earlier.length) return undefined
  return tellOf(async lock => {
    lock.release()
    for (const payment of earlier) if (await askServer(payment)) return payment
    return undefined
  })
}

async function tellOf(order: (lock: Lock) => Promise<OpenPayment | undefined>) {
  const paid = await alone(order, paymentHeardLate)
  if (paid) paymentSeen(paid)
  return paid
}

/** Posts an order that is paid on a page of its own. After a success, `afterPayment` has to go on here, too. */
export const placeOrder = (
  post: () => Promise<ServerAnswer<CheckoutResult>>,
): Promise<CheckoutResult | undefined> => alone(async () => recordOf(await post(), 'prepay'))

/** Runs `go` once there was time to read of the success, wherever the user is by then. */
export const afterPayment = (ms: number, go: () => void) => {
  cancelNext = after(ms, () => {
    holder.value = undefined
    go()
  })
}

/** For the end of the app. */
export const clearPayment = () => {
  cancelNext()
  stopWaiting()
  holder.value = undefined
}

/** `missed`: it was done, but the user does something else by now. */
async function alone<T>(
  order: (lock: Lock) => Promise<T | undefined>,
  missed: (done: T) => void = () => {},
): Promise<T | undefined> {
  if (holder.value) return undefined
  const page = topPage()
  const lock = new Lock()
  holder.value = lock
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
  if (!lock.isHeld && (holder.value || page !== topPage())) {
    if (!holder.value) msg('支付成功！')
    missed(done)
    return undefined
  }
  holder.value = lock
  withdrawFailure()
  studyChanged()
  return done
}

/** Orders and pays, unless an earlier try turns out to be paid. */
async function settle(payment: Payment, lock: Lock): Promise<OpenPayment | undefined> {
  const page = topPage()
  const isHere = () => page === topPage()
  for (const earlier of earlierPayments(payment)) {
    const isPaid = await wasPaid(earlier, payment, lock)
    if (isPaid && paysFor(earlier, payment.offer)) return earlier
    // Only a part is paid. The rest has another price, which the page has to show first.
    if (isPaid) paymentHeardLate()
    if (isPaid !== false) return undefined
  }
  const { offer, method, due = '1', isCurrent, post, askForCoins = true } = payment
  if (!isHere() || (isCurrent && !(await isCurrent())) || !isHere()) return undefined

  const isLeftToPay = Number(due) > 0
  if (method.service && isLeftToPay && !canPay(method.service)) {
    msg('当前环境无法支付！')
    return undefined
  }
  if (!method.service && askForCoins && !(await wantsToPayCoins())) return undefined

  // What the server settles alone may be paid though its answer is lost, or the app ends before it.
  const unheard = method.service && isLeftToPay ? undefined : openPayment(payment, 'server')
  const res = await post()
  if (unheard && !res) return findOut(unheard, lock)
  if (unheard) closePayment(unheard)
  const order = recordOf(res, 'prepay')
  if (order?.type === 2) return { offer, by: 'server', order_id: order.order_id, begun: now() }
  // A user who has left the page isn't asked to pay any more.
  if (!method.service || !order?.prepay || !isHere()) return undefined
  return collect(payment, order, lock)
}

/** Asks the server about an earlier payment, then the user. Nothing while that isn't known. */
async function askAbout(earlier: OpenPayment, { offer }: Sale): Promise<boolean | 'confirming' | undefined> {
  const isUnclear = isUpToUser(earlier)
  const told = await askServer(earlier)
  if (told !== undefined) return told
  if (isUnclear) {
    const reply = await confirm({
      text: '上次的支付完成了吗？',
      confirmText: '已支付',
      cancelText: '没有支付',
    })
    if (reply === 'dismissed') return undefined
    if (reply === 'cancel') {
      denyPayment(earlier)
      return false
    }
  } else if (!earlier.isReported) return false
  msg(paysFor(earlier, offer) ? confirmingText : '上一笔支付正在确认，请稍候')
  return 'confirming'
}

/** Whether an earlier payment was made. While that isn't known, no other order for it goes to a payment service. */
async function wasPaid(earlier: OpenPayment, sale: Sale, lock: Lock): Promise<boolean | undefined> {
  const told = await askAbout(earlier, sale)
  if (told !== 'confirming') return told
  // Until the server knows of it, too, other things can be ordered.
  lock.release()
  return (await untilKnown(earlier)) || undefined
}

/** Whether what is on sale can be given up: nobody has paid for it, as far as the server and the user know. */
export async function isUnpaid(sale: Sale): Promise<boolean> {
  for (const earlier of openPayments(sale)) {
    const told = await askAbout(earlier, sale)
    if (told === true) paymentHeardLate()
    if (told !== false) return false
  }
  return true
}

const wantsToPayCoins = async () =>
  (await confirm({ text: '确定使用医学币支付吗？', confirmText: '确定', cancelText: '取消' })) === 'ok'

/** The user may go on while the server is asked. */
async function findOut(lost: OpenPayment, lock: Lock): Promise<OpenPayment | undefined> {
  let isPaid = await askServer(lost)
  if (isPaid === undefined) {
    lock.release()
    isPaid = await untilKnown(lost)
  }
  return isPaid ? lost : undefined
}

/** Has the payment service take the money. */
async function collect(
  payment: Payment,
  order: CheckoutResult,
  lock: Lock,
): Promise<OpenPayment | undefined> {
  const { method, cancelledText = edition() === 'web' ? '取消支付！' : '支付失败！' } = payment
  const token = storedToken()
  const open = openPayment(payment, 'service', order.order_id)
  const outcome = await outcomeOf(open, requestPayment(method.service!, order.prepay), lock)
  if (outcome === 'paid') {
    // Nothing is kept for a user who has gone.
    if (token === storedToken()) reportPaid(open)
    return open
  }
  if (outcome) closePayment(open)
  if (lock.isHeld) msg(outcome === 'cancelled' ? cancelledText : '支付失败！')
  return undefined
}

/** How it ended. If the user comes back without an answer, the server is asked, and the user may go on. */
async function outcomeOf(
  open: OpenPayment,
  answer: Promise<PaymentOutcome | undefined>,
  lock: Lock,
): Promise<PaymentOutcome | undefined> {
  const back = new Promise<'back'>(resolve => {
    stopWaiting = onReturnWithout(answer, () => resolve('back'))
  })
  const outcome = await Promise.race([answer, back])
  if (outcome !== 'back') return outcome
  if (await askServer(open)) return 'paid'
  lock.release()
  return Promise.race([answer, untilKnown(open).then(isPaid => (isPaid ? 'paid' : answer))])
}
