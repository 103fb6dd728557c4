import type { CouponItem } from '@/modules/coupons/coupons'
import type { Review, ReviewLabel } from '@/modules/sale/ReviewList.vue'

type Money = string | number

/** What the server tells about a course for its sale page. */
export interface SaleInfo {
  id: number
  title: string
  type: number
  temp_type: number
  cover_img: string
  buy_status: number
  /** 1: the course is only sold in combos, for example with another course. The user chooses one of the combos. */
  combo_status: number
  /** 1: the page recommends add-ons to buy with the course */
  collocation_status: number
  /** Below 1: users who own the course can buy it again. */
  forever_status: number
  price: Money
  original_price: Money
  /** The price for non-members. */
  common_price: Money
  vip_price?: Money
  vip_status: number
  banner?: string[]
  newest?: string[]
  label?: string[]
  feature: string
  sale_num: number
  virtual_sale_num: number
  su_type: number
  su_desc: string
  down_seconds?: number
  icon2?: string
  icon_url?: string
  evaluation_num: number
  content: string
}

/** A version of the course that is bought under an id of its own. */
export interface Spec {
  id: number
  title: string
  price: Money
  original_price: Money
  cover_img: string
  collocation_status: number
}

export interface Combo {
  id: number
  name: string
  desc: string
  sale_price: Money
  origin_price: Money
  limit?: unknown
}

export interface SaleAnswer {
  info: SaleInfo
  composes?: Spec[]
  coupons?: CouponItem[]
  labels?: ReviewLabel[]
  evaluations?: Review[]
}
