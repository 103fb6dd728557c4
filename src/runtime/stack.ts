import { type Component, shallowReactive } from 'vue'
import { appConfig, isTab } from '@/config/appConfig'
import { routes } from '@/config/routes'
import { toast } from './feedback'
import { actingPage, Page } from './page'
import { resolveRoute, splitUrl, withoutSession } from './url'

type LoadPage = (route: string) => Promise<Component>

export const notOpen = '页面暂未开放'

/**
 * All pages in the document, hidden ones included, in the order of opening. Their elements are never moved: a web page
 * in an `<iframe>` inside them would load again.
 */
export const frames = shallowReactive<Page[]>([])

/** The pages that the user can go back through; the last one is on screen. Tabs in the background aren't included. */
const stack = shallowReactive<Page[]>([])

/**
 * What the phone app does for the web edition that runs in one of its frames. `leave` closes the frame when the user
 * goes back from its first page. `open` opens a page outside the frame, as a page of the phone app. It is called for
 * the main tabs and for pages that sell something.
 */
interface Surroundings {
  leave: () => void
  open: (page: Page) => void
}

/** Tabs whose content is out of date. They are created anew when `switchTab` next opens them. */
const outdatedTabs = new Set<string>()
let around: Surroundings | undefined
let loadPage: LoadPage
let changed = () => {}

/** Sets the function that is called each time the app has opened another page or gone back. */
export const onStackChanged = (fn: () => void) => {
  changed = fn
}

export const standInside = (surroundings?: Surroundings) => {
  around = surroundings
}

export const installPages = (load: LoadPage) => {
  loadPage = load
}

export const pages = (): readonly Page[] => stack

export const topPage = (): Page | undefined => stack.at(-1)

const entryOf = (route: string) => routes.find(entry => entry.route === route)

export const isRoute = (route: string) => !!entryOf(route)

export const sells = (route: string) => !!entryOf(route)?.sells

/**
 * A page's timer may open or close pages only while that page is on top. Otherwise it would throw the user out of a
 * page opened in the meantime.
 */
const mayAct = () => !actingPage() || actingPage() === topPage()

function createPage(url: string): Page | undefined {
  const { path, query } = splitUrl(withoutSession(url))
  const route = resolveRoute(path, topPage()?.route ?? appConfig.entryPage)
  const config = entryOf(route)
  if (!config) {
    console.warn(`no such page: ${url}`)
    return undefined
  }
  return new Page(config, query, () => loadPage(route))
}

function close(page: Page | undefined) {
  const place = page ? frames.indexOf(page) : -1
  if (place >= 0) frames.splice(place, 1)
}

function closeTop() {
  const page = stack.pop()
  if (page) close(page)
}

/** Shows the topmost page of the stack. If it isn't in the document yet, it is added. */
function showTop(): true {
  const page = topPage()!
  if (!frames.includes(page)) frames.push(page)
  changed()
  return true
}

function show(page: Page): true {
  stack.push(page)
  return showTop()
}

const isOutside = ({ route, config }: Page) => !!around && (isTab(route) || !!config.sells)

/**
 * For the web edition in a frame of the phone app: lets the phone app open the page outside the frame. Inside the
 * frame, the current page stays open.
 */
function openOutside(page: Page): true {
  around!.open(page)
  return true
}

/** Creates a page, unless its address is that of a tab: tabs are opened by `switchTab`. */
function createSubpage(url: string) {
  const page = mayAct() ? createPage(url) : undefined
  if (!page || !isTab(page.route)) return page
  console.warn(`a tab opens by switchTab: ${url}`)
  return undefined
}

/**
 * The five ways to another page: `push`, `replace`, `relaunch`, `switchTab`, `back`. Each returns whether it worked.
 */

export function push(url: string): boolean {
  const page = createSubpage(url)
  return !!page && (isOutside(page) ? openOutside(page) : show(page))
}

export function replace(url: string): boolean {
  const page = createSubpage(url)
  if (!page) return false
  if (isOutside(page)) return openOutside(page)
  closeTop()
  return show(page)
}

export function relaunch(url: string, { isAddressed = false } = {}): boolean {
  const page = mayAct() ? createPage(url) : undefined
  if (!page) return false
  page.isAddressed = isAddressed
  // When the phone app shows the web edition in a frame, tabs and pages that sell something open outside the frame. But
  // a selling page that is the first in the frame (`isAddressed`) opens inside: the frame would otherwise stay empty.
  if (isOutside(page) && (isTab(page.route) || !isAddressed)) return openOutside(page)
  stack.length = 0
  frames.length = 0
  outdatedTabs.clear()
  return show(page)
}

export function switchTab(url: string): boolean {
  const page = mayAct() ? createPage(url) : undefined
  if (!page) return false
  if (!isTab(page.route)) {
    console.warn(`not a tab: ${url}`)
    return false
  }
  if (isOutside(page)) return openOutside(page)
  let kept = frames.find(frame => frame.route === page.route)
  if (kept && outdatedTabs.delete(page.route)) {
    close(kept)
    kept = undefined
  }
  if (kept && kept === topPage()) return true
  for (const frame of [...frames]) if (!isTab(frame.route)) close(frame)
  stack.length = 0
  return show(kept ?? page)
}

export function back(n = 1): boolean {
  if (!mayAct()) return false
  if (stack.length < 2 && around) {
    around.leave()
    return true
  }
  if (stack.length < 2)
    return topPage()?.route === appConfig.entryPage || switchTab(`/${appConfig.entryPage}`)
  for (let left = Math.min(n, stack.length - 1); left > 0; left--) closeTop()
  return showTop()
}

/** Goes back to the previous page. If there is none, as after following a link, `url` replaces the current page. */
export const backOr = (url: string): boolean => (stack.length < 2 && !around ? replace(url) : back())

/** What the browser's history stores about an open page, so that the app can open the page again (`restore`). */
export type KeptPage = Pick<Page, 'url' | 'isAddressed' | 'kept' | 'inside' | 'presses'>

export const keptPages = (): KeptPage[] =>
  stack.map(({ url, isAddressed, kept, inside, presses }) => ({ url, isAddressed, kept, inside, presses }))

/** Opens a stored stack of pages. Only the page on top loads at once, the others when the user goes back to them. */
export function restore(kept: KeptPage[]): boolean {
  const wanted = kept.filter(({ url }) => isRoute(resolveRoute(splitUrl(url).path, '')))
  if (!wanted.length) return false
  while (stack.some(({ url }, place) => url !== wanted[place]?.url)) {
    const page = stack.pop()!
    if (!isTab(page.route)) close(page)
  }
  for (const { url, presses, ...others } of wanted.slice(stack.length)) {
    const tab = frames.find(frame => isTab(frame.route) && frame.url === url)
    stack.push(tab ?? Object.assign(createPage(url)!, others, { pressesBefore: presses }))
  }
  return showTop()
}

/** Opens a route that the server sent, be it a tab or another page. */
export function openRoute(url: string): boolean {
  const route = resolveRoute(splitUrl(url).path, topPage()?.route ?? '')
  if (!isRoute(route)) {
    console.warn(`no such page: ${url}`)
    toast(notOpen)
    return false
  }
  return isTab(route) ? switchTab(url) : push(url)
}

/** Call this after changing data that a tab shows. The tab is then created anew when `switchTab` next opens it. */
export function renewTab(url: string) {
  const route = resolveRoute(splitUrl(url).path, '')
  if (frames.some(frame => frame.route === route)) outdatedTabs.add(route)
}

/**
 * Call this when the user or the exam subject has changed. It closes the pages behind the one on screen. They and the
 * tabs are created anew when the user returns to them.
 */
export function renewPages() {
  for (const [place, { url, isAddressed, kept }] of stack.slice(0, -1).entries()) {
    close(stack[place])
    stack[place] = Object.assign(createPage(url)!, { isAddressed, kept })
  }
  for (const { route } of frames) if (isTab(route)) outdatedTabs.add(route)
}
