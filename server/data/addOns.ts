import type { User } from '../users'
import { courseOf, mayUse } from './courses'
import { offerOf } from './goods'

const courseAddOn = (id: number, courseId: number, price: string, subtitle = '搭配学习，效果更好') => {
  const { title, cover_img, original_price, label } = courseOf(courseId)!
  return { id, title, subtitle, cover_img, price, original_price, label, course_id: courseId }
}

const goodsAddOn = (id: number, goodsId: number, specId?: number) => {
  const { product, spec, cover_img, price, original_price } = offerOf(goodsId, specId)!
  const { title, subtitle, label } = product
  const item = { id, title, subtitle, cover_img, price, original_price, label, goods_id: goodsId }
  return spec ? { ...item, spec_id: spec.id, spec_name: spec.name } : item
}

interface AddOn {
  id: number
  title: string
  subtitle: string
  cover_img: string
  price: string
  original_price: string
  label: string[]
  course_id?: number
  goods_id?: number
  spec_id?: number
  spec_name?: string
}

/** Courses and goods that the user can add to an order when buying something else. */
const addOns: AddOn[] = [
  courseAddOn(1, 202, '199.00'),
  goodsAddOn(2, 501, 5011),
  { ...goodsAddOn(3, 504), original_price: '0.00' },
  courseAddOn(4, 302, '3.00'),
]

/**
 * The add-ons with these ids, without courses that the user already has. If `chosen` is given (the ids that the user
 * has picked, like "1,4"), only those add-ons are kept.
 */
export function pickAddOns(user: User, ids: number[], chosen?: unknown): AddOn[] {
  const wanted = chosen === undefined ? ids : String(chosen).split(',').map(Number)
  return addOns.filter(
    ({ id, course_id }) => ids.includes(id) && wanted.includes(id) && !(course_id && mayUse(user, course_id)),
  )
}
