import type { OpenableCourse } from './courses'

/** What cards show of anything that is sold. */
export interface ProductFace {
  title: string
  cover_img: string
  /** 1: new, 2: hot */
  badge_type?: number
  /** Above 0: the stock bar stands there, filled to `sham_rate` percent, with `buy_num` pieces left. */
  sham_num?: number
  sham_rate?: number
  buy_num?: number
  label?: string[] | null
  /** Not every list tells it. */
  sale_num?: number
  price: string
  original_price?: string
}

/** A course or a product of the shop, as its card shows it. */
export interface ProductItem extends OpenableCourse, ProductFace {
  /** What is left of a limited offer; 0: none. */
  down_seconds?: number
  vip_price?: string
}

/** The course whose card and sale page are animated. */
export const hotCourse = 179
