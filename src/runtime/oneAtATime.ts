import { ref } from 'vue'

/**
 * For actions that a second tap must not repeat, like signing in. `alone` runs an action and sets `busy` until it ends.
 * Another call meanwhile does nothing and returns undefined. If the action leads to another page, the caller may then
 * set `busy` again, so that the button stays disabled until that page opens.
 */
export function oneAtATime() {
  const busy = ref(false)

  async function alone<T>(act: () => Promise<T>): Promise<T | undefined> {
    if (busy.value) return undefined
    busy.value = true
    try {
      return await act()
    } finally {
      busy.value = false
    }
  }

  return { busy, alone }
}
