import { apis, type Http } from '@/request/api'
import type { ShareInfo } from './useCampaign'
import type { ListedExam } from './useClaimList'

/** A book that users can try for free. */
export interface Trial {
  id: number
  course_id: number
  name: string
  /** Who can claim the trial. 2: only users who have bought something; any other number: everybody */
  type: number
  /** The number of lessons in the trial. */
  try_num: number
  receive_num: number
  buy_status: number
}

/** An exam with its free trials. `try_id` is the id of a video course for this exam that can be tried, too. */
export type TrialExam = ListedExam<Trial> & { try_id?: number }

export interface Trials {
  lists?: Trial[]
  types?: TrialExam[]
  share: ShareInfo
}

/**
 * The options of `useClaimList` that both pages with free trials share. The exams to choose from are taken from the
 * server's first response and stay the same from then on.
 */
export const freeTrials = {
  load: (request: Http, { chosen = 2 }: { chosen?: number }) =>
    request<Trials>(apis.normal_try, { type: String(chosen) }),
  read({ lists, types = [] }: Trials, before: { types: TrialExam[]; current?: TrialExam }) {
    const shown = before.types.length ? before : { types, current: types[0] ?? { type: 0, title: '请选择' } }
    return { items: lists, ...shown }
  },
  landing: 'pages/activity/free/video',
}
