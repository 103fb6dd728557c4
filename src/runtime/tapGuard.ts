import { shallowRef } from 'vue'
import { after } from '@/utils/clock'
import { controls } from './keyboard'

// When a user taps twice quickly, the second tap is meant for the control that the first one hit. If the first tap has
// opened, closed or changed something there, the second one is dropped.

/** Two taps count as a double tap if less than `pause` milliseconds and less than `reach` pixels lie between them. */
const pause = 300
const reach = 25

const tappable = `a, button, label, input, select, textarea, audio, video, ${controls}`

interface Tap {
  at: number
  x: number
  y: number
  control: Element | null
}

let last: Tap | undefined

/** Whether the last tapped control has changed since the tap, even if only to show that it waits for the server. */
let hasChanged = false
const changes = new MutationObserver(() => {
  hasChanged = true
})

function watchControl(control: Element | null) {
  changes.disconnect()
  hasChanged = false
  if (control)
    changes.observe(control, { attributes: true, characterData: true, childList: true, subtree: true })
}

function forAMoment() {
  const isNow = shallowRef(false)
  let stop = () => {}
  function begin() {
    stop()
    isNow.value = true
    stop = after(pause, () => {
      isNow.value = false
    })
  }
  return [isNow, begin] as const
}

/**
 * The app can't notice taps on web pages in its frames. So after each tap in the app itself, frames take no taps for a
 * moment: the next tap may be the second of a double tap.
 */
export const [isFrameClosed, closeFrames] = forAMoment()

/**
 * When a tap on a web page in a frame has opened or closed something in the app, the app takes no taps for a moment, as
 * the next one may be the second of a double tap.
 */
export const [isAppClosed, tappedInFrame] = forAMoment()

/**
 * Whether the second of two quick taps counts, too. It does if it hits the same control and the first tap hasn't
 * changed that control. On a switch it always counts: users may turn it on and off again on purpose.
 */
const countsAgain = (control: Element | null) =>
  !!control && control === last?.control && (!hasChanged || control.matches('[role=switch]'))

function hear(event: MouseEvent) {
  const { timeStamp: at, clientX: x, clientY: y, detail, isTrusted, target } = event
  // Only real taps are checked for double taps. Clicks made by keys and scripts always count, and so does the click
  // that a label passes on to its field.
  const isHandedOn = last?.control instanceof HTMLLabelElement && last.control.control === target
  if (!isTrusted || !detail || isHandedOn) return
  closeFrames()
  const control = target instanceof Element ? target.closest(tappable) : null
  const isSecond = last && at - last.at < pause && Math.hypot(x - last.x, y - last.y) < reach
  if (isSecond && !countsAgain(control)) {
    event.preventDefault()
    event.stopImmediatePropagation()
    // The time until the next tap is now measured from this dropped tap, so that a third quick tap is dropped, too.
    last = { ...last!, at }
  } else {
    last = { at, x, y, control }
    watchControl(control)
  }
}

/**
 * From now on, the second tap of a double tap is dropped, unless `countsAgain` lets it through. Returns a function that
 * ends this.
 */
export function startTapGuard(): () => void {
  addEventListener('click', hear, true)
  return () => {
    removeEventListener('click', hear, true)
    changes.disconnect()
    last = undefined
  }
}
