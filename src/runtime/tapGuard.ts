import { shallowRef } from 'vue'
import { after } from '@/utils/clock'
import { controls } from './keyboard'

// The second tap of a double tap is meant for what the first one met, never for what that opened, closed or changed.

/** ms and px between the two */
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

/** Whether the last tap has changed its control, if only for as long as its answer took. */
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

/** Web pages in frames have ears of their own: they take no tap that may be the second one of a tap out here. */
export const [isFrameClosed, closeFrames] = forAMoment()

/** The other way round: a tap on a web page has an effect out here. */
export const [isAppClosed, tappedInFrame] = forAMoment()

/** A switch turned twice stands as before, and is meant to. */
const countsAgain = (control: Element | null) =>
  !!control && control === last?.control && (!hasChanged || control.matches('[role=switch]'))

function hear(event: MouseEvent) {
  const { timeStamp: at, clientX: x, clientY: y, detail, isTrusted, target } = event
  // Keys and scripts tap without a finger; a label hands its tap on to its field.
  const isHandedOn = last?.control instanceof HTMLLabelElement && last.control.control === target
  if (!isTrusted || !detail || isHandedOn) return
  closeFrames()
  const control = target instanceof Element ? target.closest(tappable) : null
  const isSecond = last && at - last.at < pause && Math.hypot(x - last.x, y - last.y) < reach
  if (isSecond && !countsAgain(control)) {
    event.preventDefault()
    event.stopImmediatePropagation()
    // A third one isn't meant for it either.
    last = { ...last!, at }
  } else {
    last = { at, x, y, control }
    watchControl(control)
  }
}

/** The result ends it. */
export function startTapGuard(): () => void {
  addEventListener('click', hear, true)
  return () => {
    removeEventListener('click', hear, true)
    changes.disconnect()
    last = undefined
  }
}
