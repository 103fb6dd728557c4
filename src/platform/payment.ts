import { edition } from '@/config/edition'
import { type PaymentOutcome, type PaymentService, phoneHost } from './host'
import { insideApp } from './webView'

/** Browsers know WeChat Pay alone; a web page inside the app leaves payments to the app. */
export function canPay(service: PaymentService): boolean {
  if (!phoneHost().pay || insideApp()) return false
  return edition() === 'app' || service === 'wxpay'
}

/** Hands the payment service what the server prepared for it. */
export async function requestPayment(service: PaymentService, prepay: unknown): Promise<PaymentOutcome> {
  try {
    return canPay(service) ? await phoneHost().pay!(service, prepay) : 'failed'
  } catch {
    return 'failed'
  }
}
