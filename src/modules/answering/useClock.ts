import { ref } from 'vue'
import { usePage } from '@/runtime/page'
import { countdownParts } from '@/utils/time'

/** "hh:mm:ss" of the day: it starts again after 24 hours. */
export function clockText(seconds: number): string {
  const { hour, minute, second } = countdownParts(seconds)
  return `${hour}:${minute}:${second}`
}

/** The seconds spent on a set. The clock ends with its page, and rests while the app is away. */
export function useClock() {
  const page = usePage()
  const seconds = ref(0)
  let stop = () => {}

  /** Goes on from where it stands, or from `at`. */
  function start(at = seconds.value) {
    stop()
    seconds.value = at
    stop = page.every(1000, () => {
      if (!document.hidden) seconds.value++
    })
  }

  return { seconds, start, stop: () => stop() }
}
