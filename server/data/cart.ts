import { atStart, refuse, remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { bestCoupons, ofMallItems } from './coupons'
import { lineOf, noAddress, shippingAddress } from './goodsOrders'
import { type MallOffer, mallOfferOf, mallPrice, takeMallStock } from './mallItems'
import { inYuan } from './money'
import { previewOf, usablePoints } from './orders'
import type { Parcel } from './shopOrders'

/** An item of the points mall with its quantity. */
interface Choice {
  offer: MallOffer
  num: number
}

interface CartLine extends Choice {
  id: number
}

let lastId = 0
atStart(() => {
  lastId = 6000
})

const filled: [id: number, spec_id: number, num: number][] = [
  [821, 0, 1],
  [822, 0, 1],
  [805, 0, 2],
  [833, 0, 1],
  [826, 0, 1],
  [801, 0, 1],
  [809, 8092, 1],
  [802, 0, 2],
  [810, 0, 3],
  [823, 8234, 2],
  [807, 0, 1],
  [803, 0, 4],
]

/** The lines of a user's cart, the newest first. */
export const cartOf = (user: User): CartLine[] =>
  remembered(user, 'cart', () =>
    user === sampleUser
      ? filled.map(([id, spec_id, num]) => ({ id: ++lastId, offer: mallOfferOf(id, spec_id)!, num }))
      : [],
  )

export const cartLineOf = (user: User, id: unknown) => cartOf(user).find(line => line.id === Number(id))

/** The refusal if the points mall can't sell `num` pieces of an item, otherwise undefined. */
export function shortage(offer: MallOffer, num: number) {
  if (!(Number.isInteger(num) && num > 0 && num < 1000)) return refuse('请填写购买数量')
  if (offer.product.specs.length && !offer.spec) return refuse('请选择规格')
  const putBack = takeMallStock(offer, num)
  putBack?.()
  return putBack ? undefined : refuse('库存不足或商品已下架')
}

/** Adds an item to the cart. If the same item and spec is there already, its quantity grows. */
export function addToCart(user: User, offer: MallOffer, num: number) {
  const lines = cartOf(user)
  const known = lines.find(line => line.offer.id === offer.id && line.offer.spec?.id === offer.spec?.id)
  const refusal = shortage(offer, num + (known?.num ?? 0))
  if (refusal) return refusal
  if (known) known.num += num
  else lines.unshift({ id: ++lastId, offer, num })
  return undefined
}

export const choiceRecord = ({ offer, num }: Choice) => ({ ...lineOf(offer, num), score: offer.score })

/**
 * Prepares an order of the points mall, or returns why it is refused. The items leave the stock at once. If the order
 * isn't placed or is cancelled later, `release` puts them back.
 */
export function mallParcel(
  user: User,
  choices: Choice[],
  fields: Record<string, any>,
): Parcel | ReturnType<typeof refuse> {
  const address = shippingAddress(user, fields)
  if (fields.address_id !== undefined && !address) return noAddress

  const taken: ReturnType<typeof takeMallStock>[] = []
  const release = () => {
    for (const putBack of taken) putBack?.()
  }
  for (const { offer, num } of choices) {
    const refusal = shortage(offer, num)
    if (refusal) {
      release()
      return refusal
    }
    taken.push(takeMallStock(offer, num))
  }

  const prices = choices.map(({ offer, num }) => mallPrice(offer, num))
  const sum = (part: 'score' | 'total' | 'promotion') => prices.reduce((all, price) => all + price[part], 0)
  // An order can use coupons for one item only: the one on which they save most.
  const coupons = choices
    .map(({ offer }, i) =>
      bestCoupons(
        user,
        { id: offer.id, price: offer.price },
        prices[i]!.total - prices[i]!.promotion,
        ofMallItems,
      ),
    )
    .reduce((best, other) => (other.money > best.money ? other : best))
  return {
    shop: 'mall',
    lines: choices.map(choiceRecord),
    address,
    score: sum('score'),
    basket: {
      total: sum('total'),
      promotion: sum('promotion'),
      vip: 0,
      // All items are sent in one parcel, so only the highest freight counts.
      freight: Math.max(...prices.map(({ freight }) => freight)),
      coupons,
      deliver: () => {},
    },
    release,
  }
}

/**
 * What the points mall's checkout shows. Nothing is ordered yet, so the items that `mallParcel` has taken from the
 * stock are put back.
 */
export function mallPreview(user: User, { basket, score = 0, lines, address, release }: Parcel) {
  release()
  const { info, coupons } = previewOf(user, basket)
  const points = usablePoints(user, basket, score)
  return {
    info: { ...info, final_score: score, deduction_price: inYuan(points), deduction_score: points },
    coupons,
    lists: lines,
    address: address ?? null,
  }
}
