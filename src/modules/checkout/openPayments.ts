import { nextTick } from 'vue'
import { studyChanged } from '@/modules/study/studyChanged'
import { leftover } from '@/request/leftovers'
import { confirm, msg } from '@/runtime/feedback'
import { renewScreen } from '@/runtime/visits'
import { after, briefly, isTimeKnown, serverNow } from '@/utils/clock'
import { isNumeric, isText, listOf, recordWith } from '@/utils/shapes'
import { isBought, isIn, type Offer } from './offers'

/** A payment that may have been made, but that the payment service or the server hasn't confirmed yet. */
export interface OpenPayment {
  /** What the user pays for: the main offer first, then what is sold along with it. */
  offers: Offer[]
  /** For offers that can be bought again: what the user had before, like a membership's last day (`ownedOf`). */
  owned?: unknown
  /** The order's id, for the page that thanks the user. For many orders, the server sends none. */
  order_id?: number | string
  /** true: no payment service takes part, as with coins. If the server says that nothing was paid, that is final. */
  alone?: boolean
  /** When the payment began or, later, when the payment service reported it, in ms. Also serves as its id. */
  begun: number
  /**
   * - unclear: nobody knows yet whether the payment was made.
   * - denied: the user says that it wasn't made. The server may still find out that it was.
   * - reported: the payment service says that it was made. The server doesn't know of it yet.
   * - made: it was made, but its checkout didn't hear of it. The checkout goes on when it loads next (`takeMade`).
   */
  state: 'unclear' | 'denied' | 'reported' | 'made'
}

/** How long a payment is kept, in ms. After that time, the server knows of every payment that was made. */
const lasts = 30 * 60_000
/**
 * For some offers, the server can't tell whether they are paid. The app then assumes that it knows of a payment this
 * many ms after the payment service has reported it.
 */
const lastsUntold = 60_000

/** Stored on the device, as the phone may end the app while its user pays in another one. */
const kept = leftover(
  'open_payments',
  listOf(recordWith<OpenPayment>({ offers: Array.isArray, begun: isNumeric, state: isText })),
)
const all = () => (kept.read() ?? []).filter(({ begun }) => serverNow() - begun < lasts)
const asKept = ({ begun }: OpenPayment) => all().find(payment => payment.begun === begun)

export const forget = ({ begun }: OpenPayment) => kept.store(all().filter(payment => payment.begun !== begun))

export function keep(payment: OpenPayment) {
  forget(payment)
  kept.store([...all(), payment])
}

/** Whether a payment is for one of these offers, for a part of one, or for something that includes one. */
const concerns = (payment: OpenPayment, offers: Offer[]) =>
  payment.offers.some(one => offers.some(other => isIn(one, other) || isIn(other, one)))

/** Whether a payment covers the whole offer. */
const holds = ({ offers }: OpenPayment, offer: Offer) => offers.some(one => isIn(offer, one))

/**
 * Called when a payment was made: removes it and all earlier tries to pay for the same thing. The server can only say
 * that the thing is paid, so each of these tries would look like another payment that was made.
 */
export const endTries = ({ offers }: OpenPayment) =>
  kept.store(all().filter(payment => !concerns(payment, offers)))

/** Changes a stored payment. One that is settled by now, or belongs to another user, is left alone. */
function change(payment: OpenPayment, news: Pick<OpenPayment, 'state'> & Partial<OpenPayment>) {
  if (!asKept(payment)) return undefined
  if (news.state !== 'denied') endTries(payment)
  const changed = { ...payment, ...news }
  keep(changed)
  return changed
}

/** Asks the server whether a payment was made. Undefined: that isn't known yet. */
export async function askServer({ offers: [offer], owned, alone, begun, state }: OpenPayment) {
  const told = await isBought(offer!, owned)
  if (told === null) return (state === 'reported' && serverNow() - begun >= lastsUntold) || undefined
  return told || alone ? told : undefined
}

/** Whether the checkout of this offer uses `takeMade` to go on after a payment that it didn't hear of. */
const goesOn = ([kind, , part]: Offer) => part == null && (kind === 'course' || kind === 'material')

/**
 * Called when a payment turns out to have been made after its checkout has stopped waiting for it. Pages are renewed,
 * as they may still offer the same thing.
 */
export function hearOf(payment: OpenPayment) {
  if (!asKept(payment)) return
  if (goesOn(payment.offers[0]!)) change(payment, { state: 'made' })
  else report(payment)
  msg('支付成功！')
  studyChanged()
  renewScreen()
}

const followed = new Set<number>()

/** Asks the server, less and less often, until it knows what became of a payment. */
export async function follow(payment: OpenPayment) {
  if (followed.has(payment.begun)) return
  followed.add(payment.begun)
  let isMade = await askServer(payment)
  const isLate = isMade === undefined
  for (let pause = 3000; isMade === undefined && asKept(payment); pause *= 1.5) {
    await new Promise<void>(goOn => after(pause, goOn))
    isMade = await askServer(payment)
  }
  followed.delete(payment.begun)
  const { state } = asKept(payment) ?? {}
  if (!state || state === 'made') return
  if (isMade && state !== 'reported') return hearOf(payment)
  forget(payment)
  if (isMade && isLate) renewScreen()
}

/**
 * Called when the app starts: it may have ended while its user paid. Payments that are too old are removed, but only
 * after the server has answered. Its answers tell the time, while the phone's clock may be wrong.
 */
export const resumePayments = () =>
  kept.read()?.forEach(async payment => {
    await follow(payment)
    if (isTimeKnown() && !asKept(payment)) forget(payment)
  })

/** Called when the payment service says that a payment was made. Until the server knows, too, nobody can pay again. */
export function report(payment: OpenPayment) {
  const reported = change(payment, { state: 'reported', begun: serverNow() })
  if (reported) follow(reported)
}

/** Called when a checkout loads. Gives the payment for its offer that was made after the checkout stopped waiting. */
export function takeMade(offer: Offer): OpenPayment | undefined {
  const made = all().find(payment => payment.state === 'made' && holds(payment, offer))
  if (made) report(made)
  return made
}

/**
 * Called before the user pays: finds out what became of an earlier payment for the same thing, or for a part of it.
 * Gives that payment if it was made, and "wait" if the user can't pay again yet.
 */
export async function askAboutEarlier(offers: Offer[]): Promise<OpenPayment | 'wait' | undefined> {
  const [offer] = offers
  const earlier = all().filter(payment => concerns(payment, offers))
  const asked = earlier.map(payment => briefly(askServer(payment)))
  for (const [i, payment] of earlier.entries()) {
    const isWhole = holds(payment, offer!)
    const isMade = (isWhole && payment.state === 'made') || (await asked[i])
    if (isMade === undefined) {
      if (await mayPayAgain(payment, isWhole)) continue
      return 'wait'
    }
    // If the payment was reported, the user knows of it and may want to buy more, like another month of membership.
    if (isMade && isWhole && (payment.state !== 'reported' || (await briefly(isBought(offer!))))) {
      report(payment)
      return payment
    }
    forget(payment)
    if (!isMade) continue
    // That payment, like one for a lesson of this course, may have changed the price. So pages load their data again.
    renewScreen()
    await nextTick()
  }
  return undefined
}

/** Called when the server doesn't know whether an earlier payment was made: asks the user, who may know. */
async function mayPayAgain(payment: OpenPayment, isWhole: boolean): Promise<boolean> {
  if (payment.state === 'denied') return true
  if (payment.state === 'unclear') {
    const reply = await confirm({
      text: '上次的支付还没有确认。如已扣款，请选“已支付”；选“没有支付”将重新付款。',
      confirmText: '已支付',
      cancelText: '没有支付',
    })
    // While the question was open, news of the payment has come. The next tap on the pay button deals with it.
    if (asKept(payment)?.state !== 'unclear') return false
    if (reply === 'cancel') change(payment, { state: 'denied' })
    if (reply !== 'ok') return reply === 'cancel'
  }
  // The page is loaded again: its data may already show that the user has paid.
  renewScreen()
  msg(isWhole ? '已支付，正在确认，请稍候' : '上一笔支付正在确认，请稍候')
  return false
}
