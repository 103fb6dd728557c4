import { push } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

const routes = {
  course: 'pages/course_purchase/course',
  goods: 'pages/goods/detail',
  points: 'pages/integral/detail',
}

export interface Product {
  /** The kind of product. 1: course, 2: goods, otherwise an item that users buy with points. */
  object_type?: number
  object_id: number
}

/**
 * The route of the page that sells a product. `pid`: the id of the user who shares this route and earns something when
 * others buy there. It is empty if this id isn't known yet.
 */
export function productRoute({ object_type, object_id }: Product, pid?: number | string) {
  const kind = object_type === 1 ? 'course' : object_type === 2 ? 'goods' : 'points'
  return buildUrl(routes[kind], { id: object_id, pid })
}

/**
 * Opens the page that sells a course or goods. Without an `id`, nothing happens. `sce`: tells the server which link the
 * user followed.
 */
export function openOffer({ id, course }: { id?: number | string; course: boolean }, sce?: string) {
  if (id) push(`/${buildUrl(course ? routes.course : routes.goods, { id, sce })}`)
}
