import { readonly, ref } from 'vue'
import { now, repeat, today } from '@/utils/clock'

/** Away for longer than this, in ms, the user finds the page renewed. */
const shortBreak = 5 * 60_000

const count = ref(0)
/** Rises when the user comes back to the app after some minutes, or on another day. */
export const visits = readonly(count)

/** The result ends it. */
export function startVisits(): () => void {
  let seenAt = now()
  let day = today().getTime()

  // Also each minute: not every phone tells when it was put away.
  function look() {
    if (document.visibilityState === 'hidden') return
    const newDay = today().getTime()
    if (now() - seenAt > shortBreak || newDay !== day) count.value++
    seenAt = now()
    day = newDay
  }
  const stop = repeat(60_000, look)
  document.addEventListener('visibilitychange', look)
  return () => {
    stop()
    document.removeEventListener('visibilitychange', look)
  }
}
