import { edition, insideApp } from '@/config/edition'
import { type PaymentOutcome, type PaymentService, phoneHost } from './host'
import { acceptedByWechat, payInWechat } from './wechat'

/** The web edition knows WeChat's browser alone; inside the app it leaves payments to the app. */
export async function canPay(service: PaymentService): Promise<boolean> {
  if (edition() === 'app') return !!phoneHost().pay
  return service === 'wxpay' && !insideApp() && (await acceptedByWechat())
}

/** Hands the payment service what the server prepared for it. Nothing: it broke off, and may have taken the money. */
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
