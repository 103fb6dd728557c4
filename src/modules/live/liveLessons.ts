/** A lesson that a teacher gives live. */
export interface LiveLesson {
  id: number
  avatar: string
  nickname: string
  play_time: string
  /** Whether the lesson has begun. 0: not yet, 1: it is live now. */
  status: number
  er_code: string
}
