export interface Lesson {
  id: number
  avatar: string
  nickname: string
  play_time: string
  /** 0: not started, 1: live now */
  status: number
  er_code: string
}

export interface LessonGroup {
  id: number
  title: string
  /** 0: no reminder is set */
  subscribe_status: number
  items: Lesson[]
}

export interface TimetableInfo {
  /** 0: the user doesn't follow yet and can set no reminder */
  subscribe: number
  /** Leads to following, and is shown for lessons that haven't started. */
  default_er_code: string
}
