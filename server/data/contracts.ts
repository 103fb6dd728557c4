import { atStart } from '../respond'
import type { User } from '../users'
import { handIn, isRefused, type Reviewed, review } from './backOffice'
import { contractSubjects } from './contractClasses'
import { timeText } from './dates'
import { identityOf, studentOf, studentWith } from './identities'
import { inYuan } from './money'
import { type Payment, type Receipt, reviewReceipt } from './receipts'
import { type Signature, signatureUrl } from './signatures'

export interface Step {
  title: string
  remark: string
}

/** What a teacher fills in to make an agreement with a student. Amounts are in cents. */
export interface Terms {
  username: string
  mobile: string
  subject_id: number
  classes_id: number[]
  year: number
  tuition: number
  money: number
  end_time: string
  remark: string
}

/** The title of each status of an agreement, and the field that holds the date on which the status was reached. */
const stages = {
  0: { title: '发起协议', date: 'create_time' },
  1: { title: '初审通过', date: 'first_time' },
  2: { title: '学员签署', date: 'sign_time' },
  3: { title: '协议生效', date: 'second_time' },
  4: { title: '协议失效', date: 'invalid_time' },
  6: { title: '协议终止', date: 'stop_time' },
} as const

export type Status = keyof typeof stages

const noDates = {
  create_time: '',
  first_time: '',
  sign_time: '',
  second_time: '',
  invalid_time: '',
  stop_time: '',
}

export interface Agreement extends Terms, Reviewed {
  id: number
  contract_no: string
  status: Status
  dates: typeof noDates
  teacher: User
  /** The teacher's name, and the company's name and phone number, as they were when the agreement was launched. */
  nickname: string
  first_name: string
  first_phone: string
  /**
   * The student's identity number. Empty until a user with the student's phone number has confirmed their identity as a
   * student.
   */
  id_card: string
  /** What has happened to the agreement, the newest first. */
  steps: Step[]
  signature?: Signature
  payment?: Payment
  receipts: Receipt[]
}

const agreements: Agreement[] = []
let lastNumber = 0

atStart(() => {
  agreements.length = 0
  lastNumber = 0
})

export const newNumber = (time = timeText()) =>
  `LCPX${time.slice(0, 10).replaceAll('-', '')}${String(++lastNumber).padStart(4, '0')}`

/**
 * The identity number of the student with this phone number. Empty if no user with this phone number is certified as a
 * student.
 */
function idCardOf(mobile: string) {
  const owner = studentWith('mobile', mobile)
  return owner ? studentOf(owner)!.id_card : ''
}

/** Gives an agreement a new status, stores the date of this change, and adds the change to the agreement's history. */
export function advance(agreement: Agreement, status: Status, time = timeText(), reason = '') {
  const { title, date } = stages[status]
  agreement.status = status
  agreement.dates[date] = time
  const who = { 0: agreement.nickname, 2: agreement.username }[status as number] ?? '教务部'
  agreement.steps.unshift({ title, remark: [who, time, reason].join(' ').trim() })
}

export function launch(teacher: User, contract_no: string, terms: Terms, time = timeText()): Agreement {
  const { username, company } = identityOf(teacher)!
  const agreement: Agreement = {
    ...terms,
    id: 501 + agreements.length,
    contract_no,
    status: 0,
    dates: { ...noDates },
    teacher,
    nickname: username,
    first_name: company!.name,
    first_phone: company!.phone,
    id_card: idCardOf(terms.mobile),
    steps: [],
    receipts: [],
  }
  agreements.push(agreement)
  advance(agreement, 0, time)
  return agreement
}

export function changeTerms(agreement: Agreement, terms: Terms) {
  if (terms.mobile !== agreement.mobile) agreement.id_card = idCardOf(terms.mobile)
  Object.assign(agreement, terms, { status: 0 })
  agreement.steps.unshift({ title: '修改协议', remark: `${agreement.nickname} ${timeText()}` })
  handIn(agreement)
}

/** Links a student's identity to the agreements that teachers made earlier for the student's phone number. */
export function claimAgreements({ mobile, id_card }: { mobile: string; id_card: string }) {
  for (const agreement of agreements)
    if (!agreement.id_card && agreement.mobile === mobile) agreement.id_card = id_card
}

/** Returns the agreement after the simulated back office has made all decisions about it that are due by now. */
function current(agreement: Agreement) {
  review(agreement, time => {
    if (agreement.status === 2) advance(agreement, 3, time)
    else if (isRefused(agreement.remark)) advance(agreement, 4, time, '初审未通过：备注与标准协议不符')
    else advance(agreement, 1, time)
  })
  for (const receipt of agreement.receipts) reviewReceipt(receipt)
  return agreement
}

/** The user's side in an agreement. 1: the teacher, 2: the student, undefined: neither of them. */
export function sideOf(user: User, agreement: Agreement) {
  if (agreement.teacher === user) return 1
  const id_card = studentOf(user)?.id_card
  return id_card && id_card === agreement.id_card ? 2 : undefined
}

/** The user's agreements as teacher (`side` 1) or student (2), the newest first. */
export const agreementsOf = (user: User, side: number) =>
  agreements
    .filter(agreement => sideOf(user, agreement) === side)
    .map(current)
    .reverse()

export const notYours = '协议不存在或无权查看'

/** An agreement, if the user is its teacher or its student. */
export function agreementOf(user: User, id: unknown) {
  const agreement = agreements.find(agreement => agreement.id === Number(id))
  return agreement && sideOf(user, agreement) ? current(agreement) : undefined
}

/** Finds an agreement by its number, for any user: whoever knows the number may see the agreement as a picture. */
export const agreementWith = (no: unknown) => agreements.find(({ contract_no }) => contract_no === no)

export function receiptWith(field: 'id' | 'receipt_no', value: unknown) {
  for (const agreement of agreements) {
    const receipt = agreement.receipts.find(receipt => receipt[field] === value)
    if (receipt) return { agreement: current(agreement), receipt }
  }
  return undefined
}

const subjectOf = ({ subject_id }: Terms) => contractSubjects.find(({ value }) => value === subject_id)!

export const classNames = (terms: Terms) =>
  subjectOf(terms)
    .children.filter(({ value }) => terms.classes_id.includes(value))
    .map(({ label }) => label)
    .join('、')

/** The picture with the standard text for agreements on a subject. The newest subject has no such text yet. */
export const standardText = (subject_id: number) =>
  subject_id === 21 ? '' : `/files/contract/text.svg?subject=${subject_id}&edition=2027`

export function agreementRecord(user: User, agreement: Agreement) {
  const { teacher, dates, steps, signature, payment, receipts, due, ...record } = agreement
  const { contract_no, status, subject_id, tuition, money } = record
  return {
    ...record,
    ...dates,
    role_type: sideOf(user, agreement),
    edit_status: status < 2 ? 1 : 0,
    subject_name: subjectOf(agreement).label,
    classes_name: classNames(agreement),
    tuition: inYuan(tuition),
    money: inYuan(money),
    agree_file: standardText(subject_id),
    contract_file: signature ? `/files/contract/document.svg?no=${contract_no}&state=${status}` : '',
    sign_img: signatureUrl(user),
  }
}

/**
 * An agreement as the lists of its teacher (`side` 1) and its student (2) show it: with the name of the other person,
 * and the date on which it got its present status.
 */
export function agreementRow(side: number, agreement: Agreement) {
  const { id, contract_no, status, teacher, dates } = agreement
  const { date } = stages[status]
  const person =
    side === 1 ? agreement : { username: agreement.nickname, mobile: identityOf(teacher)!.mobile }
  return {
    id,
    contract_no,
    status,
    classes_name: classNames(agreement),
    username: person.username,
    mobile: person.mobile,
    [date]: dates[date],
  }
}
