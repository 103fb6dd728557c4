import { edition, insideApp } from '@/config/edition'
import { type PaymentOutcome, type PaymentService, phoneHost } from './host'
import { acceptedByWechat, payInWechat } from './wechat'

/** The web edition can take payments only in WeChat's browser. Inside the phone app, it leaves them to the app. */
export async function canPay(service: PaymentService): Promise<boolean> {
  if (edition() === 'app') return !!phoneHost().pay
  return service === 'wxpay' && !insideApp() && (await acceptedByWechat())
}

/**
 * Passes an order, as the server has prepared it, to the payment service. Returns nothing if the payment broke off: the
 * money may have been taken all the same.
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
