import { type Component, type InjectionKey, inject, onBeforeUnmount, type Ref, ref, watch } from 'vue'
import { titleOf } from '@/config/appConfig'
import type { RouteEntry } from '@/config/routes'
import { after, repeat } from '@/utils/clock'
import { showLoading } from './feedback'
import { focusOn } from './keyboard'
import { parseQuery, type Query } from './url'

interface Hooks {
  load: (query: Query) => void
  show: () => void
  ready: () => void
  hide: () => void
  unload: () => void
  reachBottom: () => void
  pullDown: () => Promise<unknown>
  retry: (byItself: boolean) => void
  pageScroll: (top: number) => void
  /** true: the page stays */
  backPress: () => boolean | undefined
}

type HookName = keyof Hooks

let lastId = 0
let acting: Page | undefined
let layersChanged = () => {}

/** The page whose timer runs now. */
export const actingPage = () => acting

export const onLayersChanged = (fn: () => void) => {
  layersChanged = fn
}

/** One opened page. Every opening makes a new one, also of the same route. */
export class Page {
  readonly id = ++lastId
  readonly query: Query
  /** "/pages/a/b?query", as it was asked for */
  readonly url: string
  readonly title: Ref<string>
  /** Off while the page draws a bar of its own. */
  readonly hasBar: Ref<boolean>
  /** The scrolled element, once it is drawn. */
  scroller?: HTMLElement
  /** Before it, for a bar of the page's own. */
  barPlace?: HTMLElement
  /** How far it is scrolled while another page covers it. */
  offset = 0
  /** The browser's address asked for it: back leads to where its visitor came from. */
  isAddressed = false
  /** What a reload needs besides the address. */
  kept?: unknown
  /** The pages that are open in its web page, and whose they are. */
  inside?: { owner: number | undefined; pages: unknown }
  /** Of the same page before a reload: they count until this one stands there. */
  pressesBefore = 0

  private readonly hooks: { [name in HookName]?: Hooks[name][] } = {}
  private readonly timers = new Set<() => void>()
  private readonly layers: (() => void)[] = []

  constructor(
    readonly config: RouteEntry,
    query: string,
    readonly loadCode: () => Promise<Component>,
  ) {
    this.query = parseQuery(query)
    this.url = `/${config.route}${query && `?${query}`}`
    this.title = ref(titleOf(config))
    this.hasBar = ref(!config.ownBar)
  }

  get route() {
    return this.config.route
  }

  /** What `read` gives when the page opens; the same whenever the browser's history opens it again. */
  keep<T>(read: () => T): T {
    if (this.kept === undefined) {
      this.kept = read()
      layersChanged()
    }
    return this.kept as T
  }

  keepInside(inside: Page['inside']) {
    this.inside = inside
    layersChanged()
  }

  setTitle(title: string) {
    this.title.value = title
  }

  /** Screen readers begin at the title, or at the page itself where it has none. */
  focusTitle() {
    focusOn(this.scroller?.parentElement?.querySelector('h1') ?? this.scroller)
  }

  /** The place of an element in the page, in px from the window's corner. */
  measure(selector: string): DOMRect | undefined {
    return this.scroller?.querySelector(selector)?.getBoundingClientRect()
  }

  /** How far below the page's beginning an element stands. */
  distanceTo(selector: string): number | undefined {
    const place = this.measure(selector)
    return place && this.scroller!.scrollTop + place.top - this.scroller!.getBoundingClientRect().top
  }

  /** Scrolls to a distance from the top or to an element. */
  scrollTo(target: number | string, behavior: ScrollBehavior = 'auto') {
    if (typeof target === 'number') this.offset = target
    const top = typeof target === 'number' ? target : this.distanceTo(target)
    if (top !== undefined) this.scroller?.scrollTo({ top, behavior })
  }

  /** Scrolls up as far as `head`, which sticks to the top, hides the beginning of `rows`. */
  uncover(rows: string, head: string) {
    const hidden = this.measure(head)!.bottom - this.measure(rows)!.top
    if (hidden > 0) this.scroller!.scrollTop -= hidden
  }

  /** Runs `fn` after `ms`, unless the page is gone; a way to another page is taken only from the top page. */
  later(ms: number, fn: () => void) {
    return this.keepTimer(after(ms, () => this.act(fn)))
  }

  every(ms: number, fn: () => void) {
    return this.keepTimer(repeat(ms, () => this.act(fn)))
  }

  /** The app's loading indicator, until the result is called or the page is gone. */
  showLoading(title?: string, options?: { mask?: boolean }) {
    return this.keepTimer(showLoading(title, options))
  }

  /** Something open that the back key closes before it leaves the page; the result is called when it has closed. */
  openLayer(close: () => void): () => void {
    this.layers.push(close)
    layersChanged()
    return () => {
      const place = this.layers.indexOf(close)
      if (place < 0) return
      this.layers.splice(place, 1)
      layersChanged()
    }
  }

  /** How many presses of the back key have something to do here before it leaves the page. */
  get presses() {
    return Math.max(this.layers.length + (this.hooks.backPress?.length ? 1 : 0), this.pressesBefore)
  }

  /** Closes what was opened last; false: nothing is open. */
  closeLayer(): boolean {
    const close = this.layers.at(-1)
    close?.()
    return !!close
  }

  /** The back key on this page; false: the page may be left. */
  pressBack(): boolean {
    return this.closeLayer() || (this.hooks.backPress ?? []).some(hook => hook() === true)
  }

  on<Name extends HookName>(name: Name, hook: Hooks[Name]): () => void {
    const list = (this.hooks[name] ??= []) as Hooks[Name][]
    list.push(hook)
    if (name === 'backPress') layersChanged()
    return () => list.splice(list.indexOf(hook), 1)
  }

  has(name: HookName) {
    return !!this.hooks[name]?.length
  }

  /** Ends when all that the page loads anew has come, or hasn't. */
  async pullDown() {
    await Promise.allSettled((this.hooks.pullDown ?? []).map(reload => reload()))
  }

  run<Name extends Exclude<HookName, 'backPress' | 'pullDown'>>(
    name: Name,
    ...values: Parameters<Hooks[Name]>
  ) {
    for (const hook of [...(this.hooks[name] ?? [])]) (hook as (...args: unknown[]) => void)(...values)
  }

  /** The page stands there: from now on its own presses count. */
  becomeReady() {
    this.run('ready')
    this.pressesBefore = 0
    layersChanged()
  }

  end() {
    for (const stop of this.timers) stop()
    this.timers.clear()
  }

  private act(fn: () => void) {
    const before = acting
    acting = this
    try {
      fn()
    } finally {
      acting = before
    }
  }

  private keepTimer(stop: () => void) {
    const end = () => {
      stop()
      this.timers.delete(end)
    }
    this.timers.add(end)
    return end
  }
}

export const pageKey: InjectionKey<Page> = Symbol('page')

/** The page that the calling component stands on. */
export function usePage(): Page {
  const page = inject(pageKey)
  if (!page) throw new Error('usePage works in components of a page')
  return page
}

/** While `isOpen` holds, the back key closes instead of leaving the page. */
export function useLayer(isOpen: () => boolean, close: () => void) {
  const page = usePage()
  let closed: (() => void) | undefined
  watch(
    isOpen,
    open => {
      closed?.()
      closed = open ? page.openLayer(close) : undefined
    },
    { immediate: true },
  )
  onBeforeUnmount(() => closed?.())
}

const hook =
  <Name extends HookName>(name: Name) =>
  (fn: Hooks[Name]) =>
    onBeforeUnmount(usePage().on(name, fn))

/** Once, with the query, before the first drawing. Only the page itself hears it: its parts are made later. */
export const onLoad = hook('load')
/** Each time the page comes on screen, the first time too. */
export const onShow = hook('show')
/** Once, after the first drawing. */
export const onReady = hook('ready')
export const onHide = hook('hide')
export const onPageScroll = hook('pageScroll')
export const onReachBottom = hook('reachBottom')
/** The page is pulled down: what `fn` gives lasts as long as it loads. */
export const onPullDown = hook('pullDown')
/**
 * One part of the page that couldn't be loaded is asked for again: the others may join in. `byItself`: nobody waits for it.
 */
export const onRetry = hook('retry')
export const onBackPress = hook('backPress')

/** Once, when the page is closed. */
export const onUnload = (fn: () => void) => {
  usePage().on('unload', fn)
}
