import { ref } from 'vue'

/**
 * For actions that a second tap must not repeat. `alone` runs an action, unless another one is still running: then it
 * does nothing and returns undefined. After a success that leads to another page, the caller may set `busy` again, so
 * that the button stays disabled.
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
