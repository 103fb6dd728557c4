import { edition, insideApp } from '@/config/edition'
import { type PaymentOutcome, type PaymentService, phoneHost } from './host'
import { acceptedByWechat, payInWechat } from './wechat'

/**
 * Whether the user can pay here by this service. Browsers can only use WeChat's service, and only in WeChat's own
 * browser. A web page inside the phone app never takes payments itself: the app does that.
 */
export async function canPay(service: PaymentService): Promise<boolean> {
  if (edition() === 'app') return !!phoneHost().pay
  return service === 'wxpay' && !insideApp() && (await acceptedByWechat())
}

/**
 * Passes an order, as the server has prepared it, to the payment service. If the payment breaks off, this returns
 * nothing rather than "failed": the money may have been taken all the same.
 */
export async function requestPayment(
  service: PaymentService,
  prepay: unknown,
): Promise<PaymentOutcome | undefined> {
  if (!(await canPay(service))) return 'failed'
  try {
    return await (edition() === 'app' ? phoneHost().pay!(service, prepay) : payInWechat(prepay))
  } catch {
    return undefined
  }
}
