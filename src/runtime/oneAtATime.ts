import { ref } from 'vue'

/**
 * For what a second tap must not do twice: `alone` runs an action, unless one is under way. Then it does nothing and gives
 * nothing. `busy` may be kept on after a success that leads to another page.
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
