import { atStart } from '../respond'
import { courses, sloganOf } from './courses'
import { commissionOn } from './earnings'
import { goods } from './goods'
import { mallItems } from './mallItems'
import { inYuan } from './money'
import { isSoldInCombos } from './sales'

const kinds = { course: 1, goods: 2, mall: 3 }

const entry = (
  object_type: number,
  { id, cover_img, title, price }: { id: number; cover_img: string; title: string; price: string },
  subtitle: string,
) => ({ object_type, object_id: id, cover_img, title, subtitle, price })

/**
 * Products for which users get money if they share them and a friend buys: courses, goods and items of the points mall,
 * mixed. Courses that are only sold in combos are left out, because the reward depends on the combo's price.
 */
const promoted = [
  ...courses
    .filter(({ id }) => !isSoldInCombos(id))
    .slice(0, 13)
    .map(course => entry(kinds.course, course, [sloganOf(course), ...course.label].join(' · '))),
  ...goods
    .filter(({ status, inventory_num }) => status && inventory_num)
    .slice(0, 8)
    .map(one => entry(kinds.goods, one, one.subtitle)),
  ...mallItems
    .filter(({ status, inventory_num, score }) => status && inventory_num && !score)
    .slice(0, 8)
    .map(item => entry(kinds.mall, item, item.subtitle)),
]
  .map((product, i, { length }) => ({ product, place: (7 * i) % length }))
  .sort((one, other) => one.place - other.place)
  .map(({ product }, i) => ({ id: 9001 + i, ...product }))

const shares = new Map<number, number>()
atStart(() => shares.clear())

export const promotedRows = () =>
  promoted.map((product, i) => ({
    ...product,
    money: inYuan(commissionOn(product.price)),
    share_num: shares.get(product.id) ?? 0,
    virtual_share_num: 200 + ((i * 37) % 90),
  }))

/** Counts that a user has shared a product. The result is false if there is no such product. */
export function countShare(id: unknown): boolean {
  const product = promoted.find(product => product.id === Number(id))
  if (product) shares.set(product.id, (shares.get(product.id) ?? 0) + 1)
  return !!product
}
