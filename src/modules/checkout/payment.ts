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

/** The server's answer to an order. */
export interface CheckoutResult {
  order_id: number | string
  /** What is left to pay. 1: the price; 2: nothing, as after a payment with coins. */
  type: number
  /** Data for the payment service, which gets it unchanged. */
  prepay?: unknown
}

export interface Sale {
  offer: Offer
  /** Further courses that the user has added to the order for `offer`. */
  extras?: Offer[]
}

interface Order extends Sale {
  method: PayMethod
  /**
   * What the user already has of something that can be bought again, like the last day of their membership. If it has
   * changed later, the app knows that this order was paid (`ownedOf`).
   */
  owned?: Promise<unknown>
  /**
   * The price on screen. If it is above 0, but the server accepts the order with neither `prepay` nor `type` 2 (nothing
   * left to pay), the user is told that the payment has failed. Orders that may be free, like those of campaigns, leave
   * the price out.
   */
  due?: string
  /** Called before the order is posted: finds out whether the price on screen still counts. */
  isCurrent?: () => Promise<boolean>
  /** Posts the order. Many endpoints answer with `prepay` alone, so the other fields may be missing. */
  post: () => Promise<ServerAnswer<Partial<CheckoutResult>>>
  askForCoins?: boolean
  /** The toast that is shown when the user has cancelled the payment. */
  cancelledText?: string
}

export interface Paid {
  order_id?: number | string
  /** true: no payment service was needed, as with coins or points. */
  inFull?: boolean
}

const busy = ref(false)
/**
 * true from the tap on the pay button until the app stops waiting for the payment or, after a success, has run the next
 * step (`afterPayment`). Meanwhile nothing else can be ordered in the whole app, even if the user leaves the page.
 */
export const paying = readonly(busy)

/** Cancels what `afterPayment` is about to run. */
let cancelNext = () => {}
/** Stops waiting for the user to come back from the payment service. Does nothing before the first such wait. */
let stopWaiting = () => {}

/** Runs `go` after `ms`, so that the user can read the success message first. It runs even if they leave the page. */
export const afterPayment = (ms: number, go: () => void) => {
  cancelNext = after(ms, () => {
    busy.value = false
    go()
  })
}

/** Drops the payment under way. Tests call it when they close the app. */
export const clearPayment = () => {
  cancelNext()
  stopWaiting()
  busy.value = false
}

/**
 * Runs `order`, unless another order is under way. If `order` succeeds, it still counts as under way until
 * `afterPayment` has run the next step.
 */
async function oneOrder<T>(order: () => Promise<T | undefined>): Promise<T | undefined> {
  if (busy.value) return undefined
  busy.value = true
  // The error message of an earlier try may still be on screen, and would look like the result of this one.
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

/** Sends an order to the server. The user pays for it later, on another page. */
export const placeOrder = (post: () => Promise<ServerAnswer<CheckoutResult>>) =>
  oneOrder(async () => recordOf(await post(), 'prepay'))

/** Sends an order to the server and, if something is left to pay, lets the user pay it on the same page. */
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
    // Without a payment service, as with coins, posting the order also pays for it. If the server's answer is lost or
    // the app is closed before it comes, the user may have paid all the same. So the payment is stored beforehand, and
    // the app can ask the server about it later.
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
    // `owned` is what the user had before this payment, like the last day of their membership. The app requested it
    // before it sent the order, so it is usually known by now. If not, the app waits up to 1.5 seconds for it.
    const posted = { ...payment, owned: await within(1500, owned), order_id: result.order_id }
    // A user who has left the page isn't asked to pay any more.
    return page === topPage() ? collect(order, posted, result.prepay) : undefined
  })

const wantsToPayCoins = async () =>
  (await confirm({ text: '确定使用医学币支付吗？', confirmText: '确定', cancelText: '取消' })) === 'ok'

/**
 * Asks the server whether an order was paid. Called if the server's response to the order was lost, and only for orders
 * that need no payment service, like those paid with coins.
 */
async function findOut(payment: OpenPayment): Promise<Paid | undefined> {
  const isMade = await briefly(askServer(payment))
  if (isMade) endTries(payment)
  else follow(payment)
  return isMade ? { inFull: true } : undefined
}

/**
 * Opens the payment service, where the user pays, and waits for the result. If the user comes back to our app without a
 * result, they can use the checkout again, unless our server already knows that they have paid.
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
