import { push } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

const routes = {
  course: 'pages/course_purchase/course',
  goods: 'pages/goods/detail',
  points: 'pages/integral/detail',
}

export interface Product {
  /** 1: course, 2: goods, else of the points mall */
  object_type?: number
  object_id: number
}

/** Where a product is sold. `pid` is the user who shares it, and earns something when others buy; empty for guests. */
export function productRoute({ object_type, object_id }: Product, pid?: number | string) {
  const kind = object_type === 1 ? 'course' : object_type === 2 ? 'goods' : 'points'
  return buildUrl(routes[kind], { id: object_id, pid })
}

/**
 * Opens what is offered beside other things: a course or goods, never the points mall. `sce` says through which link it
 * was found. Without an id nothing opens.
 */
export function openOffer({ id, course }: { id?: number | string; course: boolean }, sce?: string) {
  if (id) push(`/${buildUrl(course ? routes.course : routes.goods, { id, sce })}`)
}
