export interface ElevenSale {
  back_img: string
  total_num: number
  less_num: number
  ones_num: number
  ones_less_num: number
  /** 0: the user hasn't bought anything in the sale yet. */
  ones_status: number
  card_image: string
  er_code: string
}

export interface Gift {
  /** 2: a book */
  type: number
  image: string
  title: string
  label: string
}

export interface Bundle {
  id: number
  images?: { label: string; image: string; price: string; name: string }[]
}

/** Whether a gift is a book. Only users who have bought something in the sale get one. */
export const isBook = ({ type }: { type?: number }) => type === 2

/** A version of a course or material, of which the user chooses one. */
export interface Choice {
  val_id: number
  name: string
}

export interface SaleItem {
  id: number
  image: string
  price: string
  title: string
  label: string
  items?: Choice[]
}

export interface Discounted extends SaleItem {
  /** 2: sold on its own page in the shop, not on this one. */
  type: number
  dis: string
  origin_price: string
}

export interface MemberCard {
  id: number
  name: string
  price: string
  line_price: string
}
