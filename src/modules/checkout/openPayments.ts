import { readonly, ref } from 'vue'
import { studyChanged } from '@/modules/study/useStudyItems'
import { $http, apis, recordOf } from '@/request/api'
import { leftover } from '@/request/leftovers'
import { msg } from '@/runtime/feedback'
import { after, now } from '@/utils/clock'
import { isNumeric, listOf, recordWith } from '@/utils/shapes'
import { isBought, isSameOffer, type Offer, overlaps } from './offers'

export interface Sale {
  offer: Offer
  /** What is sold along with it. */
  extras?: Offer[]
  /** It can be bought any number of times. */
  again?: boolean
  /** What one has of it before: where it can be bought again, `isPaid` compares with that. */
  owned?: () => string
  /** Asks the server whether it is paid, where only the page knows how. Nothing: that can't be told. */
  isPaid?: (before?: string) => Promise<unknown>
}

/** A payment of which the phone or the server hasn't heard yet. */
export interface OpenPayment extends Sale {
  /** Who takes the money: a payment service, or the server alone. */
  by: 'service' | 'server'
  /** None: its answer didn't come. */
  order_id: number | string
  /** What one had before. */
  before?: string
  /** When, which also tells it from others. */
  begun: number
  /** The payment service says that it is paid. */
  isReported?: boolean
  /** The user says that it isn't. The server may know better. */
  isDenied?: boolean
}

/** Said to a user who wants to pay for the same thing again. */
export const confirmingText = '已支付，正在确认，请稍候'

const payments = listOf(recordWith<OpenPayment>({ offer: Array.isArray, begun: isNumeric }))
/** On the device, as phones end apps while their users are away to pay. */
const open = leftover('open_payments', payments)
/** Those that turned out to be made while their page wasn't there to go on. */
const unseen = leftover('unseen_payments', payments, { inTab: true })

/** ms after which the server knows of every payment that was made. */
const patience = 24 * 3_600_000

const recent = (list: typeof open) => (list.read() ?? []).filter(({ begun }) => now() - begun < patience)
const has = (list: typeof open, { begun }: OpenPayment) => recent(list).some(other => other.begun === begun)

function drop(list: typeof open, payment: OpenPayment) {
  if (has(list, payment)) list.leave(recent(list).filter(({ begun }) => begun !== payment.begun))
}

function keep(list: typeof open, payment: OpenPayment) {
  drop(list, payment)
  list.leave([...recent(list), payment])
}

const heard = ref(0)
/** Rises when the server has learnt late of a payment: what is on screen may not show it yet. */
export const paymentsHeard = readonly(heard)

/** `missed`: the page that sells it wasn't there to go on. It does so when it is back. */
export function paymentHeardLate(missed?: OpenPayment) {
  if (missed && !missed.again) keep(unseen, missed)
  heard.value++
  studyChanged()
}

const soldIn = ({ offer, extras = [] }: Sale): Offer[] => [offer, ...extras]

/** Whether a payment is for this very thing, among others at times. */
export const paysFor = (payment: Sale, offer: Offer) => soldIn(payment).some(one => isSameOffer(one, offer))

/** Those for the same thing or a part of it. What can be bought again doesn't wait for a payment that was made. */
export const openPayments = (sale: Sale): OpenPayment[] =>
  recent(open)
    .filter(
      payment =>
        soldIn(payment).some(one => soldIn(sale).some(other => overlaps(one, other))) &&
        !(payment.isReported && (sale.again || payment.again)),
    )
    .map(payment => {
      // The order of one that isn't tells more than the page.
      const isComparable = !sale.owned || payment.before !== undefined
      return isComparable && isSameOffer(payment.offer, sale.offer)
        ? { ...payment, isPaid: sale.isPaid }
        : payment
    })

/** The same, and before them those for this very thing that turned out to be made. */
export const earlierPayments = (sale: Sale): OpenPayment[] => [
  ...recent(unseen).filter(payment => paysFor(payment, sale.offer)),
  ...openPayments(sale),
]

/** Its page goes on. Nobody needs to know any more what became of earlier tries. */
export function paymentSeen(payment: OpenPayment) {
  drop(unseen, payment)
  for (const other of recent(open)) if (other.isDenied && paysFor(payment, other.offer)) closePayment(other)
}

/** It was paid for a moment ago, and the server doesn't know of it yet. */
export const isPaidFor = (...offer: Offer) =>
  openPayments({ offer }).some(payment => payment.isReported && paysFor(payment, offer))

export function openPayment(
  { offer, extras, again, owned, isPaid }: Sale,
  by: OpenPayment['by'],
  order_id: OpenPayment['order_id'] = '',
): OpenPayment {
  const payment = { offer, extras, again, isPaid, by, order_id, before: owned?.(), begun: now() }
  keep(open, payment)
  return payment
}

export const closePayment = (payment: OpenPayment) => drop(open, payment)

/** Whether only its user can tell how it ended, where the server doesn't know. */
export const isUpToUser = (payment: OpenPayment) =>
  has(open, payment) && !payment.isReported && !payment.isDenied

/** Its user says that it wasn't made, and may pay again. If they are wrong, the server still tells. */
export const denyPayment = (payment: OpenPayment) => keep(open, { ...payment, isDenied: true })

const isOrderPaid = async (order_id: OpenPayment['order_id']) =>
  !!recordOf(await $http<{ info?: object }>(apis.getPaySuc, { order_id }, { quiet: true }))?.info

/** Whether it is paid. Nothing: the server can't tell, or may hear of it later. */
export async function askServer(payment: OpenPayment): Promise<boolean | undefined> {
  const { offer, by, order_id, before, isPaid = () => isBought(offer) } = payment
  const told = (await isPaid(before)) ?? (order_id ? await isOrderPaid(order_id) : undefined)
  if (!told && (by === 'service' || told === undefined)) return undefined
  closePayment(payment)
  return !!told
}

async function keepAsking(payment: OpenPayment): Promise<boolean> {
  for (let pause = 3000; ; pause *= 1.5) {
    await new Promise<void>(goOn => after(pause, goOn))
    const told = has(open, payment) ? await askServer(payment) : false
    if (told !== undefined) return told
  }
}

/** The answers that are waited for, by when their payments began. */
const awaited = new Map<number, Promise<boolean>>()

/** Asks the server, less and less often, until it can tell whether it is paid, or nobody wants to know any more. */
export function untilKnown(payment: OpenPayment): Promise<boolean> {
  const { begun } = payment
  const answer = awaited.get(begun) ?? keepAsking(payment).finally(() => awaited.delete(begun))
  awaited.set(begun, answer)
  return answer
}

/** The payment service says that it is paid. Nobody pays for it again before the server knows of it, too. */
export async function reportPaid(payment: OpenPayment) {
  keep(open, { ...payment, isReported: true })
  if ((await askServer(payment)) === undefined && (await untilKnown(payment))) paymentHeardLate()
}

/** For the start of the app: asks for the payments that were open when it ended. */
export function resumePayments() {
  for (const payment of recent(open)) resume(payment)
}

async function resume(payment: OpenPayment) {
  if (!((await askServer(payment)) ?? (await untilKnown(payment)))) return
  if (payment.isReported) return paymentHeardLate()
  msg('支付成功！')
  paymentHeardLate(payment)
}
