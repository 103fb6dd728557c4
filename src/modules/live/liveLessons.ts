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

export interface LiveLessonGroup {
  id: number
  title: string
  /** 0: no reminder is set */
  subscribe_status: number
  items: LiveLesson[]
}

export interface TimetableInfo {
  /** 0: the user doesn't follow the official account and can't set reminders */
  subscribe: number
  /** A QR code to follow the official account. It is also shown for lessons that haven't started. */
  default_er_code: string
}
