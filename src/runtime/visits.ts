import { computed, readonly, ref, watch } from 'vue'
import { now, repeat, today } from '@/utils/clock'

/** Away for longer than this, in ms, the user finds the page renewed. */
const shortBreak = 5 * 60_000

const count = ref(0)
/** Rises when the user comes back to the app after some minutes, or on another day. */
export const visits = readonly(count)

const looks = ref(0)
const beginning = computed(() => {
  void looks.value
  return today().getTime()
})
/** Today in Beijing, also for a page that stays open past midnight. */
export const currentDay = computed(() => new Date(beginning.value))

/** The result ends it. */
export function startVisits(): () => void {
  let seenAt = now()
  looks.value++

  // Also each minute: not every phone tells when it was put away.
  function look() {
    if (document.visibilityState === 'hidden') return
    const day = beginning.value
    looks.value++
    if (now() - seenAt > shortBreak && day === beginning.value) count.value++
    seenAt = now()
  }
  const stopLooking = repeat(60_000, look)
  const stopWatching = watch(beginning, () => count.value++, { flush: 'sync' })
  document.addEventListener('visibilitychange', look)
  return () => {
    stopLooking()
    stopWatching()
    document.removeEventListener('visibilitychange', look)
  }
}
