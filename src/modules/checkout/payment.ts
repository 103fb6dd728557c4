import { readonly, ref } from 'vue'
import { edition } from '@/config/edition'
import { studyChanged } from '@/modules/study/useStudyItems'
import { platform } from '@/platform/device'
import { canPay, requestPayment } from '@/platform/payment'
import { type Answer, recordOf } from '@/request/api'
import { confirm, hideToast, msg } from '@/runtime/feedback'
import { afterwards, topPage } from '@/runtime/stack'

export interface PayMethod {
  /** As the server takes it: 1 WeChat Pay, 3 Alipay, 2 coins. */
  payType: 1 | 3 | 2
  name: string
  icon: string
  color: string
  /** None: the server settles it alone. */
  service?: 'wxpay' | 'alipay'
}

/** What an order action answers. */
export interface CheckoutResult {
  order_id: number | string
  type: number
  /** For the payment service, unread. */
  prepay?: unknown
}

export interface Paid {
  order: CheckoutResult
  /** The server, when nothing was left to pay or coins paid it. */
  by: 'server' | 'service'
}

interface Payment {
  method: PayMethod
  /** The price on screen, where there is one. */
  due?: string
  /** Posts the order. */
  post: () => Promise<Answer<CheckoutResult>>
  paidInFull?: (order: CheckoutResult) => boolean
  askForCoins?: boolean
  /** What a payment says that the user has cancelled. */
  cancelled?: string
}

export const wechatPay: PayMethod = {
  payType: 1,
  name: '微信支付',
  icon: 'wechat-pay',
  color: '#2aae67',
  service: 'wxpay',
}
const alipay: PayMethod = {
  payType: 3,
  name: '支付宝支付',
  icon: 'alipay',
  color: '#1677ff',
  service: 'alipay',
}
const coinPay: PayMethod = { payType: 2, name: '医学币支付', icon: 'gold-coin', color: '#f0a93c' }

/** The ways to pay here; `coins`: the order may be paid with them. */
export function payMethods(coins: boolean): PayMethod[] {
  return [
    wechatPay,
    ...(edition() === 'app' ? [alipay] : []),
    ...(coins && platform() !== 'android' ? [coinPay] : []),
  ]
}

/** One order at a time in the whole app, also when its page was left: from the tap to what follows the payment. */
const underWay = ref(false)
export const paying = readonly(underWay)
/** Cancels what is to follow the last success. */
let stay = () => {}

async function alone<T>(act: () => Promise<T | undefined>): Promise<T | undefined> {
  if (underWay.value) return undefined
  underWay.value = true
  // How the last one failed says nothing about this one.
  hideToast()
  let done: T | undefined
  try {
    done = await act()
  } finally {
    underWay.value = !!done
  }
  if (done) studyChanged()
  return done
}

/** Orders, and pays what is left to pay. After a success nothing can be ordered before `afterPayment` has gone on. */
export const pay = (payment: Payment): Promise<Paid | undefined> => alone(() => settle(payment))

/** Orders what has a payment page of its own. After a success, too, `afterPayment` goes on. */
export const placeOrder = (post: Payment['post']): Promise<CheckoutResult | undefined> =>
  alone(async () => recordOf(await post(), 'prepay'))

/** Goes on once the success could be read, wherever the user is by then. */
export const afterPayment = (ms: number, go: () => void) => {
  stay = afterwards(ms, () => {
    underWay.value = false
    go()
  })
}

/** For the end of the app. */
export const clearPayment = () => {
  stay()
  underWay.value = false
}

async function settle({
  method,
  due = '1',
  post,
  paidInFull = order => order.type === 2,
  askForCoins = true,
  cancelled = edition() === 'web' ? '取消支付！' : '支付失败！',
}: Payment): Promise<Paid | undefined> {
  const { service } = method
  if (service && Number(due) > 0 && !canPay(service)) {
    msg('当前环境无法支付！')
    return undefined
  }
  if (!service && askForCoins) {
    const reply = await confirm({ text: '确定使用医学币支付吗？', confirmText: '确定', cancelText: '取消' })
    if (reply !== 'ok') return undefined
  }
  const page = topPage()
  const order = recordOf(await post(), 'prepay')
  if (!order) return undefined
  if (paidInFull(order)) return { order, by: 'server' }
  // Nobody is asked to pay for a page that was left.
  if (!service || !order.prepay || page !== topPage()) return undefined
  const outcome = await requestPayment(service, order.prepay)
  if (outcome === 'paid') return { order, by: 'service' }
  msg(outcome === 'cancelled' ? cancelled : '支付失败！')
  return undefined
}
