import type { ProductFace } from '@/modules/courses/products'

/** An item of the points mall, as its card shows it. */
export interface MallItem extends ProductFace {
  id: number
  subtitle?: string
  /** Its price in points, beside the money. */
  score: number
  /** Counts beside the real ones. */
  virtual_sale_num?: number
}
