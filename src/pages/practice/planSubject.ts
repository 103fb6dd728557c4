/** A subject from which the daily practice can take questions. */
export interface PlanSubject {
  id: number | 'all'
  name: string
  /** How many questions there are in this subject. */
  exam_num: number
  /** Whether the user has chosen this subject; 1: yes */
  status: number
}

export const isPractised = ({ status }: PlanSubject) => status === 1
