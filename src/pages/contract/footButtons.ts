import { type AgreementRecord, agreementStates } from '@/modules/agreements/agreements'

export type AgreementAction = '确定' | '修改' | '签字' | '确定签署' | '查看' | '下载'

interface FootButton {
  name: string
  /** True: the button can't be tapped. For students, such a button only tells the state of the agreement. */
  inert?: boolean
}

const studentActions: Record<number, AgreementAction[]> = {
  1: ['签字', '确定签署'],
  2: ['查看'],
  3: ['查看', '下载'],
  4: ['签字'],
  6: ['签字'],
}

/** The buttons at the foot of an agreement's page, for its teacher or its student. */
export function footButtons({
  role_type,
  status,
  edit_status,
}: Pick<AgreementRecord, 'role_type' | 'status' | 'edit_status'>): FootButton[] {
  if (role_type === 1) return [{ name: '确定' }, { name: '修改', inert: !(edit_status > 0) }]
  const buttons: FootButton[] = (studentActions[status] ?? []).map(name => ({ name }))
  if (buttons.length === 1) buttons.push({ name: agreementStates[status]!.name, inert: true })
  return buttons
}
