/**
 * How a student pays for an agreement. Once the teacher has saved the payment method, the reason and the total amount
 * to be paid, they can't be changed. Amounts are texts, but `recordOf` turns some, like "980.55", into numbers.
 */
export interface PaymentRecord {
  username: string
  collect_type: string
  collect_reason: string
  /** The total amount to be paid. It is "0.00" or empty until the teacher has set it. */
  collect_money: string
  /**
   * `coupon_money` and `money`: the discounts and the amounts on all receipts so far, added up without the refused
   * receipts. `not_money`: the part of the total for which there is no receipt yet.
   */
  coupon_money: string
  money: string
  not_money: string
  /** The tuition fee in the agreement. The teacher's form suggests it as the total amount to be paid. */
  tuition: string
  types: string[]
  reasons: string[]
  /** The user's role in the agreement: 1 for the teacher, any other number for the student. */
  role_type: number
}

export interface ReceiptRow {
  id: number
  /** The receipt's number within its agreement, counted from 1. */
  num: number
  receipt_no: string
  money: string
  coupon_money: string
  /** The day on which the receipt is issued, like "2026-03-31". */
  receipt_time: string
  status: number
}

export interface ReceiptRecord extends ReceiptRow {
  remark: string
  contract_id: number
  /** The user's saved signature. */
  sign_img: string
  /**
   * The addresses of two pictures: a sample receipt, and this receipt. The second is empty until the receipt is issued.
   */
  sample_img: string
  receipt_file: string
  role_type: number
}

/** `recordOf` turns texts that look like numbers into numbers. It must leave these fields as texts. */
export const receiptTexts = ['collect_type', 'collect_reason', 'types', 'reasons', 'remark']

export const receiptStates: Record<number, { inList: string; onPage: string; colour: string }> = {
  0: { inList: '审核中', onPage: '待审核', colour: 'var(--wrong)' },
  1: { inList: '已拒绝', onPage: '已拒绝', colour: 'var(--text-3)' },
  2: { inList: '已开具', onPage: '已开具', colour: 'var(--right-text)' },
}
