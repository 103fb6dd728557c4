export interface FallCampaignRecord {
  /** 柿子: the campaign's points. */
  persimmon_num: number
  /** QR pictures: where gifts are collected, and of the official account. */
  er_code: string
  gzh_code: string
  /** The page that a task asks to visit. */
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
  /** 1: exchanged */
  status: number
  /** The user chooses among these. */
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
  /** What the button says while it isn't done. */
  btn: string
  course_id: number
}

export interface FallExchangeLog {
  nickname?: string
  name?: string
  gift_name?: string
}
