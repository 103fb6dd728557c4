import { remembered } from '../respond'
import type { User } from '../users'

/** Who can see the study records of some sample users, by user id. 2: only the user, 3: the user's followers */
const choices: Record<number, number> = { 10004: 3, 10006: 2 }

/** What a user has chosen in the settings. */
export const preferencesOf = (user: User) =>
  remembered(user, 'preferences', () => ({
    /** Who can see the user's study records. 1: everybody, 2: only the user, 3: the user's followers */
    privacy: choices[user.id] ?? 1,
    reminder: { status: 1, interest_status: 0, remind_time: '21:30' },
  }))

export const feedbackTypes = [
  { type: 1, title: '功能建议', tip: '希望增加或改进的功能' },
  { type: 2, title: '题库问题', tip: '题目、答案或解析有误' },
  { type: 3, title: '课程问题', tip: '视频无法播放、讲义缺失等' },
  { type: 4, title: '其他问题', tip: '账号、支付、物流等' },
]

export const feedbacksOf = (user: User) =>
  remembered(user, 'feedbacks', () => [] as { type: number; content: string; images: string }[])
