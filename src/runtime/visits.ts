import { computed, readonly, ref, watch } from 'vue'
import { now, repeat, today } from '@/utils/clock'

/** If the user was away for longer than this (in ms), the page on screen loads its data again. */
const shortBreak = 5 * 60_000

const count = ref(0)
/**
 * A counter. When it goes up, the page on screen loads its data again: after the user was away for some minutes, on a
 * new day, or when the phone is back online.
 */
export const visits = readonly(count)

/**
 * Makes the page on screen load its data again. Call this when something has changed what the page shows, like a
 * payment that was confirmed late.
 */
export const renewScreen = () => {
  count.value++
}

const looks = ref(0)
const beginning = computed(() => {
  void looks.value
  return today().getTime()
})
/** Today's date in Beijing. It changes at midnight, even while a page stays open. */
export const currentDay = computed(() => new Date(beginning.value))

/**
 * From now on, `visits` goes up whenever the data of the page on screen may be out of date, for example on a new day.
 * Returns a function that ends this.
 */
export function startVisits(): () => void {
  let seenAt = now()
  looks.value++

  // Checks whether the user was away for some minutes, and whether a new day has begun. Runs when the app comes back on
  // screen, and also each minute, since not every phone reports that the app was away.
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
