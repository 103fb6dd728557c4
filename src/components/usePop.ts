import { type Ref, ref } from 'vue'

/** How pages open and close the pop-ups that they place: `popshow` and `pophid`. */
export function usePop(show: Ref<boolean> = ref(false)) {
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
