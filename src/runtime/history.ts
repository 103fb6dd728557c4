import { nextTick, watch } from 'vue'
import { appConfig } from '@/config/appConfig'
import { after } from '@/utils/clock'
import { closeByEscape, pressBack, pressesAwaited } from './backKey'
import { dialogs } from './feedback'
import { onLayersChanged } from './page'
import { back, type KeptPage, keptPages, onStackChanged, relaunch, restore, topPage } from './stack'

/**
 * The browser's back button is the phone's back key. So the browser gets an entry for each press that has something to do
 * here before the app is left:
 *
 *     place 0  the first page        1  the page opened from it        2  a sheet that is open there …
 *
 * One spare entry, written anew after each press, wouldn't do: browsers pass over what was written without a tap.
 *
 * Its list is a foreign one: nobody can look into it, old entries fall out, and whoever writes too often is refused. So we
 * count our own steps. `sync` compares what is open with what the browser was told last, and what it can't do now, it
 * does later. With an entry too few or too many, back still leads back.
 */
interface Entry {
  /** Its number among ours, from 0. */
  place: number
  /** How many presses had something to do there: more than `place` where the list is full. */
  presses: number
  /** What a reload opens, and the way forward. */
  pages: KeptPage[]
  frameEntries: number
}

/** Browsers keep 50 entries. The rest is for web pages in frames. */
const mostEntries = 40

/** The entry on which the browser stands. */
let here: Entry
/** How many presses the browser was told of. */
let counted = 0
/** Runs when the browser, sent back by us, arrives. */
let arrive: (() => void) | undefined
let isDue = false
/** How many entries web pages in frames may have added between ours. */
let frameEntries = 0
/** Entries from before a reload. Nothing stands there any more: the way back leads past them. */
let staleEntries = 0
/** Only the entry on which the app began is ours, the others belong to the page around it. That one hears of ours. */
let tellAround: ((entry: Entry) => void) | undefined

const isEntry = (state: Partial<Entry> | null): state is Entry => Array.isArray(state?.pages)

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

function startAt(state: Partial<Entry> | null) {
  here = isEntry(state) ? state : { place: 0, presses: 0, pages: [], frameEntries: 0 }
  counted = here.presses
  arrive = undefined
}

/** Opens the page that the address names. Some shared links name the home tab by its query alone: "#/?pid=7". */
export function openAddressed(): boolean {
  if (restore(here.pages)) return true
  const url = location.hash.slice(1).replace(/^\/?(?=\?|$)/, `/${appConfig.entryPage}`)
  return relaunch(url, { isAddressed: true })
}

/** Waits for all that opens or closes at once. */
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

  // On the first entry, the next press would leave the app.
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

/** false: the browser refuses, by an error or in silence. */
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

/** Our own step back has ended: what is left to do shows by the entry reached. */
function recount() {
  counted = here.presses
  syncSoon()
}

/** `next` runs when the browser tells that it stands on another entry of ours. */
function goBack(steps: number, next: () => void) {
  const stop = after(frameEntries || staleEntries ? 300 : 3000, () => {
    arrive = undefined
    // The browser went back among the entries of a frame, or nowhere at all.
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
    // An address typed by hand, or the way forward.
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

// Web pages that are visited in a frame add entries of their own, of which nobody hears: the browser goes back through
// them by itself. A web page that answers the back key gets one more of ours above it, so that the key comes here first.

/** A frame shows another web page than at first. */
export const visitedInFrame = () => {
  frameEntries++
  syncSoon()
}

/** The web page that came up in a frame answers the back key itself. */
export function holdBackKey() {
  counted--
  syncSoon()
}

/** Leaves the web page in a frame: for the one visited before it, or together with the page around it. */
export function leaveWebPage() {
  if (arrive) return
  // Entries of frames stand above the one that waits for the key on this page.
  if (here.presses >= pressesAwaited()) return goBack(1, leaveWebPage)
  counted = here.presses
  back()
}

/** `tell`: only the address changes, since the browser's entries belong to the page around this one, which hears of it. */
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
    // What closes with the app is no step back.
    arrive = () => {}
    stopWatching()
    removeEventListener('popstate', moved)
    removeEventListener('keydown', closeByEscape, { capture: true })
  }
}
