export interface FallCampaignRecord {
  /** The user's "柿子" (persimmons), the points of this campaign. */
  persimmon_num: number
  /** Two QR codes: `er_code` for collecting gifts, `gzh_code` for following the official account. */
  er_code: string
  gzh_code: string
  /** Address of the page that users have to visit for one of the tasks by which they earn points. */
  xhs_url: string
}

export interface FallMajor {
  title: string
  course_id: number
}

export interface FallGift {
  id: number
  icon: string
  name: string
  num: number
  /** 1: the user has already exchanged points for this gift. */
  status: number
  /** The majors for which the gift exists. The user chooses one of them. */
  items?: FallMajor[]
}

export interface FallDay {
  name: string
  num: number
  status: number
}

export interface FallTask {
  name: string
  num: number
  status: number
  /** The text of the button that leads to the task, like "去分享" (share). Once the task is done, "已完成" replaces it. */
  btn: string
  course_id: number
}

export interface FallExchangeLog {
  nickname?: string
  name?: string
  gift_name?: string
}
