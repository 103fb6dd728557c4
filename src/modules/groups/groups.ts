export interface GroupMember {
  id: number
  avatar?: string
  nickname: string
}

/** The user's study group, as several pages show it. */
export interface StudyGroup {
  name: string
  level: number
  signature?: string
  /** Explains how study groups work, as HTML. */
  group_desc?: string
  members?: GroupMember[]
  /** How many members haven't done today's practice. */
  undone_num: number
  /** Whether the members who haven't practised today have been reminded to practise. 1: yes, 0: not yet. */
  remind_status: number
}

/** A study group, as a ranking of groups shows it. */
export interface GroupRank {
  level?: number
  name?: string
  /** The number of members. */
  num: number
  medal_num: number
  avatars: string[]
  done_num: number
}

/** Returns the user's group, or nothing if they have none: the server then sends null, false or an empty record. */
export const groupIn = <Group extends object>(group: Group | false | null | undefined): Group | undefined =>
  group && Object.keys(group).length ? group : undefined
