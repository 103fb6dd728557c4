/** The user's data on the "me" tab. */
export interface MeInfo {
  vip_level: number | null
  avatar: string
  nickname: string
  /** whether the nickname and avatar are approved; 0 or absent: still under review, 1: approved */
  verify_status?: number
  mobile: string
  mobile_full: string
  level_name: string
  level: number
  /** the user's balance in coins */
  balance: number | string
  /** money from red packets, in yuan */
  amount: number | string
  integral: number
  day_num?: number
  join_num?: number
  course_num?: number
  coupon_num?: number
}
