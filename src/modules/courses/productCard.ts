import type { OpenableCourse } from './courses'

/** What the card of a course or product shows. */
export interface ProductFace {
  title: string
  cover_img: string
  /** 1: new, 2: hot */
  badge_type?: number
  /** Above 0: the card has a stock bar, filled to `sham_rate` percent, which says that `buy_num` pieces are left. */
  sham_num?: number
  sham_rate?: number
  buy_num?: number
  label?: string[] | null
  /** The number of buyers. Some lists don't send it. */
  sale_num?: number
  price: string
  original_price?: string
}

/** A course or a product of the shop, as its card shows it. */
export interface ProductItem extends OpenableCourse, ProductFace {
  /** Seconds until a limited offer ends. 0: there is no such offer. */
  down_seconds?: number
  vip_price?: string
}

/** The course whose card and sale page are animated. */
export const hotCourse = 179
