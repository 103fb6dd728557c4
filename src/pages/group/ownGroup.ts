import type { StudyGroup } from '@/modules/groups/groups'

/** The user's study group, with everything that the group's page shows about it. */
export interface OwnGroup extends StudyGroup {
  /** Whether the user is allowed to change the group's name and motto. 0: no, any other number: yes */
  edit_status: number
  avatars: string[]
  /** Number of members. */
  num: number
  /** How many members the group needs for the next level. `next_level_gap`: how many more than it has now. */
  next_level_num: number
  next_level_gap: number
  total_done_num: number
  /** The percentage of members who have done today's practice. */
  day_rate: number
  medal_num: number
}

export interface GroupMedal {
  id: number
  icon: string
  name: string
  remark: string
  /** 0: the group hasn't won the medal yet */
  status: number
  /** `value`: what the group must reach to win the medal, like 30 days. `un_value`: what it has reached so far. */
  value: number
  un_value: number
  un_desc: string
  get_time: string
}

/** The place of the user's group in the ranking of the day or of the week. */
export interface OwnRank {
  rank_num: number
  done_num: number
}

export interface MemberRank {
  id: number
  avatar: string
  nickname: string
  unit_school?: string
  done_num: number
}

/** How much of the target is reached, in percent: at most 100, and 0 if there is no target. */
export const percentOf = (reached: number, target: number) =>
  target > 0 ? Math.min(100, (100 * reached) / target) : 0
