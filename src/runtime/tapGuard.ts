import { shallowRef } from 'vue'
import { after } from '@/utils/clock'

/** What has just come on screen takes no taps for a moment: the second tap of a double tap isn't meant for it. */
export function tapGuard() {
  const untouchable = shallowRef(false)
  let endGuard = () => {}

  function guard() {
    endGuard()
    untouchable.value = true
    endGuard = after(300, () => {
      untouchable.value = false
    })
  }

  return { untouchable, guard }
}
