import { push } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

/** Opens what a campaign sells, and says by `sce` through which of its links it was found. Without an id nothing opens. */
export function openOffer({ id, course }: { id?: number | string; course: boolean }, sce = '') {
  if (id) push(buildUrl(course ? '/pages/course_purchase/course' : '/pages/goods/detail', { id, sce }))
}
