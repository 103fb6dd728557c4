import type { Product } from '@/modules/sale/products'

/** The money that a user has earned by sharing. The app shows the amounts exactly as the server sends them. */
export interface Commission {
  /** The balance: what can be spent or paid out. */
  amount: string
  /** What the user earns by friends' orders that aren't confirmed yet. Once they are, the balance rises by this sum. */
  amounting: string
  total_amount: string
  cash_rule: string
  avatar: string
  nickname: string
}

export interface PromotedProduct extends Product {
  /** The id of the promotion, not of the product. */
  id: number
  cover_img: string
  title: string
  subtitle?: string | null
  price: string
  /** What the user earns by one sale. */
  money: string
  share_num: number
  virtual_share_num: number
}

/** An order that a friend has placed, and by which the user earns money. */
export interface CommissionOrder {
  cover_img: string
  title: string
  /** The buyer's nickname. */
  nickname: string
  product_price: string
  amount_money: string
  order_no: string
  arrival_time: string
  /** -1: the order was cancelled or refunded, so the user earns nothing by it. Any other value: the order counts. */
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

/**
 * The text, picture and target of a link to the promoter centre, the page where users earn money by sharing products.
 * When users share a single product on the page `pages/share/share`, its link has the same text and picture.
 */
export const earningsShare = {
  title: '岚川学子现金福利免费领',
  summary: '1元也可提现，日入500不是梦。',
  imageUrl: '/static/share/earn.jpg',
  route: 'pages/share/share',
}
