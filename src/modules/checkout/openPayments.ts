import { nextTick } from 'vue'
import { studyChanged } from '@/modules/study/studyChanged'
import { leftover } from '@/request/leftovers'
import { confirm, msg } from '@/runtime/feedback'
import { renewScreen } from '@/runtime/visits'
import { after, briefly, isTimeKnown, serverNow } from '@/utils/clock'
import { isNumeric, isText, listOf, recordWith } from '@/utils/shapes'
import { isBought, isIn, type Offer } from './offers'

/** A payment that the phone or the server hasn't heard of yet. */
export interface OpenPayment {
  /** What is sold, and what goes along with it. */
  offers: Offer[]
  /** What one had of it before, where one can have more of it. */
  owned?: unknown
  /** For the page that thanks for it; many orders come without. */
  order_id?: number | string
  /** No payment service has it: what the server says of it is the last word. */
  alone?: boolean
  /** When, which also tells it from others. It begins anew once it is reported. */
  begun: number
  /**
   * - unclear: nobody knows yet whether it was made.
   * - denied: its user says that it wasn't. The server may know better.
   * - reported: the payment service says that it was. The server doesn't know yet.
   * - made: it was, while its checkout wasn't there to go on.
   */
  state: 'unclear' | 'denied' | 'reported' | 'made'
}

/** ms after which the server knows of every payment that was made. */
const lasts = 30 * 60_000
/** ms after its report that one counts as known of which the server can't tell. */
const lastsUntold = 60_000

/** On the device, as phones end apps while their users are away to pay. */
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

/** Whether a payment is for any of these, or for a part of them. */
const concerns = (payment: OpenPayment, offers: Offer[]) =>
  payment.offers.some(one => offers.some(other => isIn(one, other) || isIn(other, one)))

/** Whether all of this is paid by it. */
const holds = ({ offers }: OpenPayment, offer: Offer) => offers.some(one => isIn(offer, one))

/** A payment was made. Earlier tries end with it: the server can't tell one from the other. */
export const endTries = ({ offers }: OpenPayment) =>
  kept.store(all().filter(payment => !concerns(payment, offers)))

/** Nothing becomes of a payment that is settled, or another user's. */
function change(payment: OpenPayment, news: Pick<OpenPayment, 'state'> & Partial<OpenPayment>) {
  if (!asKept(payment)) return undefined
  if (news.state !== 'denied') endTries(payment)
  const changed = { ...payment, ...news }
  keep(changed)
  return changed
}

/** Whether it was made. Nothing: that isn't known yet. */
export async function askServer({ offers: [offer], owned, alone, begun, state }: OpenPayment) {
  const told = await isBought(offer!, owned)
  if (told === null) return (state === 'reported' && serverNow() - begun >= lastsUntold) || undefined
  return told || alone ? told : undefined
}

/** Whether the checkout of an offer goes on by `takeMade`. */
const goesOn = ([kind, , part]: Offer) => part == null && (kind === 'course' || kind === 'material')

/** A payment was made after all. What is on screen may not show it yet, nor the server know it. */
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
 * For the start of the app, which may have ended while its user paid. How old a payment is shows once the server has
 * answered, and told its time: then those that are too old go.
 */
export const resumePayments = () =>
  kept.read()?.forEach(async payment => {
    await follow(payment)
    if (isTimeKnown() && !asKept(payment)) forget(payment)
  })

/** The payment service says that it was made. Nobody pays for it again before the server knows of it, too. */
export function report(payment: OpenPayment) {
  const reported = change(payment, { state: 'reported', begun: serverNow() })
  if (reported) follow(reported)
}

/** For a checkout that opens or loads again: what it sells was paid for unheard. It goes on now. */
export function takeMade(offer: Offer): OpenPayment | undefined {
  const made = all().find(payment => payment.state === 'made' && holds(payment, offer))
  if (made) report(made)
  return made
}

/**
 * Before something is paid for: what became of an earlier payment for it, or for a part of it. Gives that payment if it
 * was made, and "wait" while nobody may pay again.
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
    // Who has read of it may want more, if there is more of it.
    if (isMade && isWhole && (payment.state !== 'reported' || (await briefly(isBought(offer!))))) {
      report(payment)
      return payment
    }
    forget(payment)
    if (!isMade) continue
    // What is left may have another price: pages ask for it now.
    renewScreen()
    await nextTick()
  }
  return undefined
}

/** The server doesn't know: its user may. */
async function mayPayAgain(payment: OpenPayment, isWhole: boolean): Promise<boolean> {
  if (payment.state === 'denied') return true
  if (payment.state === 'unclear') {
    const reply = await confirm({
      text: '上次的支付还没有确认。如已扣款，请选“已支付”；选“没有支付”将重新付款。',
      confirmText: '已支付',
      cancelText: '没有支付',
    })
    // Something was heard of it while the question stood there: the next tap finds out what.
    if (asKept(payment)?.state !== 'unclear') return false
    if (reply === 'cancel') change(payment, { state: 'denied' })
    if (reply !== 'ok') return reply === 'cancel'
  }
  // What can't be told here, the page may show.
  renewScreen()
  msg(isWhole ? '已支付，正在确认，请稍候' : '上一笔支付正在确认，请稍候')
  return false
}
