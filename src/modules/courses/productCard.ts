import type { OpenableCourse } from './courses'

/** What the card of a course or product shows. */
export interface ProductFace {
  title: string
  cover_img: string
  /** The badge on the picture. 1: new. 2: hot. */
  badge_type?: number
  /**
   * Above 0: the card has a bar that shows the stock. `sham_rate`: how many percent of the stock are sold. `buy_num`:
   * how many pieces are left.
   */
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
