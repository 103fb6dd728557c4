import { readonly, ref } from 'vue'
import { edition } from '@/config/edition'
import { studyChanged } from '@/modules/study/studyChanged'
import { onReturnWithout } from '@/platform/device'
import { canPay, requestPayment } from '@/platform/payment'
import { recordOf, type ServerAnswer } from '@/request/api'
import { withdrawFailure } from '@/request/core'
import { confirm, hideToast, msg } from '@/runtime/feedback'
import { topPage } from '@/runtime/stack'
import { after, briefly, serverNow, within } from '@/utils/clock'
import type { Offer } from './offers'
import {
  askAboutEarlier,
  askServer,
  endTries,
  follow,
  forget,
  hearOf,
  keep,
  type OpenPayment,
  report,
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

export interface Sale {
  offer: Offer
  /** What is sold along with it. */
  extras?: Offer[]
}

interface Order extends Sale {
  method: PayMethod
  /** What one has of it already, where one can have more of it (`ownedOf`). */
  owned?: Promise<unknown>
  /** The price on screen. Campaigns and web pages tell none: there, nothing may be due. */
  due?: string
  /** Whether that price still counts: asked before anything is ordered. */
  isCurrent?: () => Promise<boolean>
  /** Posts the order. Many are answered with `prepay` alone. */
  post: () => Promise<ServerAnswer<Partial<CheckoutResult>>>
  askForCoins?: boolean
  /** Said when the user has cancelled the payment. */
  cancelledText?: string
}

export interface Paid {
  order_id?: number | string
  /** No payment service was needed. */
  inFull?: boolean
}

const busy = ref(false)
/** One order at a time in the whole app, from the tap to what follows the payment, even if its page was left. */
export const paying = readonly(busy)

/** Cancels what is to follow the last success. */
let cancelNext = () => {}
/** Ends the wait for a user who is away to pay. */
let stopWaiting = () => {}

/** Runs `go` once there was time to read of the success, wherever the user is by then. */
export const afterPayment = (ms: number, go: () => void) => {
  cancelNext = after(ms, () => {
    busy.value = false
    go()
  })
}

/** For the end of the app. */
export const clearPayment = () => {
  cancelNext()
  stopWaiting()
  busy.value = false
}

/** After a success nothing can be ordered before `afterPayment` has gone on. */
async function oneOrder<T>(order: () => Promise<T | undefined>): Promise<T | undefined> {
  if (busy.value) return undefined
  busy.value = true
  // The message of a failed try would read like the result of this one.
  hideToast()
  let done: T | undefined
  try {
    done = await order()
  } finally {
    busy.value = !!done
  }
  if (!done) return undefined
  withdrawFailure()
  studyChanged()
  return done
}

/** Posts an order that is paid on a page of its own. */
export const placeOrder = (post: () => Promise<ServerAnswer<CheckoutResult>>) =>
  oneOrder(async () => recordOf(await post(), 'prepay'))

/** Orders, and pays what is left to pay. */
export const pay = (order: Order): Promise<Paid | undefined> =>
  oneOrder(async () => {
    const page = topPage()
    const { offer, extras = [], method, due = '1', isCurrent, post, askForCoins = true } = order
    const offers = [offer, ...extras]
    const owned = briefly(Promise.resolve(order.owned))
    const earlier = await askAboutEarlier(offers)
    if (earlier) return earlier === 'wait' ? undefined : earlier
    if (isCurrent && !(await isCurrent())) return undefined

    const service = Number(due) > 0 ? method.service : undefined
    const isPossible = !service || (await canPay(service))
    if (page !== topPage()) return undefined
    if (!isPossible) {
      msg('当前环境无法支付！')
      return undefined
    }
    if (!method.service && askForCoins && !(await wantsToPayCoins())) return undefined

    const payment: OpenPayment = { offers, begun: serverNow(), state: 'unclear' }
    // What the server settles alone may be paid though its answer is lost, or the app ends before it.
    const alone = !service && { ...payment, owned: await owned, alone: true }
    if (alone) keep(alone)
    const res = await post()
    if (alone && !res) return findOut(alone)
    if (alone) forget(alone)
    const result = recordOf(res, 'prepay')
    if (result?.type === 2) {
      endTries(payment)
      return { order_id: result.order_id, inFull: true }
    }
    if (!method.service || !result?.prepay) {
      if (res?.code === 1 && order.due && service) msg('支付失败！')
      return undefined
    }
    // Asked for before the order, it is mostly here.
    const posted = { ...payment, owned: await within(1500, owned), order_id: result.order_id }
    // A user who has left the page isn't asked to pay any more.
    return page === topPage() ? collect(order, posted, result.prepay) : undefined
  })

const wantsToPayCoins = async () =>
  (await confirm({ text: '确定使用医学币支付吗？', confirmText: '确定', cancelText: '取消' })) === 'ok'

/** The answer to an order was lost that needs no payment service. */
async function findOut(payment: OpenPayment): Promise<Paid | undefined> {
  const isMade = await briefly(askServer(payment))
  if (isMade) endTries(payment)
  else follow(payment)
  return isMade ? { inFull: true } : undefined
}

/**
 * Has the payment service take the money. A user who comes back without its answer may go on, unless the server knows that
 * it was paid.
 */
async function collect(
  { method, cancelledText = edition() === 'web' ? '取消支付！' : '支付失败！' }: Order,
  payment: OpenPayment,
  prepay: unknown,
): Promise<Paid | undefined> {
  keep(payment)
  const answer = requestPayment(method.service!, prepay)
  const back = new Promise<'back'>(resolve => {
    stopWaiting = onReturnWithout(answer, () => resolve('back'))
  })
  let outcome = await Promise.race([answer, back])
  const isBack = outcome === 'back'
  if (isBack) {
    const known = briefly(askServer(payment)).then(isMade => (isMade ? 'paid' : undefined))
    outcome = await Promise.race([answer, known])
  }
  if (outcome === 'paid') {
    report(payment)
    return { order_id: payment.order_id }
  }
  if (outcome || !isBack) msg(outcome === 'cancelled' ? cancelledText : '支付失败！')
  if (outcome) forget(payment)
  else follow(payment)
  answer.then(late => {
    if (late === 'paid') hearOf(payment)
    else if (late) forget(payment)
  })
  return undefined
}
