import type { StudyGroup } from '@/modules/groups/groups'

/** The user's group with all that its page shows. */
export interface OwnGroup extends StudyGroup {
  /** 0: the user may not change the group's name and declaration. */
  edit_status: number
  avatars: string[]
  /** Number of members. */
  num: number
  /** Number of members needed for the next level, and how many of them are missing. */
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
  /** 0: not won yet */
  status: number
  /** `value`: the number that wins the medal, `un_value`: the number that the group has reached so far. */
  value: number
  un_value: number
  un_desc: string
  get_time: string
}

/** The rank of the user's group on a board. */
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
