import { picture } from '../pictures'
import { type Envelope, refuse } from '../respond'
import type { User } from '../users'
import { addressesOf } from './addresses'
import { courseOf, giveCourse } from './courses'
import { offerOf, takeStock } from './goods'
import { noAddress, shippingAddress } from './goodsOrders'
import { mallOfferOf, takeMallStock } from './mallItems'
import { extendMembership } from './memberships'
import { plainBasket } from './orders'
import { changePoints } from './points'
import { keepOrder, type Parcel } from './shopOrders'

export interface Gift {
  /**
   * What the gift is. 1: a course, 2: goods of the shop, 3: goods of the points mall, 4: days of membership, 5: points
   */
  object_type: number
  /** Id of the course or the goods. For membership and points: how many days or points. */
  object_id: number
  title: string
  subtitle: string
  image: string
  /** For a course: its exam subject. 0 if the course comes with books: then the app asks for the postal address. */
  basic_type: number
}

export interface Choice {
  id: number
  name: string
}

export function goodsGift(object_id: number, object_type = 2): Gift {
  const { title, cover_img, product } = (object_type === 2 ? offerOf : mallOfferOf)(object_id)!
  return { object_type, object_id, title, subtitle: product.subtitle, image: cover_img, basic_type: 0 }
}

export function courseGift(object_id: number, subtitle: string, basic_type = 11): Gift {
  const { title, cover_img } = courseOf(object_id)!
  // A gift's picture must be square, but a course's picture is wide or upright. The server draws the same picture as a
  // square if the picture's path contains `goods`.
  const image = cover_img.replace(/\/(course|book)\//, '/goods/')
  return { object_type: 1, object_id, title, subtitle, image, basic_type }
}

export const memberDays: Gift = {
  object_type: 4,
  object_id: 7,
  title: '体验会员7天',
  subtitle: '会员题库和课程随便学',
  image: picture('goods', '体验会员\n7天'),
  basic_type: 0,
}

export const somePoints: Gift = {
  ...memberDays,
  object_type: 5,
  object_id: 500,
  title: '500积分',
  subtitle: '下单可以抵扣',
  image: picture('medal', '500'),
}

const isGoods = ({ object_type }: Gift) => object_type === 2 || object_type === 3
const isPosted = (gift: Gift) => isGoods(gift) || (gift.object_type === 1 && !gift.basic_type)

const offerFor = ({ object_type, object_id }: Gift, spec_id?: number) => {
  const offer = object_type === 2 ? offerOf(object_id, spec_id) : undefined
  const item = object_type === 3 ? mallOfferOf(object_id, spec_id) : undefined
  return offer
    ? { offer, take: () => takeStock(offer) }
    : item && { offer: item, take: () => takeMallStock(item) }
}

/** The specs between which the user can choose, like sizes. Empty unless the gift is goods. */
export const specsOf = (gift: Gift): Choice[] =>
  (offerFor(gift)?.offer.product.specs ?? [])
    .filter(({ status }) => status)
    .map(({ id, name }) => ({ id, name }))

/** What the app shows when it asks for a spec and an address, before a gift is sent. */
export const giftSheet = (user: User, gift: Gift) => ({
  info: { image: gift.image, title: gift.title },
  specs: specsOf(gift),
  address: addressesOf(user).find(({ type }) => type === 1) ?? null,
})

/** Sends a gift by post, as an order that costs nothing. Returns the error answer if the gift is out of stock. */
export function sendGift(
  user: User,
  gift: Gift,
  address: Parcel['address'],
  choice?: Choice,
): Envelope | undefined {
  const { object_type, object_id, title, image } = gift
  const found = offerFor(gift, specsOf(gift).length ? choice?.id : undefined)
  const release = found ? found.take() : () => {}
  if (!release) return refuse('奖品已领完，请选择其他奖品')
  const line = {
    id: object_id,
    product_id: object_type === 2 ? object_id : undefined,
    cover_img: image,
    title,
    inventory_num: 1,
    spec_id: choice?.id ?? '',
    spec_name: choice?.name ?? '',
    price: '0.00',
    original_price: found?.offer.original_price ?? '0.00',
    num: 1,
    promotion_money: '0.00',
  }
  keepOrder(
    user,
    {
      shop: object_type === 3 ? 'mall' : 'goods',
      lines: [line],
      address,
      basket: plainBasket(0, () => {}),
      release,
    },
    {},
  )
  return undefined
}

/** Gives a gift of any kind to a user. Returns the error answer if that isn't possible. */
export function give(
  user: User,
  gift: Gift,
  { spec_id, address_id }: Record<string, unknown>,
  choices = specsOf(gift),
): Envelope | undefined {
  const choice = choices.find(({ id }) => id === Number(spec_id))
  if (!choice && (choices.length || Number(spec_id))) return refuse('请选择规格')
  const { object_type, object_id, title } = gift
  if (isPosted(gift)) {
    const address = shippingAddress(user, { address_id: address_id || 0 })
    if (!address) return noAddress
    const refusal = sendGift(user, gift, address, choice)
    if (refusal) return refusal
  }
  if (object_type === 1) giveCourse(user, object_id)
  if (object_type === 4) extendMembership(user, user.level || 1, object_id)
  if (object_type === 5) changePoints(user, object_id, `邀请奖励：${title}`)
  return undefined
}
