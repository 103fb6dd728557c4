import { readonly, ref } from 'vue'
import { studyChanged } from '@/modules/study/useStudyItems'
import { $http, apis, recordOf } from '@/request/api'
import type { Fields } from '@/request/core'
import { storedToken } from '@/request/session'
import { after } from '@/utils/clock'

/** What an order action answers. */
export interface CheckoutResult {
  order_id: number | string
  type: number
  /** For the payment service, unread. */
  prepay?: unknown
}

export interface Sale {
  /** What is bought, from its kind to its part: ["course", 7, 2] is one lesson of ["course", 7]. */
  offer: unknown[]
  /** The order as it is posted. */
  fields: Fields
  /** It can be bought any number of times. */
  again?: boolean
  /** Asks the server whether it is paid, where that can't be told by the order. */
  isPaid?: () => Promise<unknown>
}

/** Said to who wants to pay once more. */
export const confirming = '已支付，正在确认，请稍候'

/** By then the server has heard of whatever was paid. */
const patience = 120_000

const open = new Set<OpenPayment>()

const heard = ref(0)
/** Rises when the server has heard late of a payment: what is on screen may not show it yet. */
export const paymentsHeard = readonly(heard)

export function tellHeard() {
  heard.value++
  studyChanged()
}

const isOrderPaid = async (order_id: CheckoutResult['order_id']) =>
  recordOf(await $http<{ info?: object }>(apis.getPaySuc, { order_id }, { quiet: true }))?.info

/** A payment of which the phone or the server hasn't heard yet. */
export class OpenPayment {
  /** Kept once the server says that it is paid. */
  readonly heard: Promise<'paid'>
  /** The payment service says that it is paid. */
  isReported = false
  private isHeard = false
  private tell = () => {}
  private stop = () => {}
  private readonly token = storedToken()

  constructor(
    private readonly sale: Sale,
    readonly order: CheckoutResult,
  ) {
    this.heard = new Promise(resolve => {
      this.tell = () => resolve('paid')
    })
  }

  /** What it has to do with a sale: the "same" order, the "whole" offer, or "part" of it, which may also be more. */
  covers({ offer, fields }: Pick<Sale, 'offer'> & Partial<Sale>): 'part' | 'whole' | 'same' | undefined {
    const { sale } = this
    const differs = (part: unknown, i: number) =>
      part !== undefined && offer[i] !== undefined && String(part) !== String(offer[i])
    if (this.token !== storedToken() || sale.offer.some(differs)) return undefined
    if (String(sale.offer) !== String(offer)) return 'part'
    return JSON.stringify(sale.fields) === JSON.stringify(fields) ? 'same' : 'whole'
  }

  /** Asks the server whether it is paid. */
  async ask(): Promise<boolean> {
    const { isPaid = () => this.order.order_id && isOrderPaid(this.order.order_id) } = this.sale
    if (!this.isHeard && (await isPaid())) {
      this.isHeard = true
      this.close()
      this.tell()
    }
    return this.isHeard
  }

  /** The payment service says that it is paid. Nobody pays for it again before the server knows of it, too. */
  async report() {
    if (this.isHeard) return
    this.isReported = true
    this.follow()
    await this.ask()
  }

  /** Asks again and again: without end where the payment service says that it is paid. */
  follow() {
    if (open.has(this)) return
    open.add(this)
    this.askAfter(3000, 0)
  }

  close() {
    this.stop()
    open.delete(this)
  }

  private askAfter(pause: number, waited: number) {
    this.stop = after(pause, async () => {
      if (this.token !== storedToken()) return this.close()
      if (await this.ask()) {
        if (this.isReported) tellHeard()
        return
      }
      if (!open.has(this)) return
      if (waited + pause > patience && !this.isReported) this.close()
      else this.askAfter(Math.min(1.5 * pause, 60_000), waited + pause)
    })
  }
}

/** Those for anything of what is sold. What can be bought again waits for no news of the last time. */
export const openPayments = (sale: Pick<Sale, 'offer' | 'again'>) =>
  [...open].filter(payment => payment.covers(sale) && !(sale.again && payment.isReported))

/** It was paid for a moment ago, and the server doesn't know of it yet. */
export const isPaidFor = (...offer: unknown[]) => openPayments({ offer }).some(({ isReported }) => isReported)

/** For the end of the app. */
export const forgetOpenPayments = () => {
  for (const payment of open) payment.close()
}
