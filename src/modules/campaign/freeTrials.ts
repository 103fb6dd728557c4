import { apis, type Http } from '@/request/api'
import type { ShareInfo } from './useCampaign'
import type { ListedExam } from './useClaimList'

/** A book that anybody can try for free. */
export interface Trial {
  id: number
  course_id: number
  name: string
  /** 2: only for buyers */
  type: number
  /** The number of its lessons. */
  try_num: number
  receive_num: number
  buy_status: number
}

/** `try_id`: the course that can be tried for this exam. */
export type TrialExam = ListedExam<Trial> & { try_id?: number }

export interface Trials {
  lists?: Trial[]
  types?: TrialExam[]
  share: ShareInfo
}

/** The common options of both lists of free trials. Only the first answer sets the exams to choose from. */
export const freeTrials = {
  load: (request: Http, { chosen = 2 }: { chosen?: number }) =>
    request<Trials>(apis.normal_try, { type: String(chosen) }),
  read({ lists, types = [] }: Trials, before: { types: TrialExam[]; current?: TrialExam }) {
    const shown = before.types.length ? before : { types, current: types[0] ?? { type: 0, title: '请选择' } }
    return { items: lists, ...shown }
  },
  landing: 'pages/activity/free/video',
}
