/** How the student of an agreement pays; method, reason and total are set once. Amounts are texts. */
export interface PaymentRecord {
  username: string
  collect_type: string
  collect_reason: string
  /** The total to be paid; 0 or empty until it is set. */
  collect_money: string
  /** Three sums: the discounts of all receipts so far, the amounts of these receipts, and what has no receipt yet. */
  coupon_money: string
  money: string
  not_money: string
  /** The agreement's price, suggested as the total. */
  tuition: string
  types: string[]
  reasons: string[]
  /** 1: the user is the agreement's teacher, else its student. */
  role_type: number
}

export interface ReceiptRow {
  id: number
  /** The receipt's number within its agreement, counted from 1. */
  num: number
  receipt_no: string
  money: string
  coupon_money: string
  /** "yyyy-MM-dd" */
  receipt_time: string
  status: number
}

export interface ReceiptRecord extends ReceiptRow {
  remark: string
  contract_id: number
  /** The teacher's saved signature. */
  sign_img: string
  /** Pictures: a sample, and the receipt itself once it is issued. */
  sample_img: string
  receipt_file: string
  role_type: number
}

/** Fields that stay texts even if they read like numbers. */
export const receiptTexts = ['collect_type', 'collect_reason', 'types', 'reasons', 'remark']

export const receiptStates: Record<number, { inList: string; onPage: string; colour: string }> = {
  0: { inList: '审核中', onPage: '待审核', colour: 'var(--wrong)' },
  1: { inList: '已拒绝', onPage: '已拒绝', colour: 'var(--text-3)' },
  2: { inList: '已开具', onPage: '已开具', colour: 'var(--right-text)' },
}
