/** A lesson that a teacher gives live. */
export interface LiveLesson {
  id: number
  avatar: string
  nickname: string
  play_time: string
  /** 0: not started, 1: live now */
  status: number
  er_code: string
}
