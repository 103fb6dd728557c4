/**
 * An agreement between a student and the training company. In lists of agreements, the server leaves out some of these
 * fields. Amounts and dates are texts, but `recordOf` turns some amounts, like "980.55", into numbers.
 */
export interface AgreementRecord {
  id: number
  contract_no: string
  status: number
  /** The user's role in the agreement: 1 for the teacher, any other number for the student. */
  role_type: number
  /** Whether the teacher may change the agreement now. 1: yes */
  edit_status: number
  first_name: string
  nickname: string
  first_phone: string
  username: string
  id_card: string
  mobile: string
  subject_id: number
  subject_name: string
  classes_id: number[]
  classes_name: string
  /** For how many school years the agreement is made. */
  year: number
  tuition: string
  /** The amount of the first payment, in yuan. */
  money: string
  remark: string
  create_time: string
  first_time: string
  sign_time: string
  second_time: string
  invalid_time: string
  stop_time: string
  end_time: string
  /**
   * The addresses of three pictures: the agreement's standard text, the signed agreement, and the user's saved
   * signature.
   */
  agree_file: string
  contract_file: string
  sign_img: string
}

interface AgreementState {
  name: string
  colour: string
  /** A darker shade of `colour`, so that text is easy to read. */
  textColour: string
  dateName: string
  dateField: keyof AgreementRecord
}

export const agreementStates: Record<number, AgreementState> = {
  0: {
    name: '初审中',
    colour: '#ffab58',
    textColour: '#935400',
    dateName: '发起日期：',
    dateField: 'create_time',
  },
  1: {
    name: '待签署',
    colour: '#ff7676',
    textColour: '#c22f2f',
    dateName: '初审日期：',
    dateField: 'first_time',
  },
  2: {
    name: '审核中',
    colour: '#ff83a8',
    textColour: 'var(--accent-text)',
    dateName: '签署日期：',
    dateField: 'sign_time',
  },
  3: {
    name: '已生效',
    colour: '#47ba2a',
    textColour: 'var(--right-text)',
    dateName: '生效日期：',
    dateField: 'second_time',
  },
  4: {
    name: '已失效',
    colour: '#666666',
    textColour: '#666666',
    dateName: '失效日期：',
    dateField: 'invalid_time',
  },
  6: {
    name: '已终止',
    colour: '#666666',
    textColour: '#666666',
    dateName: '终止日期：',
    dateField: 'stop_time',
  },
}

/** An event in the history of an agreement or a receipt, like its approval. */
export interface ProcessStep {
  title: string
  remark: string
}
