import { ref } from 'vue'
import { usePage } from '@/runtime/page'
import { serverNow } from '@/utils/clock'
import { countdownParts } from '@/utils/time'

/** "hh:mm:ss" of the day: it starts again after 24 hours. */
export function clockText(seconds: number): string {
  const { hour, minute, second } = countdownParts(seconds)
  return `${hour}:${minute}:${second}`
}

/** The seconds spent on a set. The clock ends with its page, and rests while the app is away, unless it is `real`. */
export function useClock({ real = false } = {}) {
  const page = usePage()
  const seconds = ref(0)
  let begun = 0
  let stop = () => {}

  function look() {
    seconds.value = Math.round((serverNow() - begun) / 1000)
  }

  /** Goes on from where it stands, or from `at`. */
  function start(at = seconds.value) {
    stop()
    seconds.value = at
    begun = serverNow() - 1000 * at
    stop = page.every(1000, () => {
      if (real) look()
      else if (!document.hidden) seconds.value++
    })
  }

  return { seconds, start, look, stop: () => stop() }
}
