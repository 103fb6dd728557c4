import { computed, readonly, ref, watch } from 'vue'
import { now, repeat, today } from '@/utils/clock'

/** If the user was away for longer than this, in ms, the page on screen is renewed. */
const shortBreak = 5 * 60_000

const count = ref(0)
/** Goes up when the page on screen may be out of date: after some minutes away, on a new day, or when back online. */
export const visits = readonly(count)

/** Call this when something else has changed what pages show, like a payment that is confirmed late. */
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

/** Starts to watch for everything that raises `visits`, like a new day. Returns a function that stops it. */
export function startVisits(): () => void {
  let seenAt = now()
  looks.value++

  // Also runs each minute, since not every phone reports when the app was put away.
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
