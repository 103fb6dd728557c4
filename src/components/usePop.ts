import { ref } from 'vue'

/** How pages open and close the pop-ups that they place: `popshow` and `pophid`. */
export function usePop() {
  const show = ref(false)
  return {
    show,
    popshow() {
      show.value = true
    },
    pophid() {
      show.value = false
    },
  }
}
