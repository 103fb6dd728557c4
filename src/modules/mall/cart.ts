import { shallowRef } from 'vue'
import type { Page } from '@/runtime/page'

/** The newest change of the cart: the page that makes it, and the request, which may still be on its way. */
export const cartChange = shallowRef<{ by: Page; request: Promise<unknown> }>()

/** Every request that changes the cart is handed in here, so that other pages with a cart read their lines anew. */
export function changeCart<T>(by: Page, request: Promise<T>): Promise<T> {
  cartChange.value = { by, request }
  return request
}
