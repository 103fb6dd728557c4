import { type Component, shallowReactive } from 'vue'
import { appConfig, isTab } from '@/config/appConfig'
import { routes } from '@/config/routes'
import { toast } from './feedback'
import { actingPage, Page } from './page'
import { resolveRoute, splitUrl, withoutSession } from './url'

type LoadPage = (route: string) => Promise<Component>

export const notOpen = '页面暂未开放'

/** All pages that are alive, in the order of their opening: their place in the document never changes. */
export const frames = shallowReactive<Page[]>([])

/** The pages one can go back through, the one on screen last. Kept tabs are not among them. */
const stack = shallowReactive<Page[]>([])

/** The app around these pages, while they run inside one of its own: the tabs are there, what sells, and the way out. */
interface Surroundings {
  leave: () => void
  open: (page: Page) => void
}

/** Routes of kept tabs whose next visit makes them anew. */
const outdatedTabs = new Set<string>()
let around: Surroundings | undefined
let loadPage: LoadPage
let changed = () => {}

/** Hears of each finished change of the stack. */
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

/** What a page's timer opens, it opens only from the top: nobody is thrown out of a page opened meanwhile. */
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

/** The page on top comes on screen, if need be for the first time. */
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

/** The page that leads there stays. */
function openOutside(page: Page): true {
  around!.open(page)
  return true
}

/** Any page but a tab. */
function createSubpage(url: string) {
  const page = mayAct() ? createPage(url) : undefined
  if (!page || !isTab(page.route)) return page
  console.warn(`a tab opens by switchTab: ${url}`)
  return undefined
}

/** The five ways to another page. They answer whether the page was opened. */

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
  // A web page that begins with what sells shows it: its frame would stay empty.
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

/** Back; who came by a link, with no page behind this one, gets `url` in its place. */
export const backOr = (url: string): boolean => (stack.length < 2 && !around ? replace(url) : back())

/** What the browser's history keeps of a page. */
export type KeptPage = Pick<Page, 'url' | 'isAddressed' | 'kept' | 'inside' | 'presses'>

export const keptPages = (): KeptPage[] =>
  stack.map(({ url, isAddressed, kept, inside, presses }) => ({ url, isAddressed, kept, inside, presses }))

/** Opens the pages that were on top of one another. Those that aren't open yet load when back leads to them. */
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

/** Opens a route that the server sent, whatever kind of page it is. */
export function openRoute(url: string): boolean {
  const route = resolveRoute(splitUrl(url).path, topPage()?.route ?? '')
  if (!isRoute(route)) {
    console.warn(`no such page: ${url}`)
    toast(notOpen)
    return false
  }
  return isTab(route) ? switchTab(url) : push(url)
}

/** The data of a tab changed elsewhere: what was kept of it is out of date. */
export function renewTab(url: string) {
  const route = resolveRoute(splitUrl(url).path, '')
  if (frames.some(frame => frame.route === route)) outdatedTabs.add(route)
}

/** For another user or exam subject: what was opened before ends, and begins anew when it comes back on screen. */
export function renewPages() {
  for (const [place, { url, isAddressed, kept }] of stack.slice(0, -1).entries()) {
    close(stack[place])
    stack[place] = Object.assign(createPage(url)!, { isAddressed, kept })
  }
  for (const { route } of frames) if (isTab(route)) outdatedTabs.add(route)
}
