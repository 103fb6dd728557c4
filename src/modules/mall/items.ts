import type { ProductFace } from '@/modules/courses/productCard'

/** What the card of an item in the points mall shows. In this shop, users pay with points, money or both. */
export interface MallItem extends ProductFace {
  id: number
  subtitle?: string
  /** How many points the item costs, in addition to the money. */
  score: number
  /** The app adds this number to the real number of sales, and shows only the sum. */
  virtual_sale_num?: number
}
