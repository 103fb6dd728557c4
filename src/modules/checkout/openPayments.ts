import { nextTick } from 'vue'
import { studyChanged } from '@/modules/study/studyChanged'
import { leftover } from '@/request/leftovers'
import { confirm, msg } from '@/runtime/feedback'
import { renewScreen } from '@/runtime/visits'
import { after, briefly, isTimeKnown, serverNow } from '@/utils/clock'
import { isNumeric, isText, listOf, recordWith } from '@/utils/shapes'
import { isBought, isIn, type Offer } from './offers'

/**
 * A payment that the server hasn't confirmed yet, or confirmed only after the checkout had stopped waiting for it. The
 * app remembers it, so that the user doesn't pay twice for the same thing.
 */
export interface OpenPayment {
  /** What the user pays for: the main offer first, then what is sold along with it. */
  offers: Offer[]
  /**
   * Only for an offer that can be bought again: what the user had before this payment, like the last day of their
   * membership (`ownedOf`). If that has changed, the payment was made.
   */
  owned?: unknown
  /** The order's id, for the page that thanks the user. For many orders, the server sends none. */
  order_id?: number | string
  /**
   * true: the user pays without a payment service, for example with coins. Only the server handles such a payment, so
   * if the server doesn't know of it, it wasn't made.
   */
  alone?: boolean
  /**
   * The time when the payment began or, with the state "reported", when it got this state, in ms. The app also tells
   * payments apart by this time.
   */
  begun: number
  /**
   * What is known about the payment:
   * - unclear: nobody knows yet whether it was made.
   * - denied: the user says that it wasn't made. The server may still find out that it was.
   * - reported: it was made, and the user knows that. The app waits until the server knows of it, too.
   * - made: it was made, but the checkout had already stopped waiting for it. When the checkout loads next, it goes on
   *   as after any payment (`takeMade`).
   */
  state: 'unclear' | 'denied' | 'reported' | 'made'
}

/** How long the app remembers a payment, in ms. After that time, the server knows of every payment that was made. */
const lasts = 30 * 60_000
/**
 * For some offers, the server can't tell whether the user has paid. The app then assumes that a payment has reached the
 * server this many ms after the payment service has reported it.
 */
const lastsUntold = 60_000

/** The payments are stored on the device, as the phone may end this app while the user pays in another app. */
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

/** Whether a payment is for one of these offers, a part of it (like a lesson), or something that includes it. */
const concerns = (payment: OpenPayment, offers: Offer[]) =>
  payment.offers.some(one => offers.some(other => isIn(one, other) || isIn(other, one)))

/**
 * Whether a payment is for the course or other thing that `offer` names, or for something that includes it. A payment
 * for only a part of it, like a lesson, doesn't count.
 */
const holds = ({ offers }: OpenPayment, offer: Offer) => offers.some(one => isIn(offer, one))

/**
 * Called when a payment was made: the app forgets it and all earlier tries to pay for the same thing. The server only
 * says that the thing is paid, not by which try. So each earlier try would look like another payment that was made.
 */
export const endTries = ({ offers }: OpenPayment) =>
  kept.store(all().filter(payment => !concerns(payment, offers)))

/** Changes a stored payment, unless it has been settled and removed meanwhile, or another user has signed in. */
function change(payment: OpenPayment, news: Pick<OpenPayment, 'state'> & Partial<OpenPayment>) {
  if (!asKept(payment)) return undefined
  if (news.state !== 'denied') endTries(payment)
  const changed = { ...payment, ...news }
  keep(changed)
  return changed
}

/** Asks the server whether a payment was made. The result is undefined as long as that isn't certain. */
export async function askServer({ offers: [offer], owned, alone, begun, state }: OpenPayment) {
  const told = await isBought(offer!, owned)
  if (told === null) return (state === 'reported' && serverNow() - begun >= lastsUntold) || undefined
  return told || alone ? told : undefined
}

/**
 * Whether the checkout that sells this offer looks for a payment that was confirmed late (`takeMade`) when it next
 * loads. If it finds one, it goes on as after any other payment.
 */
const goesOn = ([kind, , part]: Offer) => part == null && (kind === 'course' || kind === 'material')

/**
 * Called when the app learns that a payment was made, but its checkout has already stopped waiting for it. Tells the
 * user, and loads the pages again, as they may still offer what is already paid.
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
 * Called when the app starts, as it may have ended while the user was paying: finds out whether the stored payments
 * were made. Payments that are too old are removed, but only once the server's answer has told the right time. By the
 * phone's clock, which may be wrong, a new payment could seem old.
 */
export const resumePayments = () =>
  kept.read()?.forEach(async payment => {
    await follow(payment)
    if (isTimeKnown() && !asKept(payment)) forget(payment)
  })

/** Notes that a payment was made. Until the server knows of it, the user can't pay again. */
export function report(payment: OpenPayment) {
  const reported = change(payment, { state: 'reported', begun: serverNow() })
  if (reported) follow(reported)
}

/**
 * Called when a checkout loads, with what it sells, like a course. If the user has paid for this, but the app learned
 * that only after the checkout had stopped waiting, returns that payment.
 */
export function takeMade(offer: Offer): OpenPayment | undefined {
  const made = all().find(payment => payment.state === 'made' && holds(payment, offer))
  if (made) report(made)
  return made
}

/**
 * Called before the user pays, cancels an order or deletes it: finds out what became of earlier payments for the same
 * thing, for a part of it, or for something that includes it. Returns a payment that was made, but only if it covers the
 * whole thing. Returns "wait" if the user can't go on yet, else undefined.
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
    // If the earlier payment is "reported", the user already knows that it was made, and orders the same thing again.
    // They can pay again for what can be bought several times, like a month of membership. For such things, `isBought`
    // returns true only if it is told what the user had before the payment. It isn't told here, so if it returns true,
    // the thing can't be bought twice, and the user doesn't pay again.
    if (isMade && isWhole && (payment.state !== 'reported' || (await briefly(isBought(offer!))))) {
      report(payment)
      return payment
    }
    forget(payment)
    if (!isMade) continue
    // An earlier payment may have changed the price of what the user is about to buy: for example, the rest of a course
    // may cost less once they have bought one of its lessons. So the page on screen loads its data again.
    renewScreen()
    await nextTick()
  }
  return undefined
}

/**
 * Returns whether the user can pay again although the server doesn't know yet whether an earlier payment was made. They
 * can if they say that they haven't paid. The state "denied" means that they have already said so.
 */
async function mayPayAgain(payment: OpenPayment, isWhole: boolean): Promise<boolean> {
  if (payment.state === 'denied') return true
  if (payment.state === 'unclear') {
    const reply = await confirm({
      text: '上次的支付还没有确认。如已扣款，请选“已支付”。',
      confirmText: '已支付',
      cancelText: '没有支付',
    })
    // The dialog has asked whether the user made an earlier payment. If the app has found that out by itself while the
    // dialog was open, the reply doesn't count. When the user taps the pay button again, the app goes by what it found.
    if (asKept(payment)?.state !== 'unclear') return false
    if (reply === 'cancel') change(payment, { state: 'denied' })
    if (reply !== 'ok') return reply === 'cancel'
  }
  // The page is loaded again: its data may already show that the user has paid.
  renewScreen()
  msg(isWhole ? '已支付，正在确认，请稍候' : '上一笔支付正在确认，请稍候')
  return false
}
