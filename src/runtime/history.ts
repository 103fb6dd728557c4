import { nextTick, watch } from 'vue'
import { appConfig } from '@/config/appConfig'
import { after } from '@/utils/clock'
import { closeByEscape, pressBack, pressesAwaited } from './backKey'
import { dialogs } from './feedback'
import { onLayersChanged } from './page'
import { back, type KeptPage, keptPages, onStackChanged, relaunch, restore, topPage } from './stack'

/**
 * The browser's back button acts as the phone's back key. So the browser's history gets one entry for each press that
 * the app uses itself before a press leaves it:
 *
 *     place 0  the first page        1  the page opened from it        2  a sheet that is open there …
 *
 * A single spare entry, written again after each press, wouldn't do: browsers skip entries that were written without a
 * tap.
 *
 * The browser's list of entries can't be read, loses old entries, and refuses pages that write too often. So we count
 * our own steps. `sync` compares what is open with what was last written, and does later what the browser refuses now.
 * Even with an entry too few or too many, the back button still leads back.
 */
interface Entry {
  /** The number of this entry among the app's own, from 0. */
  place: number
  /** How many presses of the back key the app can use from here. More than `place` if the browser's list is full. */
  presses: number
  /** The open pages. A reload opens them again, and so does the browser's forward button. */
  pages: KeptPage[]
  frameEntries: number
}

/** Browsers keep 50 entries. We use 40 and leave the rest to web pages in frames. */
const mostEntries = 40

/** The entry at which the browser is now. */
let here: Entry
/** How many presses of the back key the browser's history accounts for so far. */
let counted = 0
/** Set while the browser goes back because this module told it to. Runs when the browser arrives. */
let arrive: (() => void) | undefined
let isDue = false
/** How many entries web pages in frames may have added between ours. */
let frameEntries = 0
/** Entries that web pages in frames made before a reload. They lead nowhere any more, so going back skips them. */
let staleEntries = 0
/**
 * Set for the web edition in a frame of the phone app, where new entries belong to the app. The web edition only
 * rewrites the entry on which it began, and reports each change to the app by this function.
 */
let tellAround: ((entry: Entry) => void) | undefined

const isEntry = (state: Partial<Entry> | null): state is Entry => Array.isArray(state?.pages)

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

function startAt(state: Partial<Entry> | null) {
  here = isEntry(state) ? state : { place: 0, presses: 0, pages: [], frameEntries: 0 }
  counted = here.presses
  arrive = undefined
}

/**
 * Opens the pages from before a reload, or else the page in the browser's address. Some shared links name the home tab
 * by its query alone: "#/?pid=7".
 */
export function openAddressed(): boolean {
  if (restore(here.pages)) return true
  const url = location.hash.slice(1).replace(/^\/?(?=\?|$)/, `/${appConfig.entryPage}`)
  return relaunch(url, { isAddressed: true })
}

/** Runs `sync` once for everything that opens or closes in the same moment. */
function syncSoon() {
  if (!isDue) nextTick(sync)
  isDue = true
}

function sync() {
  isDue = false
  if (arrive || !topPage()) return
  const presses = pressesAwaited()
  const surplus = Math.min(counted - presses, here.place)
  if (surplus > 0) return goBack(surplus, recount)

  // At the first entry, the next press would leave the app, so one more entry is needed.
  const missing = Math.max(presses - counted, presses && !here.place ? 1 : 0)
  const room = tellAround ? 0 : mostEntries - here.place
  counted = presses - missing
  if (!here.pages.length && !write(here.place)) return
  for (let left = Math.min(missing, room); left > 0; left--) {
    counted++
    if (!write(here.place + 1)) {
      counted--
      return
    }
  }
  counted = presses
  write(here.place)
}

/** Returns false if the browser refuses the entry, with an error or silently. `sync` then tries again later. */
function write(place: number): boolean {
  const entry = { place, presses: counted, pages: keptPages(), frameEntries: frameEntries + staleEntries }
  if (isSame(entry, here)) return true
  try {
    history[place > here.place ? 'pushState' : 'replaceState'](entry, '', `#${topPage()!.url}`)
  } catch {}
  const isWritten = isSame(entry, history.state)
  if (isWritten) {
    here = entry
    tellAround?.(entry)
  } else after(1000, syncSoon)
  return isWritten
}

/** Runs after our own step back. Counts from the entry reached, and lets `sync` do what is left. */
function recount() {
  counted = here.presses
  syncSoon()
}

/** Goes back in the browser's history. `next` runs once the browser reports that it has reached an entry of ours. */
function goBack(steps: number, next: () => void) {
  const stop = after(frameEntries || staleEntries ? 300 : 3000, () => {
    arrive = undefined
    // No report came: the browser went back inside a frame, or not at all.
    if (frameEntries) frameEntries--
    else if (staleEntries) {
      staleEntries--
      return goBack(steps, next)
    } else counted = pressesAwaited()
    syncSoon()
  })
  arrive = () => {
    stop()
    arrive = undefined
    next()
  }
  history.go(-steps)
}

function moved({ state }: PopStateEvent) {
  const last = here
  const isBelow = isEntry(state) && (arrive || state.place < last.place)
  if (!isBelow) {
    // The user typed an address or went forward.
    startAt(state)
    if (!openAddressed()) syncSoon()
    return
  }
  here = state
  if (arrive) return arrive()
  counted -= last.place - here.place
  if (pressBack()) return syncSoon()
  counted = 0
  history.back()
}

// When the user follows links in a frame, the frame adds entries to the browser's history. We aren't told of them, and
// the browser goes back through them by itself. For a web page that handles the back key itself, we add one more entry
// of ours above, so that the key comes here first.

/** Call this when a frame has moved on to another web page. */
export const visitedInFrame = () => {
  frameEntries++
  syncSoon()
}

/** Call this when the new web page in a frame handles the back key itself. */
export function holdBackKey() {
  counted--
  syncSoon()
}

/** Leaves the web page in a frame. Goes back to the web page visited before it, or closes the page around the frame. */
export function leaveWebPage() {
  if (arrive) return
  // In the browser's history, the web pages visited in the frame come after our entry that waits for the back key. So
  // the browser first goes back through those web pages, one step at a time.
  if (here.presses >= pressesAwaited()) return goBack(1, leaveWebPage)
  counted = here.presses
  back()
}

/**
 * Keeps the browser's history in step with the open pages. `tell` is given in a frame of the phone app, see
 * `tellAround`. Returns a function that stops it.
 */
export function startHistory(tell?: typeof tellAround): () => void {
  tellAround = tell
  startAt(history.state)
  staleEntries = here.frameEntries
  if (!tellAround) addEventListener('popstate', moved)
  addEventListener('keydown', closeByEscape, { capture: true })
  onStackChanged(syncSoon)
  onLayersChanged(syncSoon)
  const stopWatching = watch(() => dialogs.length, syncSoon, { flush: 'sync' })
  return () => {
    // The app is ending and closes its pages and sheets. `sync` doesn't take that for steps back while this is set.
    arrive = () => {}
    stopWatching()
    removeEventListener('popstate', moved)
    removeEventListener('keydown', closeByEscape, { capture: true })
  }
}
