import { atStart } from '../respond'
import { contractSubjects } from './contractClasses'
import { type Agreement, advance, launch, newNumber, type Status } from './contracts'
import { dayText, pastTime } from './dates'
import { portalUser } from './identities'
import { addReceipt, decideReceipt, payReasons, payTypes } from './receipts'
import { oldSignature, signatureOf } from './signatures'

const her = { username: '周佳怡', mobile: '13900139001' }

/**
 * The students with whom the sample teacher has agreements: one entry for each agreement, the oldest first. They fill
 * three pages of the teacher's list, and most are with one student, whose list is long, too.
 */
const launched: { username: string; mobile: string; status: Status }[] = [
  ...([3, 3, 6, 3, 3, 4, 3, 3, 3, 0, 3, 3, 2, 3, 1, 3, 6, 3, 4, 3, 2, 3, 0, 1, 1] as const).map(status => ({
    ...her,
    status,
  })),
  { username: '阿依古丽·买买提吐尔逊江', mobile: '13700137009', status: 1 },
  { username: '王晴', mobile: '13700137001', status: 3 },
  { username: '拉姆', mobile: '13700137008', status: 0 },
  // The sample user sees this agreement as soon as they have registered as a student with this phone number.
  { username: '林小雨', mobile: '13800138000', status: 1 },
]

function addSample({ status, ...who }: (typeof launched)[number], i: number) {
  const age = 3 * (launched.length - i)
  const subject = contractSubjects[i % 4]!
  const first = Math.floor(i / 4) % subject.children.length
  const tuition = [980_000, 398_000, 1_280_000, 268_050][i % 4]!
  const agreement = launch(
    portalUser('second'),
    newNumber(pastTime(age)),
    {
      ...who,
      subject_id: subject.value,
      classes_id: subject.children.slice(first, first + 1 + (i % 3)).map(({ value }) => value),
      year: 1 + (i % 4),
      tuition,
      money: i % 3 ? 100_000 : tuition,
      end_time: dayText(new Date(), 365 * (1 + (i % 4)) - age),
      remark: i % 4 ? '' : '学员常上夜班，请安排周末班次；\n首笔款于签署当日付清，余款分期。',
    },
    pastTime(age),
  )
  if (status > 0) advance(agreement, 1, pastTime(age - 0.4))
  if (status === 4) advance(agreement, 4, pastTime(age - 2), '学员逾期未签署')
  else {
    if (status > 1) {
      agreement.signature = oldSignature
      advance(agreement, 2, pastTime(age - 1.2))
    }
    if (status > 2) advance(agreement, 3, pastTime(age - 1.5))
    if (status === 6) advance(agreement, 6, pastTime(age - 2.5), '双方协商一致，剩余学费已原路退回')
  }
  return agreement
}

/** Adds a payment to an agreement. Its receipts are a day apart, the last one from yesterday. Amounts are in cents. */
function addPayment(agreement: Agreement, receipts: { money: number; coupon?: number; status?: number }[]) {
  agreement.payment = {
    collect_type: payTypes[agreement.id % payTypes.length]!,
    collect_reason: payReasons[agreement.id % payReasons.length]!,
    total: agreement.tuition,
  }
  for (const [i, { money, coupon = 0, status = 2 }] of receipts.entries()) {
    const time = pastTime(receipts.length - i)
    const remark = i % 2 ? '' : '已与学员当面核对到账金额'
    const entries = { money, coupon, receipt_time: time.slice(0, 10), remark, signature: oldSignature }
    const receipt = addReceipt(agreement, entries, time)
    if (status) decideReceipt(receipt, status, pastTime(receipts.length - i - 0.1))
  }
}

atStart(() => {
  signatureOf(portalUser('second')).saved = oldSignature
  const inForce = launched
    .map(addSample)
    .filter(({ status, mobile }) => status === 3 && mobile === her.mobile)
  const [oldest] = inForce
  const [paid, unpaid, newest] = inForce.slice(-3)
  addPayment(oldest!, [{ money: 20_000, coupon: 5000 }, ...Array(11).fill({ money: 20_000 })])
  addPayment(paid!, [{ money: paid!.tuition }])
  addPayment(unpaid!, [])
  addPayment(newest!, [
    { money: 100_000 },
    { money: 50_000, coupon: 10_000, status: 1 },
    { money: 30_050, coupon: 1000, status: 0 },
  ])
})
