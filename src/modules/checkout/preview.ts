/** What an order would cost, as the server tells the checkout. Amounts are numbers, or texts with two decimals. */
export interface PreviewInfo {
  total_price: string | number
  /** The price after promotion, member saving and coupons, but before points and balance. */
  final_price: string | number
  /** The freight, which the final price includes. Only goods that are sent by post have one. */
  freight_price?: string | number
  promotion_money: string | number
  vip_status: number
  /** What the user saves on this order as a member, or would save if they were one. */
  vip_money: string | number
  coupon_money: string | number
  mc_ids: unknown
  deduction_price: string | number
  integral: number
  deduction_score: number
  member_money: string | number
  save_money: string | number
  exchange_desc?: string
  coin_rule?: string
  /** Truthy if the order may be paid with the app's own coins (医学币). */
  yxb_status?: boolean | number
}
