import { watch } from 'vue'
import { appConfig } from '@/config/appConfig'
import { after, random } from '@/utils/clock'
import { closeByEscape, isKeyAwaited, pressBack } from './backKey'
import { dialogs } from './feedback'
import { onLayersChanged } from './page'
import { onStackChanged, pages, relaunch, topPage } from './stack'

/**
 * The browser's back button is the phone's back key. So the browser gets an entry for each open page, and one more where
 * something waits for the key, like an open sheet:
 *
 *     level 0  the first page            2  the page that was opened from it
 *           1  something waits on it     3  something waits on that one …
 *
 * `sync` leads the browser to the level of what is on screen; `moved` hears of the key, as a way back to a lower one.
 *
 * Web pages that are visited in a frame put entries of their own in between: they can be counted, but not seen. One that
 * answers the key itself stands below one more of ours (`holdBackKey`), so that the key comes here first.
 */
interface Entry {
  level: number
  /** Its number in the browser's list, from 1. */
  place: number
  /** Above a web page that answers the key: the number of what was visited before that one. */
  before?: number
}

/** Tells our entries from those of before a reload. */
let run = ''
/** Ours, up to the one on which the browser stands. */
let entries: Entry[] = []
/** The browser was sent back: to an entry of ours, or by way of one to a web page in a frame. */
let underway: 'here' | 'intoFrame' | undefined
let inPlace = false

const current = () => entries.at(-1)!
const address = () => `#${topPage()?.url ?? ''}`

const record = () => history.replaceState({ run, ...current() }, '', address())

function startRun() {
  run = random().toString(36).slice(2)
  entries = [{ level: 0, place: history.length }]
  underway = undefined
}

function add(level: number) {
  // An address that was typed in isn't known as the current entry yet.
  history.replaceState({ run, ...current() }, '')
  history.pushState(null, '', address())
  entries.push({ level, place: history.length })
  record()
}

/** Goes back to a number in the browser's list, at whose end the browser stands. */
function goTo(place: number, way: typeof underway) {
  underway = way
  history.go(place - history.length)
}

/** Goes back to the last entry below those above a level: ours, or that of what was visited last in a frame there. */
function goBackTo(level: number) {
  const above = entries.find(entry => entry.level > level)!
  // Nobody tells where among the entries of a frame the browser stands: a new one cuts off those ahead, and is the last.
  if (current().place !== history.length) history.pushState({ run, ...current() }, '', address())
  goTo(Math.min(above.place, history.length) - 1, 'here')
}

function sync() {
  if (!topPage()) return
  if (inPlace) return history.replaceState(history.state, '', address())
  const wanted = 2 * (pages().length - 1) + (isKeyAwaited() ? 1 : 0)
  while (!underway && current().level < wanted) {
    const nextPage = current().level + 2 - (current().level % 2)
    add(Math.min(wanted, nextPage))
  }
  record()
  if (!underway && current().level > wanted) goBackTo(wanted)
}

/** Opens the page that the address names. Some shared links name the home tab by its query alone: "#/?pid=7". */
export function openAddressed(): boolean {
  const url = location.hash.slice(1).replace(/^\/?(?=\?|$)/, `/${appConfig.entryPage}`)
  return relaunch(url, { isAddressed: true })
}

function moved({ state }: PopStateEvent) {
  if (state?.run !== run) {
    // an address typed by hand, or one from before a reload
    startRun()
    if (!openAddressed()) sync()
    return
  }
  const { level, place, before }: Entry = state
  const last = current()
  const way = underway
  const isBackKey = !way
  const isBelow = (entry: Entry) => entry.level < level || (entry.level === level && entry.place < place)
  entries = [...entries.filter(isBelow), { level, place, before }]
  underway = undefined
  isStepping = false

  if (way === 'intoFrame') history.back()
  else if (isBackKey && level === last.level && place < last.place) {
    // The key was pressed above a web page that answers it.
    holdBackKey()
    pressBack()
  } else if (isBackKey && level < last.level && !pressKey()) history.back()
  else sync()
}

/** While the key acts here, all that was visited in a frame lies ahead. */
let isPressed = false

function pressKey() {
  isPressed = true
  try {
    return pressBack()
  } finally {
    isPressed = false
  }
}

/** A web page has come up in a frame that answers the back key itself: the key comes here before it leads back there. */
export function holdBackKey() {
  const { level, place, before } = current()
  if (underway || history.length <= place) return
  add(level)
  const added = current()
  // Right above our last entry, nothing was visited since.
  added.before = added.place === place + 1 ? before : added.place - 2
  record()
}

/** One step in a frame at a time, however often it is asked for. */
let isStepping = false

function stepBack() {
  if (isStepping) return
  isStepping = true
  history.back()
  after(300, () => {
    isStepping = false
  })
}

/**
 * Goes back among the web pages that were visited in a frame while this page waited for the back key; false: none is
 * left. Where none was, the key comes back to the page.
 */
export function backInFrame(): boolean {
  const { level, place, before } = current()
  const isWaiting = level % 2 === 1
  if (isPressed || underway || !isWaiting) return false
  if (history.length > place) stepBack()
  // First to the web page below our entry: WebKit takes only one of the two steps at a time.
  else if (before) goTo(before + 1, 'intoFrame')
  else return false
  return true
}

/** `inPlace`: only the address changes, since the browser's entries belong to the page around this one. */
export function startHistory(options: { inPlace?: boolean } = {}): () => void {
  inPlace = options.inPlace ?? false
  startRun()
  if (!inPlace) addEventListener('popstate', moved)
  addEventListener('keydown', closeByEscape, { capture: true })
  onStackChanged(sync)
  onLayersChanged(sync)
  const stopWatching = watch(() => dialogs.length > 0, sync, { flush: 'sync' })
  return () => {
    stopWatching()
    removeEventListener('popstate', moved)
    removeEventListener('keydown', closeByEscape, { capture: true })
  }
}
