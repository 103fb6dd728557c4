/*
 * Handles the receipts of an agreement: listing them with their totals, saving the payment
 * details, and issuing, changing and reading single receipts. The steps depend on each other: the
 * agreement must be in force (status 3), then its payment is saved once, and only then can
 * receipts be added against the amount still open. openTo and receiptOf find the record and check
 * the user's side, and entriesOf checks the typed values. openTo and entriesOf report a failure as
 * a text, which the caller turns into a refusal. New and changed receipts both end in handIn with
 * the same delay.
 */
import { handIn } from '../../data/backOffice'
import { type Agreement, agreementOf, notYours, receiptWith, sideOf } from '../../data/contracts'
import { isDay, timeText } from '../../data/dates'
import { centsOf, inYuan } from '../../data/money'
import {
  addReceipt,
  payReasons,
  payTypes,
  type Receipt,
  type ReceiptEntries,
  receiptRow,
  sumsOf,
} from '../../data/receipts'
import { signatureOf, signatureUrl } from '../../data/signatures'
import { answer, type Call, refuse, success } from '../../respond'
import type { User } from '../../users'

answer(
  'contract/receipt',
  ({ user, fields }) => {
    const agreement = agreementOf(user, fields.id)
    if (!agreement) return refuse(notYours)
    if (agreement.status !== 3) return refuse('协议生效后才能查看收据')
    const { payment, receipts, username, tuition } = agreement
    // Until a payment is saved, the answer carries a collect_money of zero, while coupon_money,
    // money and not_money are empty texts. The app can thus tell "nothing saved yet" from a real
    // amount of zero.
    const { money, coupon, open } = sumsOf(agreement)
    return success({
      info: {
        username,
        collect_type: payment?.collect_type ?? '',
        collect_reason: payment?.collect_reason ?? '',
        collect_money: inYuan(payment?.total ?? 0),
        coupon_money: payment ? inYuan(coupon) : '',
        money: payment ? inYuan(money) : '',
        not_money: payment ? inYuan(open) : '',
        tuition: inYuan(tuition),
        types: payTypes,
        reasons: payReasons,
        role_type: sideOf(user, agreement),
      },
      lists: receipts.map(receiptRow),
    })
  },
  'user',
)

/**
 * The agreement, if it is in force and the user is its teacher. Otherwise a text that says why the user can't issue
 * receipts for it.
 */
function openTo(user: User, id: unknown): Agreement | string {
  const agreement = agreementOf(user, id)
  if (!agreement) return notYours
  // Side 1 is the teacher. This check comes before the one on the status, so the other side learns
  // that the action isn't theirs, whatever state the agreement is in.
  if (sideOf(user, agreement) !== 1) return '只有经办老师可以操作'
  return agreement.status === 3 ? agreement : '协议未生效，不能开具收据'
}

answer(
  'contract/receipt_action',
  ({ user, fields: { id, collect_type, collect_reason, collect_money } }) => {
    const agreement = openTo(user, id)
    if (typeof agreement === 'string') return refuse(agreement)
    // Once set, the payment can't be replaced by this call, so the total doesn't shift under
    // receipts that are issued later.
    if (agreement.payment) return refuse('收款信息已保存，不可修改')
    if (!payTypes.includes(collect_type)) return refuse('请选择收款方式')
    if (!payReasons.includes(collect_reason)) return refuse('请选择收款事由')
    const total = centsOf(collect_money)
    if (!total) return refuse('请准确填写收款总金额')
    agreement.payment = { collect_type, collect_reason, total }
    return success(null, '保存成功')
  },
  'user',
)

/**
 * Checks what a teacher has entered for a receipt. Returns the entered values, or a text that says what is wrong.
 * `open`: the amount, in cents, for which there is no receipt yet.
 */
function entriesOf({ user, fields }: Call, open: number): ReceiptEntries | string {
  const money = centsOf(fields.money)
  if (!money) return '请填写正确的开具金额'
  // A missing or empty coupon counts as 0, which is valid. That is why the next line compares with
  // undefined, whereas the amount of the receipt itself must not be 0.
  const coupon = centsOf(fields.coupon_money || 0)
  if (coupon === undefined) return '请填写正确的优惠金额'
  // Amount and coupon together use up what is open. With 50000 cents open, 48000 plus a coupon of
  // 2000 passes, but 48000 plus 3000 makes 51000 and is refused.
  if (money + coupon > open) return `金额加优惠不能超过未开具的${inYuan(open)}元`
  if (!isDay(fields.receipt_time)) return '请选择正确的开具时间'
  const signature = signatureOf(user).saved
  if (!signature) return '请先保存签名'
  return { money, coupon, receipt_time: fields.receipt_time, remark: String(fields.remark ?? ''), signature }
}

/** How long a teacher can change a new receipt, in milliseconds. Then the back office decides on it. */
const timeToChange = 30_000

answer(
  'contract/receipt_add',
  call => {
    const { user, fields, request } = call
    const agreement = openTo(user, fields.contract_id)
    if (typeof agreement === 'string') return refuse(agreement)
    if (!agreement.payment) return refuse('请先保存收款信息')
    // Any method but POST asks for the data of the empty form. With two receipts issued, num is 3,
    // the number of the next one. Nothing is stored on this path.
    if (request.method !== 'POST') {
      const { id, receipts } = agreement
      return success({ info: { id, num: receipts.length + 1, sign_img: signatureUrl(user) } })
    }
    const entries = entriesOf(call, sumsOf(agreement).open)
    if (typeof entries === 'string') return refuse(entries)
    const receipt = addReceipt(agreement, entries)
    handIn(receipt, timeToChange)
    return success({ id: receipt.id }, '开具成功')
  },
  'user',
)

/** A receipt, if it belongs to one of the user's agreements. */
function receiptOf(user: User, id: unknown) {
  // A receipt of a stranger's agreement gives undefined, just like an unknown id, so callers give
  // both the same refusal and don't reveal that the receipt exists.
  const found = receiptWith('id', Number(id))
  return found && sideOf(user, found.agreement) ? found : undefined
}

const receiptRecord = (user: User, agreement: Agreement, receipt: Receipt) => ({
  ...receiptRow(receipt),
  remark: receipt.remark,
  contract_id: agreement.id,
  sign_img: signatureUrl(user),
  sample_img: '/files/contract/receipt.svg',
  receipt_file: receipt.status === 2 ? `/files/contract/receipt.svg?no=${receipt.receipt_no}` : '',
  role_type: sideOf(user, agreement),
})

const noReceipt = '收据不存在或无权查看'

answer(
  'contract/receipt_edit',
  call => {
    const { user, fields, request } = call
    const found = receiptOf(user, fields.id)
    if (!found) return refuse(noReceipt)
    const { agreement, receipt } = found
    // receiptOf accepts either side of the agreement, so the teacher has to be checked for
    // separately here.
    if (sideOf(user, agreement) !== 1) return refuse('只有经办老师可以操作')
    if (request.method !== 'POST') return success({ info: receiptRecord(user, agreement, receipt) })
    if (receipt.status === 2) return refuse('收据已开具，不能修改')
    // The receipt being changed is passed along too, unlike in contract/receipt_add, where the new
    // receipt doesn't exist yet when the open amount is worked out.
    const entries = entriesOf(call, sumsOf(agreement, receipt).open)
    if (typeof entries === 'string') return refuse(entries)
    // The receipt is changed in place, so it keeps its id and its history. Setting the status back
    // to 0 goes with handing it in again below. By now all checks have passed, so a refused change
    // leaves the old values untouched.
    Object.assign(receipt, entries, { status: 0 })
    // The newest step goes to the front, and contract/receipt_info sends the steps in this stored
    // order.
    receipt.steps.unshift({ title: '修改收据', remark: `${agreement.nickname} ${timeText()}` })
    handIn(receipt, timeToChange)
    return success({ id: receipt.id }, '修改成功')
  },
  'user',
)

answer(
  'contract/receipt_info',
  ({ user, fields }) => {
    const found = receiptOf(user, fields.id)
    if (!found) return refuse(noReceipt)
    const { agreement, receipt } = found
    return success({ info: receiptRecord(user, agreement, receipt), lists: receipt.steps })
  },
  'user',
)
