import { computed, readonly, ref, watch } from 'vue'
import { after, now, repeat, today } from '@/utils/clock'

/** Away for longer than this, in ms, the user finds the page renewed. */
const shortBreak = 5 * 60_000

const count = ref(0)
/** Rises when the user comes back to the app after some minutes, or on another day. */
export const visits = readonly(count)

/** Something has changed that may be on screen: it is renewed as by a visit. */
export const renewScreen = () => {
  count.value++
}

/** ms after a visit in which a lost request may be one of its own. */
const firstMoments = 60_000
let visitedAt = 0
let isLost = false

/** A request that nobody waits for got no answer. */
export const quietlyLost = () => {
  isLost ||= now() - visitedAt < firstMoments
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
  let retries: (() => void)[] = []
  looks.value++

  function visit() {
    visitedAt = now()
    isLost = false
    stopRetries()
    retries = [5000, 20_000].map(ms => after(ms, visitAgain))
    count.value++
  }

  /** A phone that was just taken out may have no network yet. */
  function visitAgain() {
    if (!isLost) return
    isLost = false
    count.value++
  }

  const stopRetries = () => {
    for (const stop of retries) stop()
  }

  // Also each minute: not every phone tells when it was put away.
  function look() {
    if (document.visibilityState === 'hidden') return
    const day = beginning.value
    looks.value++
    if (now() - seenAt > shortBreak && day === beginning.value) visit()
    seenAt = now()
  }
  const stopLooking = repeat(60_000, look)
  const stopWatching = watch(beginning, visit, { flush: 'sync' })
  document.addEventListener('visibilitychange', look)
  addEventListener('online', visitAgain)
  return () => {
    stopLooking()
    stopWatching()
    stopRetries()
    document.removeEventListener('visibilitychange', look)
    removeEventListener('online', visitAgain)
  }
}
