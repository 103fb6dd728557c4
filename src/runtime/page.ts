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
  /** Called when the user presses the back key. A hook that returns true keeps the page open. */
  backPress: () => boolean | undefined
}

type HookName = keyof Hooks

let lastId = 0
let acting: Page | undefined
let layersChanged = () => {}

/** The page whose timer is running its function right now, if any. */
export const actingPage = () => acting

export const onLayersChanged = (fn: () => void) => {
  layersChanged = fn
}

/** One opened page. Opening the same route twice by `push` makes two pages. */
export class Page {
  readonly id = ++lastId
  readonly query: Query
  /** The full address of the page, like "/pages/a/b?id=3". */
  readonly url: string
  readonly title: Ref<string>
  /** Whether the app shows its title bar above the page. False while the page draws a bar of its own. */
  readonly hasBar: Ref<boolean>
  /** The element that scrolls the page's content. Set just before the `load` hooks run. */
  scroller?: HTMLElement
  /** The element above `scroller` into which the page can put a bar of its own. */
  barPlace?: HTMLElement
  /** The scroll position, kept while another page covers this one. */
  offset = 0
  /**
   * Whether the browser's address opened this page, as when a visitor follows a link. From such a page, the back key
   * returns the visitor to the site they came from.
   */
  isAddressed = false
  /**
   * What the page has stored by `keep`. It is still there after a reload, or if the browser's history reopens the page.
   */
  kept?: unknown
  /**
   * If this page shows the web edition in a frame: the pages open in that frame, so that they open again after a
   * reload, and the id of the user who opened them.
   */
  inside?: { owner: number | undefined; pages: unknown }
  /**
   * After a reload: how many presses of the back key the page would have handled itself before the reload, for example
   * by closing a sheet. This number is used until the page is drawn again and can tell the present number.
   */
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

  /**
   * Returns the result of `read` and stores it. If the page opens again after a reload or through the browser's
   * history, this returns the stored result and doesn't call `read`.
   */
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

  /** Moves the focus to the page's title, where screen readers then begin. Without a title, the page itself gets it. */
  focusTitle() {
    focusOn(this.scroller?.parentElement?.querySelector('h1') ?? this.scroller)
  }

  /** The position and size of an element in the page, in px from the window's top left corner. */
  measure(selector: string): DOMRect | undefined {
    return this.scroller?.querySelector(selector)?.getBoundingClientRect()
  }

  /** The distance in px from the top of the page's content down to an element. */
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

  /** Scrolls up until the beginning of `rows` is no longer hidden behind `head`, which sticks to the top. */
  uncover(rows: string, head: string) {
    const hidden = this.measure(head)!.bottom - this.measure(rows)!.top
    if (hidden > 0) this.scroller!.scrollTop -= hidden
  }

  /**
   * Runs `fn` after `ms` milliseconds, unless this page is closed by then. If another page covers this one at that
   * moment, `fn` can't open or close pages, as that would throw the user out of the other page.
   */
  later(ms: number, fn: () => void) {
    return this.keepTimer(after(ms, () => this.act(fn)))
  }

  every(ms: number, fn: () => void) {
    return this.keepTimer(repeat(ms, () => this.act(fn)))
  }

  /** Shows the loading indicator until the returned function is called or the page is closed. */
  showLoading(title?: string, options?: { mask?: boolean }) {
    return this.keepTimer(showLoading(title, options))
  }

  /**
   * Registers a sheet or something else that lies over the page: the back key then calls `close` instead of leaving the
   * page. Call the returned function once the sheet has closed.
   */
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

  /** How many presses of the back key this page handles itself, like closing a sheet. The next press leaves it. */
  get presses() {
    return Math.max(this.layers.length + (this.hooks.backPress?.length ? 1 : 0), this.pressesBefore)
  }

  /** Closes the sheet or other layer that was opened last. Returns false if none is open. */
  closeLayer(): boolean {
    const close = this.layers.at(-1)
    close?.()
    return !!close
  }

  /** Handles the back key on this page. Returns false if the page may be left. */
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

  /** Reloads the page after the user has pulled it down. The promise resolves when every part has loaded or failed. */
  async pullDown() {
    await Promise.allSettled((this.hooks.pullDown ?? []).map(reload => reload()))
  }

  run<Name extends Exclude<HookName, 'backPress' | 'pullDown'>>(
    name: Name,
    ...values: Parameters<Hooks[Name]>
  ) {
    for (const hook of [...(this.hooks[name] ?? [])]) (hook as (...args: unknown[]) => void)(...values)
  }

  /**
   * Called once the page is drawn. The page now knows itself how many presses of the back key it handles, so the number
   * stored before a reload is dropped.
   */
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

/** The page that the calling component belongs to. */
export function usePage(): Page {
  const page = inject(pageKey)
  if (!page) throw new Error('usePage works in components of a page')
  return page
}

/** While `isOpen` returns true, the back key calls `close` instead of leaving the page. */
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

/**
 * Calls a function once, with the page's query, before the page is first drawn. Only the page component itself can use
 * this: components inside the page are created too late.
 */
export const onLoad = hook('load')
/** Calls a function each time the page comes on screen. A component inside the page misses the first time. */
export const onShow = hook('show')
/** Calls a function once, after the page is first drawn. */
export const onReady = hook('ready')
export const onHide = hook('hide')
export const onPageScroll = hook('pageScroll')
export const onReachBottom = hook('reachBottom')
/**
 * Calls a function that reloads the page, after the user has pulled it down. The loading sign turns until the
 * function's promise ends.
 */
export const onPullDown = hook('pullDown')
/**
 * Calls a function when the app tries again to load a part of the page that failed, so that other failed parts can be
 * loaded again at the same time. The function gets `byItself`: true if the app tries again in the background.
 */
export const onRetry = hook('retry')
export const onBackPress = hook('backPress')

/** Calls a function once, when the page is closed. */
export const onUnload = (fn: () => void) => {
  usePage().on('unload', fn)
}
