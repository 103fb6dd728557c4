import { watch } from 'vue'
import { appConfig, isTab } from '@/config/appConfig'
import { edition } from '@/config/edition'
import { after, random } from '@/utils/clock'
import { dialogs } from './feedback'
import { onLayersChanged, type Page } from './page'
import { back, onStackChanged, pages, relaunch, topPage } from './stack'

/**
 * The browser's back button is the phone's back key. The browser gets one entry for each open page, and one more for
 * a page on which something waits for the back key; its address is always that of the page on screen. Web pages that
 * are visited in a frame put entries of their own in between, and those that answer the key themselves stand below one
 * more of ours.
 */
interface Entry {
  /** 2 for each page below, 1 more for what waits for the back key. */
  level: number
  /** Its number in the browser's list. */
  place: number
  /** That of the web page which was visited in the frame before the one that answers the key here. */
  before?: number
}

let run = ''
let entries: Entry[] = []
let moving = false
let inPlace = false
/** While the back key acts here, all that was visited in a frame lies ahead. */
let pressing = false
/** One step in a frame at a time, however often it is asked for. */
let stepping = false
/** On the way from our entry above a web page to the one visited before: WebKit takes only one of the two at a time. */
let stepsOn = false
let addressing = false
/** The page that the browser's address asked for: back leads to where its visitor came from. */
let addressed: Page | undefined

/** In the app, what took the place of all other pages leads home: the back key as well as the arrow in its bar. */
function leadsHome(): boolean {
  const page = topPage()
  return edition() === 'app' && pages().length === 1 && page !== addressed && !isTab(page!.route)
}

const current = () => entries.at(-1)!
const address = () => `#${topPage()?.url ?? ''}`

const record = () => history.replaceState({ run, ...current() }, '', address())

function add(level: number) {
  // An address that was typed in isn't known as the current entry yet.
  history.replaceState({ run, ...current() }, '')
  history.pushState(null, '', address())
  entries.push({ level, place: history.length })
  record()
}

/** Back to the entry of a level, or to what was visited last in a frame there. */
function goBackTo(level: number) {
  const next = entries.find(entry => entry.level > level)!
  // A new entry cuts off those ahead, and so tells how many lie behind.
  if (current().place !== history.length) history.pushState({ run, ...current() }, '', address())
  moving = true
  history.go(Math.min(-1, next.place - 1 - history.length))
}

function sync() {
  if (!topPage()) return
  if (inPlace) return history.replaceState(history.state, '', address())
  if (addressing) addressed = topPage()
  const waits = dialogs.length > 0 || topPage()!.keepsBackKey || leadsHome()
  const wanted = 2 * (pages().length - 1) + (waits ? 1 : 0)
  while (!moving && current().level < wanted) {
    const nextPage = current().level + 2 - (current().level % 2)
    add(Math.min(wanted, nextPage))
  }
  record()
  if (!moving && current().level > wanted) goBackTo(wanted)
}

/** Opens the page that the address names. Some shared links name the home tab by its query alone: "#/?pid=7". */
export function openAddressed(): boolean {
  addressing = true
  const isOpen = relaunch(location.hash.slice(1).replace(/^\/?(?=\?|$)/, `/${appConfig.entryPage}`))
  addressing = false
  return isOpen
}

function newRun() {
  run = random().toString(36).slice(2)
  entries = [{ level: 0, place: history.length }]
  moving = stepsOn = false
}

/** The phone's back key; false: it leaves the app. */
export function pressBack(): boolean {
  if (dialogs[0]) dialogs[0].answer('dismissed')
  else if (topPage()?.pressBack()) return true
  else if (pages().length > 1 || leadsHome()) back()
  else return false
  return true
}

/** A web page has come up in a frame that answers the back key itself: the key comes here before it leads back there. */
export function holdBackKey() {
  const { level, place, before } = current()
  if (moving || history.length <= place) return
  add(level)
  // Right above our last entry, nothing was visited since.
  const next = current().place
  current().before = next === place + 1 ? before : next - 2
  record()
}

/**
 * Goes back among the web pages that were visited in a frame while this page waited for the back key; false: none is
 * left. Where none was, the key comes back to the page.
 */
export function backInFrame(): boolean {
  const { level, place, before } = current()
  if (pressing || moving || level % 2 === 0) return false
  if (history.length <= place) {
    if (!before) return false
    moving = stepsOn = true
    history.go(before + 1 - history.length)
  } else if (!stepping) {
    stepping = true
    history.back()
    after(300, () => {
      stepping = false
    })
  }
  return true
}

/** Esc closes what the back key would close, and leaves no page. */
function closeByEscape(event: KeyboardEvent) {
  if (event.key !== 'Escape' || event.isComposing) return
  if (dialogs[0]) dialogs[0].answer('dismissed')
  else if (!topPage()?.closeLayer()) return
  // A dialog would answer by itself, too.
  event.stopPropagation()
}

function pressBackKey() {
  pressing = true
  try {
    return pressBack()
  } finally {
    pressing = false
  }
}

function moved({ state }: PopStateEvent) {
  if (state?.run !== run) {
    // an address typed by hand, or one from before a reload
    newRun()
    if (!openAddressed()) sync()
    return
  }
  const { level, place, before }: Entry = state
  const last = current()
  const pressedBack = !moving && level < last.level
  const pressedInFrame = !moving && level === last.level && place < last.place
  const isBelow = (entry: Entry) => entry.level < level || (entry.level === level && entry.place < place)
  entries = [...entries.filter(isBelow), { level, place, before }]
  moving = stepping = false
  if (stepsOn) {
    stepsOn = false
    history.back()
  } else if (pressedInFrame) {
    holdBackKey()
    pressBack()
  } else if (!pressedBack || pressBackKey()) sync()
  else history.back()
}

/** `inPlace`: the address only changes, since the browser's entries belong to the page around this one. */
export function startHistory(options: { inPlace?: boolean } = {}): () => void {
  inPlace = options.inPlace ?? false
  newRun()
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
