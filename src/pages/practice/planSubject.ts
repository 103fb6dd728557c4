/** A subject from which the daily practice can take questions. */
export interface PlanSubject {
  id: number | 'all'
  name: string
  /** The number of questions. */
  exam_num: number
  /** 1: chosen */
  status: number
}

export const isPractised = ({ status }: PlanSubject) => status === 1
