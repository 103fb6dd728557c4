import { ref } from 'vue'
import { $http, apis, recordOf } from '@/request/api'
import { makeOnce } from '@/request/certain'
import { keepQuiet } from '@/runtime/quiet'

/** Rises when an order has taken lines out of the cart, or may have. */
export const cartOrders = ref(0)

/** Pieces of an item of the points mall, and of one of its specs where it has any. */
interface Pieces {
  id: number
  num: number
  spec_id?: number
}

/** All that is in the cart; nothing if a page of it didn't come. */
export async function cartContent(): Promise<Pieces[] | undefined> {
  const ask = keepQuiet()
  const content: Pieces[] = []
  for (let page = 1, last = 1; page <= last; page++) {
    const res = await ask(() =>
      $http<{ lists?: (Pieces & { points_id: number })[]; total_page?: number }>(apis.integralCart, { page }),
    )
    if (res?.code !== 1) return undefined
    const { lists = [], total_page = 0 } = recordOf(res) ?? {}
    content.push(...lists.map(({ points_id, num = 0, spec_id }) => ({ id: points_id, num, spec_id })))
    last = total_page
  }
  return content
}

const countOf = ({ id, spec_id }: Pieces, content: Pieces[] = []) =>
  content
    .filter(pieces => pieces.id === id && (pieces.spec_id || 0) === (spec_id || 0))
    .reduce((sum, { num }) => sum + num, 0)

const post = makeOnce()

/** `before`: what was in the cart. Tells whether the pieces are there now. */
export async function addToCart(pieces: Pieces, before?: Promise<Pieces[] | undefined>): Promise<boolean> {
  const res = await post<unknown>(apis.integralCartAdd, { ...pieces }, async () => {
    const now = await cartContent()
    return now && (countOf(pieces, now) > countOf(pieces, await before) ? now : null)
  })
  return res?.code === 1
}
