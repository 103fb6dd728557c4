import { computed, readonly, ref, watch } from 'vue'
import { now, repeat, today } from '@/utils/clock'

/** Away for longer than this, in ms, the user finds the page renewed. */
const shortBreak = 5 * 60_000

const count = ref(0)
/** Rises when what is on screen may be old: after some minutes away, on another day, with the network back. */
export const visits = readonly(count)

/** For what else may have changed, like a payment that was heard of late. */
export const renewScreen = () => {
  count.value++
}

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
    if (now() - seenAt > shortBreak && day === beginning.value) renewScreen()
    seenAt = now()
  }
  const stopLooking = repeat(60_000, look)
  const stopWatching = watch(beginning, renewScreen, { flush: 'sync' })
  document.addEventListener('visibilitychange', look)
  addEventListener('online', renewScreen)
  return () => {
    stopLooking()
    stopWatching()
    document.removeEventListener('visibilitychange', look)
    removeEventListener('online', renewScreen)
  }
}
