import { readonly, ref } from 'vue'
import { studyChanged } from '@/modules/study/useStudyItems'
import { $http, apis, recordOf } from '@/request/api'
import type { Fields } from '@/request/core'
import { storedToken } from '@/request/session'
import { after } from '@/utils/clock'

/** What an order action answers. */
export interface CheckoutResult {
  order_id: number | string
  /** 1: still to be paid; 2: nothing is left to pay */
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

/** Said to a user who wants to pay for the same thing again. */
export const confirmingText = '已支付，正在确认，请稍候'

const heard = ref(0)
/** Rises when the server has learnt late of a payment: what is on screen may not show it yet. */
export const paymentsHeard = readonly(heard)

export function paymentHeardLate() {
  heard.value++
  studyChanged()
}

/** Those that the server is asked about again and again. */
const followed = new Set<OpenPayment>()

/** ms after which the server knows of every payment that was made. */
const patience = 120_000

const isOrderPaid = async (order_id: CheckoutResult['order_id']) =>
  recordOf(await $http<{ info?: object }>(apis.getPaySuc, { order_id }, { quiet: true }))?.info

/** A payment of which the phone or the server hasn't heard yet. */
export class OpenPayment {
  /** Resolves once the server says that it is paid. */
  readonly confirmed: Promise<'paid'>
  private isConfirmed = false
  private confirm = () => {}
  /** The payment service says that it is paid. */
  isReported = false
  private stopAsking = () => {}
  private readonly token = storedToken()

  constructor(
    private readonly sale: Sale,
    readonly order: CheckoutResult,
  ) {
    this.confirmed = new Promise(resolve => {
      this.confirm = () => resolve('paid')
    })
  }

  /**
   * "same": the very order of that sale; "whole": its offer, ordered otherwise; "part": one offer is a part of the
   * other.
   */
  overlap({ offer, fields }: Pick<Sale, 'offer'> & Partial<Sale>): 'part' | 'whole' | 'same' | undefined {
    const { sale } = this
    const differs = (part: unknown, i: number) =>
      part !== undefined && offer[i] !== undefined && String(part) !== String(offer[i])
    if (this.token !== storedToken() || sale.offer.some(differs)) return undefined
    if (String(sale.offer) !== String(offer)) return 'part'
    return JSON.stringify(sale.fields) === JSON.stringify(fields) ? 'same' : 'whole'
  }

  /** Whether it is paid. */
  async askServer(): Promise<boolean> {
    const { isPaid = () => this.order.order_id && isOrderPaid(this.order.order_id) } = this.sale
    if (!this.isConfirmed && (await isPaid())) {
      this.isConfirmed = true
      this.close()
      this.confirm()
    }
    return this.isConfirmed
  }

  /** The payment service says that it is paid. Nobody pays for it again before the server knows of it, too. */
  async report() {
    if (this.isConfirmed) return
    this.isReported = true
    this.keepAsking()
    await this.askServer()
  }

  /** Asks the server until it is paid. Gives up after a while, unless the payment service says that it is paid. */
  keepAsking() {
    if (followed.has(this)) return
    followed.add(this)
    this.askAfter(3000, 0)
  }

  close() {
    this.stopAsking()
    followed.delete(this)
  }

  private askAfter(pause: number, waited: number) {
    this.stopAsking = after(pause, async () => {
      if (this.token !== storedToken()) return this.close()
      if (await this.askServer()) {
        if (this.isReported) paymentHeardLate()
        return
      }
      if (!followed.has(this)) return
      if (waited + pause > patience && !this.isReported) this.close()
      else this.askAfter(Math.min(1.5 * pause, 60_000), waited + pause)
    })
  }
}

/** Those that overlap with a sale. What can be bought any number of times doesn't wait for a payment that was made. */
export const openPayments = (sale: Pick<Sale, 'offer' | 'again'>) =>
  [...followed].filter(payment => payment.overlap(sale) && !(sale.again && payment.isReported))

/** It was paid for a moment ago, and the server doesn't know of it yet. */
export const isPaidFor = (...offer: unknown[]) => openPayments({ offer }).some(({ isReported }) => isReported)

/** For the end of the app. */
export const forgetOpenPayments = () => {
  for (const payment of followed) payment.close()
}
