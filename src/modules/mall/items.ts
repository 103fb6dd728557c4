import type { ProductFace } from '@/modules/courses/productCard'

/** An item of the points mall, as its card shows it. */
export interface MallItem extends ProductFace {
  id: number
  subtitle?: string
  /** The points that it costs, in addition to the money. */
  score: number
  /** Added to the real number of sales. */
  virtual_sale_num?: number
}
