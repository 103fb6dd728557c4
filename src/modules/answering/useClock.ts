import { ref } from 'vue'
import { usePage } from '@/runtime/page'
import { countdownParts } from '@/utils/time'

/** The time as "hh:mm:ss". After 24 hours it begins again at 0. */
export function clockText(seconds: number): string {
  const { hour, minute, second } = countdownParts(seconds)
  return `${hour}:${minute}:${second}`
}

/**
 * Counts the seconds that the user spends on a set of questions. The clock pauses while the app is in the background,
 * and stops when the page is closed.
 */
export function useClock() {
  const page = usePage()
  const seconds = ref(0)
  let stop = () => {}

  /** Starts the clock at `at` seconds. Without `at`, it goes on from where it stopped. */
  function start(at = seconds.value) {
    stop()
    seconds.value = at
    stop = page.every(1000, () => {
      if (!document.hidden) seconds.value++
    })
  }

  return { seconds, start, stop: () => stop() }
}
