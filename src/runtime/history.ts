import { watch } from 'vue'
import { random } from '@/utils/clock'
import { dialogs } from './feedback'
import { onLayersChanged } from './page'
import { back, onStackChanged, pages, relaunch, topPage } from './stack'

/**
 * The browser's back button is the phone's back key. The browser gets one entry for each page below the one on
 * screen, and one more while something waits for the back key; its address is always that of the page on screen.
 */

let run = ''
let depth = 0
let moving = false
let inPlace = false

const address = () => `#${topPage()?.url ?? ''}`

function sync() {
  if (!topPage()) return
  if (inPlace) return history.replaceState(history.state, '', address())
  const waits = dialogs.length > 0 || topPage()!.keepsBackKey
  const wanted = pages().length - 1 + (waits ? 1 : 0)
  while (!moving && depth < wanted) history.pushState({ run, depth: ++depth }, '', address())
  history.replaceState({ run, depth }, '', address())
  if (!moving && depth > wanted) {
    moving = true
    history.go(wanted - depth)
  }
}

function newRun() {
  run = random().toString(36).slice(2)
  depth = 0
  moving = false
}

/** The phone's back key; false: it leaves the app. */
export function pressBack(): boolean {
  if (dialogs[0]) dialogs[0].answer('dismissed')
  else if (topPage()?.pressBack()) return true
  else if (pages().length > 1) back()
  else return false
  return true
}

function moved({ state }: PopStateEvent) {
  if (state?.run !== run) {
    // an address typed by hand, or one from before a reload
    newRun()
    if (!relaunch(location.hash.slice(1))) sync()
    return
  }
  const pressedBack = !moving && state.depth < depth
  depth = state.depth
  moving = false
  if (pressedBack && !pressBack()) history.back()
  else sync()
}

/** `inPlace`: the address only changes, since the browser's entries belong to the page around this one. */
export function startHistory(options: { inPlace?: boolean } = {}): () => void {
  inPlace = options.inPlace ?? false
  newRun()
  if (!inPlace) addEventListener('popstate', moved)
  onStackChanged(sync)
  onLayersChanged(sync)
  const stopWatching = watch(() => dialogs.length > 0, sync, { flush: 'sync' })
  return () => {
    stopWatching()
    removeEventListener('popstate', moved)
  }
}
