import { shallowRef } from 'vue'
import type { Page } from '@/runtime/page'

/**
 * The latest change of the shopping cart. `by`: the page that made the change. `request`: a promise that resolves when
 * the server has answered all changes so far. Only then can the new cart be loaded.
 */
export const cartChange = shallowRef<{ by: Page; request: Promise<unknown> }>()

/** Every request that changes the cart must go through here, so that other pages that show the cart reload it. */
export function changeCart<T>(by: Page, request: Promise<T>): Promise<T> {
  cartChange.value = { by, request: Promise.all([cartChange.value?.request, request]) }
  return request
}
