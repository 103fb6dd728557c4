import type { Product } from '@/modules/sale/products'

/** What sharing has brought a user. The amounts are shown as they were sent. */
export interface Commission {
  /** The balance: what can be spent or paid out. */
  amount: string
  /** Of orders that aren't credited yet. */
  amounting: string
  total_amount: string
  cash_rule: string
  avatar: string
  nickname: string
}

export interface PromotedProduct extends Product {
  /** Of the promotion, not of the product. */
  id: number
  cover_img: string
  title: string
  subtitle?: string | null
  price: string
  /** What one sale earns. */
  money: string
  share_num: number
  virtual_share_num: number
}

/** What a friend has bought. */
export interface CommissionOrder {
  cover_img: string
  title: string
  /** The buyer's. */
  nickname: string
  product_price: string
  amount_money: string
  order_no: string
  arrival_time: string
  /** -1: void */
  status: number
}

export interface PromotedFriend {
  avatar: string
  nickname: string
  create_time: string
  level_name: string
  level: number
}

export interface Earner {
  avatar: string
  nickname: string
  money: string
}

/** What the centre says of itself when it is shared, and of every product in the app. */
export const earningsShare = {
  title: '岚川学子现金福利免费领',
  summary: '1元也可提现，日入500不是梦。',
  imageUrl: '/static/share/earn.jpg',
  route: 'pages/share/share',
}
