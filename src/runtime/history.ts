import { nextTick, watch } from 'vue'
import { appConfig } from '@/config/appConfig'
import { after } from '@/utils/clock'
import { closeByEscape, pressBack, pressesAwaited } from './backKey'
import { dialogs } from './feedback'
import { onLayersChanged } from './page'
import { back, type KeptPage, keptPages, onStackChanged, relaunch, restore, topPage } from './stack'

/**
 * The browser's back button acts as the phone's back key: it closes a sheet or a page, and only leaves the app if
 * nothing is left to close. So the browser's history gets one more entry for each thing that the button can close:
 *
 *     place 0  the first page        1  the page opened from it        2  a sheet that is open there …
 *
 * It wouldn't do to have a single spare entry and write it again after each press: when going back, browsers skip
 * entries that were written without a tap.
 *
 * We can't read the browser's list of entries. The browser also drops old entries, and refuses new ones if a page
 * writes too often. So we count the entries ourselves. `sync` compares what is open with what was last written, and
 * tries again later if the browser refuses. Even with an entry too few or too many, the back button still leads back.
 */
interface Entry {
  /** The position of this entry among those that the app has written to the browser's history, counted from 0. */
  place: number
  /**
   * How many presses of the back key the app handles itself from this entry on, before the next press leaves the app.
   * There can be more such presses than entries in the browser's history, as the app writes at most `mostEntries`. It
   * writes the missing ones once the others are used up.
   */
  presses: number
  /**
   * The pages that were open when the browser's history stood at this entry. They open again when the user reloads the
   * app at this entry, or comes back to it by the browser's forward button.
   */
  pages: KeptPage[]
  frameEntries: number
}

/** Browsers keep 50 history entries. The app writes at most 40 and leaves the others to web pages in frames. */
const mostEntries = 40

/** The entry of the browser's history that is on screen now. */
let here: Entry
/**
 * How many presses of the back key the browser's history is prepared for. `sync` compares this with the number that the
 * open pages and sheets need now, and adds or removes history entries.
 */
let counted = 0
/** Set while the browser goes back because this module told it to, and called once the browser has done so. */
let arrive: (() => void) | undefined
let isDue = false
/** How many entries web pages in frames may have added to the browser's history. Browsers don't report them. */
let frameEntries = 0
/**
 * How many entries web pages in frames had added to the browser's history before the app was reloaded. These entries
 * lead nowhere now, so going back skips them.
 */
let staleEntries = 0
/**
 * Only set if this is the web edition in a frame of the phone app. There, only the app may add history entries. The web
 * edition just rewrites its first entry, and calls this function to report each change to the app.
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
 * Opens the pages that are stored in the current history entry, as after a reload. If there are none, opens the page in
 * the browser's address. Shared links to the home tab may lack its route, like "#/?pid=7".
 */
export function openAddressed(): boolean {
  if (restore(here.pages)) return true
  const url = location.hash.slice(1).replace(/^\/?(?=\?|$)/, `/${appConfig.entryPage}`)
  return relaunch(url, { isAddressed: true })
}

/**
 * Lets `sync` match the browser's history with the open pages and sheets. If several of them open or close in the same
 * moment, `sync` runs only once.
 */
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

  // At the app's first entry in the browser's history, a press of the back button would leave the app without telling
  // it. So if a page or sheet is open that the button should close, there must be at least one more entry.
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

/**
 * Writes an entry to the browser's history. Returns false if the browser refuses it, by an error or silently. Then
 * `sync` tries again later.
 */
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

/**
 * Called when the browser has gone back because `sync` told it to. The history entry that is now on screen says how
 * many more presses of the back key the app handles itself. Then `sync` runs again, in case something is left to do.
 */
function recount() {
  counted = here.presses
  syncSoon()
}

/** Goes back in the browser's history. `next` runs once the browser has reached an entry that this app has written. */
function goBack(steps: number, next: () => void) {
  const stop = after(frameEntries || staleEntries ? 300 : 3000, () => {
    arrive = undefined
    // The browser hasn't reported that it went back. Either it did so only within a web page that the app shows in a
    // frame, or it didn't go back at all.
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
    // The user typed an address into the browser or pressed its forward button. This opens the pages that the history
    // entry contains or, if there are none, the page in the address.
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

// When the user follows links in a frame, the frame adds entries to the browser's history. The browser doesn't report
// them, and goes back through them by itself. But some web pages handle the back key themselves. For these, we add one
// more entry of our own on top, so that we hear of the key press and can pass it on to the web page.

/** Call this when a frame has moved on to another web page, as this adds an entry to the browser's history. */
export const visitedInFrame = () => {
  frameEntries++
  syncSoon()
}

/**
 * Call this when a frame has opened a web page that handles the back key itself. Lowers `counted`, so that `sync` adds
 * an entry to the browser's history. By this entry, the app hears of the next key press and can pass it on to the web
 * page.
 */
export function holdBackKey() {
  counted--
  syncSoon()
}

/**
 * Goes back from the web page that a frame shows to the one visited before it. If there is none, closes the app's page
 * around the frame.
 */
export function leaveWebPage() {
  if (arrive) return
  // Each link that the user follows in the frame adds an entry to the browser's history, on top of the app's entries.
  // So the browser goes back one step, which shows the previous web page in the frame. If there is none, the browser
  // reaches an entry of the app: then this function runs again and closes the page around the frame.
  if (here.presses >= pressesAwaited()) return goBack(1, leaveWebPage)
  counted = here.presses
  back()
}

/**
 * Keeps the browser's history in step with the open pages. Pass `tell` only in a frame of the phone app: it is called
 * to report each change to the app. Returns a function that stops all this.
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
    // The app is ending, which closes its pages and sheets. While `arrive` is set, `sync` does nothing, so the browser
    // doesn't go back for each of them.
    arrive = () => {}
    stopWatching()
    removeEventListener('popstate', moved)
    removeEventListener('keydown', closeByEscape, { capture: true })
  }
}
