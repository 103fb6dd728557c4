/*
 * Lets a user prove to be a teacher (type 1) or a student (type 2) before using agreements. A
 * teacher's application starts with status 0 and is handed in for a decision, while a student gets
 * status 2 or 1 at once. Status 2 means certified, 1 refused and -1 cancelled. Both forms share
 * the checks in `wrongIdentity` and the clean-up in `entriesOf`. Once a student is certified or
 * changes the phone number, `claimAgreements` runs with the new details.
 */
import { codeRefusal, isMobile } from '../../data/accounts'
import { handIn, isRefused } from '../../data/backOffice'
import { claimAgreements } from '../../data/contracts'
import {
  companies,
  type Identity,
  identityOf,
  isIdentityNumber,
  noStudent,
  noTeacher,
  removeIdentity,
  setIdentity,
  studentOf,
  studentWith,
  teacherOf,
} from '../../data/identities'
import { answer, refuse, success } from '../../respond'

answer(
  'contract/index',
  ({ user }) => {
    const identity = identityOf(user)
    // If `info` is missing, the app asks whether the user is a teacher or a student. Users whose application for one of
    // these roles was refused (status 1) are asked again.
    if (!identity || identity.status === 1) return success({})
    return success({ info: { type: identity.type, status: identity.status } })
  },
  'user',
)

answer(
  'contract/sms_action',
  ({ fields }) => (isMobile(fields.mobile) ? success() : refuse('手机号格式不正确')),
  'user',
)

const noCompany = refuse('公司代码不存在，请向公司管理员核对')

answer(
  'contract/password',
  ({ fields }) => {
    // The map's keys are the company passwords. The answer gives the `number_code`, which the
    // teacher's application sends back instead of the password.
    const company = companies.get(fields.password)
    return company ? success({ info: { name: company.name, number_code: company.number_code } }) : noCompany
  },
  'user',
)

answer(
  'contract/staff_company',
  ({ fields, user }) => {
    const identity = teacherOf(user)
    if (!identity) return noTeacher
    const company = companies.get(fields.password)
    if (!company) return noCompany
    // Replaces the company of an existing teacher. Without a company, `contract/launch` refuses to
    // start an agreement.
    identity.company = company
    return success(null, '认证成功')
  },
  'user',
)

/** The refusal for a wrong name, identity number, phone number or SMS code. Undefined if all four are right. */
function wrongIdentity(fields: Record<string, any>) {
  if (!String(fields.username ?? '').trim()) return refuse('请填写姓名')
  if (!isIdentityNumber(fields.id_card)) return refuse('身份证号格式不正确')
  return codeRefusal(fields)
}

/**
 * Brings the entries into one form, so that later comparisons work: spaces around the name go, and
 * a final `x` in the identity number becomes `X`. Call it after `wrongIdentity`, since a missing
 * field would turn into the text 'undefined'.
 */
const entriesOf = ({ username, id_card, mobile }: Record<string, any>) => ({
  username: String(username).trim(),
  id_card: String(id_card).toUpperCase(),
  mobile: String(mobile),
})

answer(
  'contract/staff',
  ({ user, fields, request }) => {
    const identity = identityOf(user)
    if (request.method !== 'POST') {
      // A student, or a user without an identity, gets an empty answer here, so the details of one
      // role never appear in the form of the other.
      if (identity?.type !== 1) return success({})
      const { status, username, id_card, mobile, company, verify_reason = '' } = identity
      return success({
        info: { status, company_name: company?.name ?? '', username, id_card, mobile, verify_reason },
      })
    }
    if (identity?.status === -1) return refuse('你的身份信息已注销，请联系客服！')
    if (identity?.status === 2) return refuse('你已完成认证，请勿重复提交')
    // Checks the type too, because only a teacher's application waits for a decision. A refused
    // one, with status 1, passes and can be sent again.
    if (identity?.type === 1 && identity.status === 0) return refuse('申请正在审核中，请勿重复提交')
    const wrongEntry = wrongIdentity(fields)
    if (wrongEntry) return wrongEntry
    // The map can't be asked directly, as its keys are passwords and the application holds the
    // `number_code`.
    const company = [...companies.values()].find(({ number_code }) => number_code === fields.number_code)
    if (!company) return refuse('请先认证公司代码')
    const application: Identity = { ...entriesOf(fields), type: 1, status: 0, company }
    setIdentity(user, application)
    handIn(application)
    return success(null, '提交成功')
  },
  'user',
)

answer(
  'contract/student',
  ({ user, fields, request }) => {
    const identity = identityOf(user)
    if (request.method !== 'POST') {
      if (identity?.type !== 2) return success({})
      const { status, username, id_card, mobile } = identity
      return success({ info: { status, username, id_card, mobile } })
    }
    // A teacher can become a student only after a refusal. A pending, certified or cancelled
    // teacher identity blocks this.
    if (identity?.type === 1 && identity.status !== 1) return refuse('你已提交老师认证，不能认证为学员')
    if (identity?.status === 2) return refuse('你已完成认证，请勿重复提交')
    const wrongEntry = wrongIdentity(fields)
    if (wrongEntry) return wrongEntry
    const entries = entriesOf(fields)
    if (isRefused(entries.username)) {
      // The refused attempt is stored, so `contract/index` sees status 1 and asks for the role
      // again.
      setIdentity(user, { ...entries, type: 2, status: 1 })
      return refuse('姓名与身份证号不一致，请核对后重新提交')
    }
    const bound = studentWith('id_card', entries.id_card, user)
    const owner = studentWith('mobile', entries.mobile, user)
    // The phone number may belong to the account that has the same identity number, because that
    // account gives up its identity below. Any other owner is a conflict.
    if (owner && owner !== bound) return refuse('该手机号已被其他学员使用')
    // Asks before taking the identity from another account. Nothing has changed so far; the same
    // request with `type` 1 confirms the move.
    if (bound && Number(fields.type) !== 1)
      return success({ status: 0 }, `该身份证号已被其他账号（${bound.nickname}）绑定，是否更新为当前账号？`)
    // The old binding goes first, so that two accounts don't hold the same identity number.
    if (bound) removeIdentity(bound)
    setIdentity(user, { ...entries, type: 2, status: 2 })
    claimAgreements(entries)
    return success({ status: 2 }, '接收成功')
  },
  'user',
)

answer(
  'contract/student_mobile',
  ({ user, fields }) => {
    const identity = studentOf(user)
    if (!identity) return noStudent
    const { mobile } = fields
    // The app calls the code `sms_code` here, but `codeRefusal` expects it as `code`.
    const wrongCode = codeRefusal({ mobile, code: fields.sms_code })
    if (wrongCode) return wrongCode
    if (String(mobile) === identity.mobile) return refuse('新手机号不能与原手机号相同')
    if (studentWith('mobile', String(mobile), user)) return refuse('该手机号已被其他学员使用')
    identity.mobile = String(mobile)
    // Runs after the change, so that agreements are claimed with the new number.
    claimAgreements(identity)
    return success(null, '修改成功')
  },
  'user',
)
