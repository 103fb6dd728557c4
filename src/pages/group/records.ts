import type { StudyGroup } from '@/modules/groups/groups'

/** The user's group as its own page tells of it. */
export interface OwnGroup extends StudyGroup {
  /** 0: the user may not change its words. */
  edit_status: number
  avatars: string[]
  /** members */
  num: number
  /** Members at which the next level begins, and how many are missing. */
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
  /** What it takes, and how far the group is. */
  value: number
  un_value: number
  un_desc: string
  get_time: string
}

/** Where the user's group stands on a board. */
export interface BoardMine {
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

/** Percent, also where there is nothing to reach. */
export const shareOf = (reached: number, target: number) =>
  target > 0 ? Math.min(100, (100 * reached) / target) : 0
