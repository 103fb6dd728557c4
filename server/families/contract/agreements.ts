/*
 * Handles agreements between teachers and students, from launch to signature. Side 1 is the
 * teacher who launches an agreement, side 2 the student who signs it. `termsOf` checks the terms
 * for both launching and editing, and `agreementOf` finds an agreement for the user who asks. The
 * status controls what is allowed: terms can be changed up to status 1, signing needs exactly
 * status 1 and moves the agreement to 2. A student has to save a signature with `contract/sign`
 * before `contract/sign_action` can attach it.
 */
import { isMobile } from '../../data/accounts'
import { handIn } from '../../data/backOffice'
import { contractSubjects, contractTuitions, contractYears } from '../../data/contractClasses'
import { dayText, isDay } from '../../data/dates'
import { answer, type Call, morePages, pageOf, refuse, success } from '../../respond'
import '../../data/contractSamples'
import {
  advance,
  agreementOf,
  agreementRecord,
  agreementRow,
  agreementsOf,
  agreementWith,
  changeTerms,
  launch,
  newNumber,
  notYours,
  sideOf,
  standardText,
  type Terms,
} from '../../data/contracts'
import { noStudent, noTeacher, studentOf, teacherOf } from '../../data/identities'
import { centsOf } from '../../data/money'
import { saveSignature, signatureOf } from '../../data/signatures'

/** One page of the user's agreements. The keyword is searched in the texts that the app's list shows. */
function listFor({ user, fields }: Call, side: 1 | 2) {
  // The role must match the list: a teacher can't open the students' list without a student
  // identity, and the reverse.
  const identity = side === 1 ? teacherOf(user) : studentOf(user)
  if (!identity) return side === 1 ? noTeacher : noStudent
  // -1, also the default, stands for agreements of any status.
  const type = Number(fields.type ?? -1)
  const keyword = String(fields.keyword ?? '')
  // The list shows these labels in front of the name. They are part of the searched text, so a
  // keyword such as `乙方：王` finds rows too.
  const label = side === 1 ? '乙方：' : '经办人：'
  const rows = agreementsOf(user, side)
    .filter(({ status }) => type === -1 || status === type)
    .map(agreement => agreementRow(side, agreement))
    .filter(({ classes_name, contract_no, username, mobile }) =>
      [classes_name, `NO：${contract_no}`, label + username, mobile].some(text => text.includes(keyword)),
    )
  const { username, mobile, company } = identity
  const info = { avatar: user.avatar, username, mobile }
  // Teachers get more than students: the company name and the fields of both ways of paging.
  if (side === 2) return success({ info, ...pageOf(rows, fields) })
  return success({
    info: { ...info, company_name: company?.name ?? '' },
    ...pageOf(rows, fields),
    ...morePages(rows, fields),
  })
}

answer('contract/staff_list', call => listFor(call, 1), 'user')
answer('contract/student_list', call => listFor(call, 2), 'user')

answer(
  'contract/info',
  ({ user, fields }) => {
    const agreement = agreementOf(user, fields.id)
    if (!agreement) return refuse(notYours)
    return success({ info: agreementRecord(user, agreement), lists: agreement.steps })
  },
  'user',
)

/** The terms of an agreement, as the teacher has sent them, or a text that says what is wrong with them. */
function termsOf(fields: Record<string, any>): Terms | string {
  const username = String(fields.username ?? '').trim()
  if (!username) return '请输入乙方姓名'
  const mobile = String(fields.mobile)
  if (!isMobile(mobile)) return '乙方手机号格式不正确'
  const subject = contractSubjects.find(({ value }) => value === Number(fields.subject_id))
  if (!subject) return '请选择报考学科'
  // An empty or missing field gives a list with one empty text. It matches no class, so the check
  // below refuses it.
  const chosen = String(fields.classes_id ?? '').split(',')
  const classes_id = subject.children
    .map(({ value }) => value)
    .filter(value => chosen.includes(String(value)))
  // Compares counts to catch ids that the subject doesn't have. If only 3 belongs to the subject,
  // `3,9` leaves one class of two and is refused. So is `3,3`, because each class is found once.
  if (!classes_id.length || classes_id.length !== chosen.length) return '报考班次与学科不符，请重新选择'
  if (classes_id.length > 3) return '最多可选择3个班次'
  const year = Number(fields.year)
  if (!contractYears.includes(year)) return '请选择协议学年'
  const tuition = centsOf(fields.tuition)
  // Refuses an unreadable amount as well as zero. The first payment below may be zero, so it is
  // compared with `undefined` instead.
  if (!tuition) return '学费金额不正确'
  const money = centsOf(fields.money)
  if (money === undefined) return '首笔款金额不正确'
  if (money > tuition) return '首笔款不能大于学费'
  const remark = String(fields.remark ?? '')
  if (remark.length > 500) return '备注不能超过500字'
  // Counts 365 days for each year, so a year value of 2 passes 730. When an agreement is edited,
  // the date sent by the teacher replaces this one.
  const end_time = dayText(new Date(), 365 * year)
  return { username, mobile, subject_id: subject.value, classes_id, year, tuition, money, end_time, remark }
}

const choices = { years: contractYears, tuitions: contractTuitions }

answer(
  'contract/launch',
  ({ user, fields, request }) => {
    const identity = teacherOf(user)
    if (!identity) return noTeacher
    if (!identity.company) return refuse('请先认证公司代码')
    // Opening the form hands out a new number and the choices. The POST request has to send such a
    // number back.
    if (request.method !== 'POST') {
      const agree_file = standardText(contractSubjects[0]!.value)
      return success({
        info: { contract_no: newNumber(), ...choices, agree_file },
        classes: contractSubjects,
      })
    }
    const terms = termsOf(fields)
    if (typeof terms === 'string') return refuse(terms)
    const { contract_no } = fields
    if (!/^LCPX\d{12}$/.test(contract_no)) return refuse('协议编号不正确')
    // Keeps numbers unique. It also stops a form that is sent twice from launching a second
    // agreement.
    if (agreementWith(contract_no)) return refuse('该编号的协议已发起')
    handIn(launch(user, contract_no, terms))
    return success(null, '提交成功')
  },
  'user',
)

answer(
  'contract/launch_edit',
  ({ user, fields, request }) => {
    const agreement = agreementOf(user, fields.id)
    // `agreementOf` also finds agreements for the student's side, as signing relies on it, so the
    // side is checked separately here.
    if (!agreement || sideOf(user, agreement) !== 1) return refuse(notYours)
    if (request.method !== 'POST')
      return success({ info: { ...agreementRecord(user, agreement), ...choices }, classes: contractSubjects })
    // Signing moves the status to 2. From then on the terms must stay as the student signed them.
    if (agreement.status > 1) return refuse('学员已签署，协议不能修改')
    const terms = termsOf(fields)
    if (typeof terms === 'string') return refuse(terms)
    if (!isDay(fields.end_time)) return refuse('协议到期日期不正确')
    // `end_time` comes after the spread, so it replaces the date that `termsOf` worked out from
    // today.
    changeTerms(agreement, { ...terms, end_time: fields.end_time })
    return success(null, '提交成功')
  },
  'user',
)

answer(
  'contract/sign',
  ({ user, fields }) => {
    // Only saves the signature for the user. No agreement changes until `contract/sign_action`.
    const signature = saveSignature(user, fields.base64)
    return signature ? success({ url: signature.url }, '保存成功') : refuse('签名图片格式不正确')
  },
  'user',
)

answer(
  'contract/sign_action',
  ({ user, fields }) => {
    const agreement = agreementOf(user, fields.id)
    if (!agreement) return refuse(notYours)
    if (sideOf(user, agreement) !== 2) return refuse('只有学员本人可以签署')
    // Also refuses a second signature, since the first one has moved the status to 2.
    if (agreement.status !== 1) return refuse('协议当前状态不能签署')
    const { saved } = signatureOf(user)
    if (!saved) return refuse('请先保存签名')
    // The signature is attached before the status moves on, so an agreement signed here never has
    // status 2 without one.
    agreement.signature = saved
    advance(agreement, 2)
    handIn(agreement)
    return success(null, '签署成功')
  },
  'user',
)
