/** A live lesson. `avatar` and `nickname` are the picture and the name of its teacher. */
export interface LiveLesson {
  id: number
  avatar: string
  nickname: string
  play_time: string
  /** Whether the lesson has begun. 0: not yet, 1: it is live now, 2: it is over */
  status: number
  er_code: string
}
