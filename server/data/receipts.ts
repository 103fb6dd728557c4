import { atStart } from '../respond'
import { isRefused, type Reviewed, review } from './backOffice'
import type { Agreement, Step } from './contracts'
import { timeText } from './dates'
import { inYuan } from './money'
import type { Signature } from './signatures'

/** The part of a receipt that the teacher fills in and signs. Amounts are in cents. */
export interface ReceiptEntries {
  money: number
  coupon: number
  receipt_time: string
  remark: string
  signature: Signature
}

export interface Receipt extends ReceiptEntries, Reviewed {
  id: number
  num: number
  receipt_no: string
  /** How far the receipt is. 0: under review, 1: refused, 2: issued */
  status: number
  /** What has happened to the receipt, like "issued" or "refused". The newest step comes first. */
  steps: Step[]
}

/**
 * How and for what a student pays, and the total price in cents. This is set once for an agreement, and holds for all
 * its receipts.
 */
export interface Payment {
  collect_type: string
  collect_reason: string
  total: number
}

export const payTypes = ['微信转账', '支付宝', '银行转账', '现金', '刷卡（含分期付款）']
export const payReasons = ['培训费', '教材费', '培训费及教材费（含邮寄）', '补考重读费']

let lastId = 0

atStart(() => {
  lastId = 800
})

/**
 * Adds up an agreement's receipts, and tells for how much money there is no receipt yet (`open`). Refused receipts
 * don't count, nor does `changed`, a receipt whose amounts the teacher is replacing.
 */
export function sumsOf({ payment, receipts }: Agreement, changed?: Receipt) {
  const counted = receipts.filter(receipt => receipt.status !== 1 && receipt !== changed)
  const money = counted.reduce((sum, receipt) => sum + receipt.money, 0)
  const coupon = counted.reduce((sum, receipt) => sum + receipt.coupon, 0)
  return { money, coupon, open: (payment?.total ?? 0) - money - coupon }
}

export function addReceipt(agreement: Agreement, entries: ReceiptEntries, time = timeText()): Receipt {
  const id = ++lastId
  const receipt: Receipt = {
    ...entries,
    id,
    receipt_no: `SJ${time.slice(0, 4)}${String(id).padStart(6, '0')}`,
    num: agreement.receipts.length + 1,
    status: 0,
    steps: [{ title: '开具收据', remark: `${agreement.nickname} ${time}` }],
  }
  agreement.receipts.push(receipt)
  return receipt
}

export function decideReceipt(receipt: Receipt, status: number, time: string) {
  receipt.status = status
  receipt.steps.unshift(
    status === 1
      ? { title: '审核拒绝', remark: `财务部 ${time} 与到账记录不符，请修改后重新提交` }
      : { title: '收据已开具', remark: `财务部 ${time}` },
  )
}

export const reviewReceipt = (receipt: Receipt) =>
  review(receipt, time => decideReceipt(receipt, isRefused(receipt.remark) ? 1 : 2, time))

export const receiptRow = ({ id, num, receipt_no, money, coupon, receipt_time, status }: Receipt) => ({
  id,
  num,
  receipt_no,
  money: inYuan(money),
  coupon_money: inYuan(coupon),
  receipt_time,
  status,
})
