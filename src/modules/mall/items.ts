import type { ProductFace } from '@/modules/courses/productCard'

/** An item of the points mall, as its card shows it. */
export interface MallItem extends ProductFace {
  id: number
  subtitle?: string
  /** How many points the item costs, in addition to the money. */
  score: number
  /** The app shows the sum of this number and the real number of sales. */
  virtual_sale_num?: number
}
