import { atStart, refuse } from '../respond'
import { type User, users } from '../users'
import { isRefused, type Reviewed, review } from './backOffice'

interface Company {
  name: string
  phone: string
  number_code: string
}

/** The companies for which teachers can work. The key is the code that a teacher enters to name the company. */
export const companies = new Map<unknown, Company>([
  ['LC2027', { name: '岚川医学教育科技有限公司', phone: '025-83216600', number_code: '00320500' }],
  [
    '0086',
    {
      name: '岚川（江苏）医学教育科技集团股份有限公司南京江宁职业技能培训分公司',
      phone: '025-83216688-8012',
      number_code: '00320115',
    },
  ],
])

/** A user's role and personal details in the agreement portal. */
export interface Identity extends Reviewed {
  /** The user's role. 1: teacher, 2: student */
  type: number
  /** Whether the user may act in this role. 0: under review, 1: refused, 2: certified, -1: no longer certified */
  status: number
  username: string
  id_card: string
  mobile: string
  /** The company for which a teacher works. Students have none. */
  company?: Company
  verify_reason?: string
}

const identities = new Map<User, Identity>()

export const portalUser = (name: string) => users.find(({ token }) => token === `${name}-user`)!

const teacher = { type: 1, status: 2 }
const student = { type: 2, status: 2 }

/**
 * The roles and personal details that some users have in the agreement portal from the start. The key is the beginning
 * of the user's token: `second` belongs to "second-user".
 */
const known: Record<string, Identity> = {
  second: {
    ...teacher,
    username: '周敏华',
    id_card: '320102198507124528',
    mobile: '13900139000',
    company: companies.get('LC2027'),
  },
  first: { ...student, username: '周佳怡', id_card: '32011519990307851X', mobile: '13900139001' },
  third: { ...teacher, username: '欧阳诗涵·阿依古丽', id_card: '650102199011230046', mobile: '13900139003' },
  trial: {
    ...teacher,
    status: -1,
    username: '陈志远',
    id_card: '320106198803152419',
    mobile: '13900139004',
    company: companies.get('LC2027'),
  },
  candidate1: { ...student, username: '王晴', id_card: '320102199805201229', mobile: '13700137001' },
  candidate2: {
    ...student,
    status: -1,
    username: '赵敏',
    id_card: '320104199711064622',
    mobile: '13700137002',
  },
}

atStart(() => {
  identities.clear()
  for (const [name, identity] of Object.entries(known)) identities.set(portalUser(name), { ...identity })
})

export function identityOf(user: User): Identity | undefined {
  const identity = identities.get(user)
  if (identity)
    review(identity, () => {
      identity.status = isRefused(identity.username) ? 1 : 2
      identity.verify_reason = identity.status === 1 ? '姓名与身份证号不一致，请核对后重新申请' : ''
    })
  return identity
}

export const setIdentity = (user: User, identity: Identity) => identities.set(user, identity)

const certified = (user: User, type: number) => {
  const identity = identityOf(user)
  return identity?.type === type && identity.status === 2 ? identity : undefined
}

export const teacherOf = (user: User) => certified(user, 1)
export const studentOf = (user: User) => certified(user, 2)

export const noTeacher = refuse('请先完成老师认证')
export const noStudent = refuse('请先完成学员认证')

/** Finds the user who is certified as a student with this identity number or phone number. Leaves out `except`. */
export const studentWith = (field: 'id_card' | 'mobile', text: string, except?: User) =>
  [...identities.keys()].find(user => user !== except && studentOf(user)?.[field] === text)

export const removeIdentity = (user: User) => identities.delete(user)

export const isIdentityNumber = (text: unknown) => /^\d{17}[\dXx]$/.test(String(text))
