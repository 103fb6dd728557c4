/** What the daily practice may draw its questions from. */
export interface PlanSubject {
  id: number | 'all'
  name: string
  /** questions */
  exam_num: number
  /** 1: chosen */
  status: number
}

export const isPractised = ({ status }: PlanSubject) => status === 1
