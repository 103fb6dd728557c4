/** The price record of a checkout preview. Amounts are texts with two decimals or numbers. */
export interface PreviewInfo {
  total_price: string | number
  /** After promotion, member saving and coupons, before points and balance. */
  final_price: string | number
  /** Of orders that are sent; part of the final price. */
  freight_price?: string | number
  promotion_money: string | number
  vip_status: number
  /** What a member saves on this order; for others: what membership would save. */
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
  /** Coins may pay. */
  yxb_status?: boolean | number
}
