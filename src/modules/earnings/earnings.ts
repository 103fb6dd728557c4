import { buildUrl } from '@/runtime/url'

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

export interface PromotedProduct {
  /** Of the promotion, not of the product. */
  id: number
  /** 1: course, 2: goods, else of the points mall */
  object_type?: number
  object_id: number
  cover_img: string
  title: string
  subtitle: string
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

const routes: Record<number, string> = {
  1: 'pages/course_purchase/course',
  2: 'pages/goods/detail',
}

/** Where a product is sold. `pid`: whoever buys there earns that user something; guests share with an empty one. */
export const productRoute = (
  { object_type, object_id }: Pick<PromotedProduct, 'object_type' | 'object_id'>,
  pid?: number | string,
) => buildUrl(routes[object_type ?? 0] ?? 'pages/integral/detail', { id: object_id, pid })

/** What the centre says of itself when it is shared, and of every product in the app. */
export const earningsShare = {
  title: '岚川学子现金福利免费领',
  summary: '1元也可提现，日入500不是梦。',
  imageUrl: '/static/share/earn.jpg',
  route: 'pages/share/share',
}
