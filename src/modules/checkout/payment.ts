import { readonly, ref } from 'vue'
import { edition } from '@/config/edition'
import { studyChanged } from '@/modules/study/useStudyItems'
import { onReturnWithout, platform } from '@/platform/device'
import type { PaymentOutcome } from '@/platform/host'
import { canPay, requestPayment } from '@/platform/payment'
import { type Answer, recordOf } from '@/request/api'
import type { Fields } from '@/request/core'
import { confirm, hideToast, msg } from '@/runtime/feedback'
import { topPage } from '@/runtime/stack'
import { after } from '@/utils/clock'
import {
  type CheckoutResult,
  confirming,
  forgetOpenPayments,
  OpenPayment,
  openPayments,
  type Sale,
  tellHeard,
} from './openPayments'

export type { CheckoutResult } from './openPayments'

export interface PayMethod {
  /** As the server takes it: 1 WeChat Pay, 3 Alipay, 2 coins. */
  payType: 1 | 3 | 2
  name: string
  icon: string
  color: string
  /** None: the server settles it alone. */
  service?: 'wxpay' | 'alipay'
}

export interface Paid {
  order: CheckoutResult
  /** The server, when nothing was left to pay or coins paid it. */
  by: 'server' | 'service'
}

interface Payment extends Sale {
  method: PayMethod
  /** The price on screen, where there is one. */
  due?: string
  /** Posts the order. */
  post: (fields: Fields) => Promise<Answer<CheckoutResult>>
  paidInFull?: (order: CheckoutResult) => boolean
  askForCoins?: boolean
  /** What a payment says that the user has cancelled. */
  cancelled?: string
}

export const wechatPay: PayMethod = {
  payType: 1,
  name: '微信支付',
  icon: 'wechat-pay',
  color: '#2aae67',
  service: 'wxpay',
}
const alipay: PayMethod = {
  payType: 3,
  name: '支付宝支付',
  icon: 'alipay',
  color: '#1677ff',
  service: 'alipay',
}
const coinPay: PayMethod = { payType: 2, name: '医学币支付', icon: 'gold-coin', color: '#f0a93c' }

/** The ways to pay here; `coins`: the order may be paid with them. */
export function payMethods(coins: boolean): PayMethod[] {
  return [
    wechatPay,
    ...(edition() === 'app' ? [alipay] : []),
    ...(coins && platform() !== 'android' ? [coinPay] : []),
  ]
}

/**
 * One order at a time in the whole app, also when its page was left: from the tap to what follows the payment. Who comes
 * back from a payment service that doesn't answer may order before.
 */
const underWay = ref(false)
export const paying = readonly(underWay)
/** Cancels what is to follow the last success. */
let stay = () => {}
/** Ends the wait for who is away to pay. */
let endWait = () => {}

/** The time in which nothing else can be ordered. */
class Turn {
  isOver = false

  end() {
    if (!this.isOver) underWay.value = false
    this.isOver = true
  }
}

async function alone<T>(act: (turn: Turn) => Promise<T | undefined>): Promise<T | undefined> {
  if (underWay.value) return undefined
  const page = topPage()
  const turn = new Turn()
  underWay.value = true
  // How the last one failed says nothing about this one.
  hideToast()
  let done: T | undefined
  try {
    done = await act(turn)
  } finally {
    if (!done) turn.end()
  }
  if (!done) return undefined
  // Who does something else by now isn't led away from it.
  if (turn.isOver && (underWay.value || page !== topPage())) {
    if (!underWay.value) msg('支付成功！')
    tellHeard()
    return undefined
  }
  underWay.value = true
  studyChanged()
  return done
}

/** Orders, and pays what is left to pay. After a success nothing can be ordered before `afterPayment` has gone on. */
export const pay = (payment: Payment): Promise<Paid | undefined> => alone(turn => settle(payment, turn))

/** Orders what has a payment page of its own. After a success, too, `afterPayment` goes on. */
export const placeOrder = (
  post: () => Promise<Answer<CheckoutResult>>,
): Promise<CheckoutResult | undefined> => alone(async () => recordOf(await post(), 'prepay'))

/** Goes on once the success could be read, wherever the user is by then. */
export const afterPayment = (ms: number, go: () => void) => {
  stay = after(ms, () => {
    underWay.value = false
    go()
  })
}

/** For the end of the app. */
export const clearPayment = () => {
  stay()
  endWait()
  forgetOpenPayments()
  underWay.value = false
}

async function settle(payment: Payment, turn: Turn): Promise<Paid | undefined> {
  const {
    method: { service },
    due = '1',
    fields,
    post,
    isPaid,
    paidInFull = order => order.type === 2,
    askForCoins = true,
    cancelled = edition() === 'web' ? '取消支付！' : '支付失败！',
  } = payment
  if (service && Number(due) > 0 && !canPay(service)) {
    msg('当前环境无法支付！')
    return undefined
  }
  if (!service && askForCoins) {
    const reply = await confirm({ text: '确定使用医学币支付吗？', confirmText: '确定', cancelText: '取消' })
    if (reply !== 'ok') return undefined
  }
  const page = topPage()
  const past = openPayments(payment).length ? await lookBack(payment, turn) : undefined
  if (past?.isOver) return past.paid
  let open = past?.open
  if (!open) {
    const res = await post(fields)
    const order = recordOf(res, 'prepay')
    if (order && paidInFull(order)) return { order, by: 'server' }
    if (!order && !service && !res && isPaid) return waitForServer(new OpenPayment(payment, lostOrder), turn)
    // Nobody is asked to pay for a page that was left.
    if (!service || !order?.prepay || page !== topPage()) return undefined
    open = new OpenPayment(payment, order)
  }
  const { order } = open
  const outcome = await outcomeOf(open, requestPayment(service!, order.prepay), turn)
  if (outcome === 'paid') {
    open.report()
    return { order, by: 'service' }
  }
  if (outcome === 'cancelled') open.close()
  if (!turn.isOver) msg(outcome === 'cancelled' ? cancelled : '支付失败！')
  return undefined
}

/** What became of earlier payments for the same: nothing may be ordered now, or one is still `open` and paid first. */
async function lookBack(
  payment: Payment,
  turn: Turn,
): Promise<{ isOver: boolean; paid?: Paid; open?: OpenPayment }> {
  const page = topPage()
  let open: OpenPayment | undefined
  for (const earlier of openPayments(payment)) {
    const covers = earlier.covers(payment)
    const isHeard = await earlier.ask()
    if (isHeard || earlier.isReported) {
      if (!isHeard) {
        msg(confirming)
        turn.end()
        await earlier.heard
      }
      if (covers !== 'part') return { isOver: true, paid: { order: earlier.order, by: 'service' } }
      // What is left has another price.
      tellHeard()
      return { isOver: true }
    }
    // No payment service takes the money for an order twice.
    if (covers === 'same' && earlier.order.prepay) open = earlier
  }
  return { isOver: page !== topPage(), open }
}

const lostOrder: CheckoutResult = { order_id: '', type: 2 }

/** The answer of an order that the server settles alone got lost: its user may go on, and the server is asked. */
async function waitForServer(payment: OpenPayment, turn: Turn): Promise<Paid> {
  if (!(await payment.ask())) {
    payment.follow()
    turn.end()
  }
  await payment.heard
  return { order: lostOrder, by: 'server' }
}

/** What the payment service answers. Who comes back without its answer may go on, and the server is asked. */
async function outcomeOf(
  payment: OpenPayment,
  answer: Promise<PaymentOutcome>,
  turn: Turn,
): Promise<PaymentOutcome> {
  const outcome = Promise.race([payment.heard, answer])
  let isKnown = false
  endWait = onReturnWithout(outcome, async () => {
    if ((await payment.ask()) || isKnown) return
    payment.follow()
    turn.end()
  })
  await outcome
  isKnown = true
  return outcome
}
