import { atStart, refuse } from '../respond'
import { sampleUser, type User } from '../users'
import { pickAddOns } from './addOns'
import { addressesOf } from './addresses'
import { bestCoupons, ofGoods } from './coupons'
import { giveCourse } from './courses'
import { freightTo, type Offer, offerOf, stockOf, takeStock } from './goods'
import { mallItems } from './mallItems'
import { inCents } from './money'
import { keepOrder, type Parcel, type ShopLine } from './shopOrders'

/** The address that an order is sent to: the one named in the request, or else the user's default. */
export const shippingAddress = (user: User, { address_id }: Record<string, any>) =>
  addressesOf(user).find(({ id, type }) =>
    address_id === undefined ? type === 1 : id === Number(address_id),
  )

export const noAddress = refuse('收货地址不存在，请重新选择')

export const lineOf = (
  { id, title, cover_img, price, original_price, product, spec }: Offer,
  num = 1,
): ShopLine => ({
  id,
  product_id: product.id,
  cover_img,
  title,
  inventory_num: stockOf(spec?.inventory_num ? spec : product),
  spec_id: spec?.id ?? '',
  spec_name: spec?.name ?? '',
  price,
  original_price,
  num,
  promotion_money: product.promotion ?? '0.00',
})

/** Prepares an order of goods for the checkout and reserves the goods in stock, or returns the server's refusal. */
export function goodsParcel(user: User, fields: Record<string, any>): Parcel | ReturnType<typeof refuse> {
  const offer = offerOf(fields.id, fields.spec_id)
  if (!offer) return refuse('商品不存在')
  const num = offer.id === 4 ? Number(fields.num ?? 1) : 1
  if (!(Number.isInteger(num) && num > 0 && num < 1000)) return refuse('请填写购买数量')
  const address = shippingAddress(user, fields)
  if (fields.address_id !== undefined && !address) return noAddress

  // The page offers the add-ons of the chosen spec or, if the user already has those, the add-ons of the whole product.
  // So an order may contain either kind.
  const shown = [...offer.addOns, ...offer.product.addOns]
  const addOns = pickAddOns(user, shown, fields.purchase_ids ?? '')
  const lines = [
    lineOf(offer, num),
    ...addOns.map(({ id, goods_id, spec_id, title, cover_img, price, original_price }) => {
      const other = goods_id && offerOf(goods_id, spec_id)
      const own = { id, title, cover_img, price, original_price, promotion_money: '0.00' }
      return { ...(other ? lineOf(other) : { inventory_num: 0, spec_id: '', spec_name: '', num: 1 }), ...own }
    }),
  ] satisfies ShopLine[]
  const sent = addOns.flatMap(({ goods_id, spec_id }) => (goods_id ? offerOf(goods_id, spec_id)! : []))
  const taken = [takeStock(offer, num), ...sent.map(other => takeStock(other))]
  const release = () => {
    for (const putBack of taken) putBack?.()
  }
  if (taken.includes(undefined)) {
    release()
    return refuse('商品已售罄或已下架')
  }

  const total = lines.reduce((sum, { price, num }) => sum + inCents(price) * num, 0)
  const promotion = num * inCents(offer.product.promotion)
  const { id } = offer.product
  return {
    shop: 'goods',
    lines,
    address,
    basket: {
      total,
      promotion,
      vip: 0,
      freight: address ? freightTo(address) : 0,
      coupons: bestCoupons(user, { id, price: offer.price }, total - promotion, ofGoods),
      deliver: () => {
        for (const { course_id } of addOns) if (course_id) giveCourse(user, course_id)
      },
    },
    release,
  }
}

// The sample user begins with two orders that wait for their payment.
atStart(() => {
  const parcel = goodsParcel(sampleUser, { id: 504 }) as Parcel
  keepOrder(sampleUser, parcel, {})
  const { id, title, cover_img, price, original_price } = mallItems[0]!
  keepOrder(
    sampleUser,
    {
      ...parcel,
      shop: 'mall',
      lines: [{ ...parcel.lines[0]!, id, title, cover_img, price, original_price }],
      basket: { ...parcel.basket, total: inCents(price) },
      release: () => {},
    },
    {},
  )
})
