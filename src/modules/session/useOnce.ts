import { ref } from 'vue'

/** One sign-in of a page at a time. Its result says whether the page is left; if not, the buttons are free again. */
export function useOnce() {
  const busy = ref(false)

  async function once(signIn: () => Promise<boolean>) {
    if (busy.value) return
    busy.value = true
    let leaves = false
    try {
      leaves = await signIn()
    } finally {
      busy.value = leaves
    }
  }

  return { busy, once }
}
