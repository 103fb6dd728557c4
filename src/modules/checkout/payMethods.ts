import { edition } from '@/config/edition'
import { platform } from '@/platform/device'

export interface PayMethod {
  /** The server's number for this way to pay: 1 WeChat Pay, 3 Alipay, 2 coins. */
  payType: 1 | 3 | 2
  name: string
  icon: string
  color: string
  /** The payment service that takes the money. Missing for coins, which our own server deducts. */
  service?: 'wxpay' | 'alipay'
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

/** The ways to pay on this device. `coins`: whether the order may be paid with the app's own coins (医学币). */
export function payMethods(coins: boolean): PayMethod[] {
  return [
    wechatPay,
    ...(edition() === 'app' ? [alipay] : []),
    ...(coins && platform() !== 'android' ? [coinPay] : []),
  ]
}
