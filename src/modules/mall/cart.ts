import { shallowRef } from 'vue'
import type { Page } from '@/runtime/page'

/** The latest change of the cart: the page that made it, and a promise for the answers to all changes so far. */
export const cartChange = shallowRef<{ by: Page; request: Promise<unknown> }>()

/** Every request that changes the cart must go through here, so that other pages that show the cart reload it. */
export function changeCart<T>(by: Page, request: Promise<T>): Promise<T> {
  cartChange.value = { by, request: Promise.all([cartChange.value?.request, request]) }
  return request
}
