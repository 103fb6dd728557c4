import type { StudyGroup } from '@/modules/groups/groups'

/** The user's group with all that its page shows. */
export interface OwnGroup extends StudyGroup {
  /** 0: the user may not change its words. */
  edit_status: number
  avatars: string[]
  /** members */
  num: number
  /** Members it takes for the next level, and how many are missing. */
  next_level_num: number
  next_level_gap: number
  total_done_num: number
  /** percent */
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
  /** The target, and what the group has reached of it. */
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

/** At most 100; without a target 0. */
export const percentOf = (reached: number, target: number) =>
  target > 0 ? Math.min(100, (100 * reached) / target) : 0
