export interface ElevenSale {
  back_img: string
  total_num: number
  less_num: number
  ones_num: number
  ones_less_num: number
  /** Whether the user has bought something in the sale. 0: not yet, 1: yes */
  ones_status: number
  card_image: string
  er_code: string
}

export interface Gift {
  /** The kind of gift. 2: a printed book, which is sent by post; else a PDF */
  type: number
  image: string
  title: string
  label: string
}

export interface Bundle {
  id: number
  images?: { label: string; image: string; price: string; name: string }[]
}

/** Whether a gift is a printed book, which only users who have bought something in the sale can get. */
export const isBook = ({ type }: { type?: number }) => type === 2

/** One of several courses or materials that are offered together. The buyer chooses one of them. */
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
  /** Where the item is sold. 2: on its own page in the shop, else: directly on the page of the sale */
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
