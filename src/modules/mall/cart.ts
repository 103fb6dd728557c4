import { shallowRef } from 'vue'
import type { Page } from '@/runtime/page'

/** The newest change of the cart: the page that makes it, and the requests, which may still be on their way. */
export const cartChange = shallowRef<{ by: Page; request: Promise<unknown> }>()

/** Every request that changes the cart is handed in here, so that other pages with a cart read their lines anew. */
export function changeCart<T>(by: Page, request: Promise<T>): Promise<T> {
  cartChange.value = { by, request: Promise.all([cartChange.value?.request, request]) }
  return request
}
