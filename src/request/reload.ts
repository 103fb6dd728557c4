import { onBeforeUnmount, type Ref, reactive, watch } from 'vue'
import { onForeground } from '@/platform/device'
import { onLoad, onRetry, onShow, usePage } from '@/runtime/page'
import { back, topPage } from '@/runtime/stack'
import { visits } from '@/runtime/visits'
import { briefly, now } from '@/utils/clock'
import { $along, $http, $quiet, type Http } from './api'
import { shownFailure, userActions, withdrawFailure } from './core'

export interface Reload {
  /** "loading" or "failed" only until the content has loaded for the first time. */
  state: 'loading' | 'failed' | 'loaded'
  /** True until the newest request is answered. */
  waiting: boolean
  /** When the last answer came. */
  loadedAt: number
  /** Loads again while the user waits. Resolves to whether an answer came. */
  reload: () => Promise<boolean>
  /**
   * Loads again in the background, unless `request` is given. The screen stays as it is until the answer comes, or if
   * none comes.
   */
  renew: (request?: Http) => Promise<boolean>
  /** Call this when the user has changed something: an answer to an earlier request lacks the change and is ignored. */
  touch: () => void
}

interface Options {
  /** Loads when the page opens, not each time it comes on screen. */
  once?: boolean
  /**
   * false: loaded content stays as the user left it, like questions that are being answered. Content that failed to
   * load is still requested again.
   */
  renews?: boolean | (() => boolean)
}

/**
 * Loads a page's content: each time the page comes on screen, or only when it opens (`once`), and quietly again when
 * the content may be out of date (`visits`). `load` must use the request function that it is given, and return
 * `undefined` if a request failed: then the screen stays as it is. If `isRenewal` is true, `take` must keep what the
 * user has typed, chosen or opened.
 */
export function useReload<T>(
  load: (request: Http) => Promise<T | undefined>,
  take: (answer: T, isRenewal: boolean, request: Http) => unknown,
  { once = false, renews = true }: Options = {},
): Reload {
  const page = usePage()
  let latest = 0
  /** Whether the user waits for the answer to the newest request. */
  let isAwaited = false
  /** The dialog about the network failure that kept the content from loading. It closes once the content has loaded. */
  let dialog: ReturnType<typeof shownFailure>
  /** Callers that wait for an answer, even to an older request, are told whether the newest request succeeded. */
  const listeners: ((hasCome: boolean) => void)[] = []

  function run(request: Http, byItself = false) {
    const end = new Promise<boolean>(resolve => listeners.push(resolve))
    ask(request, byItself)
    return end
  }

  function tell(hasCome: boolean) {
    reload.waiting = false
    for (const hear of listeners.splice(0)) hear(hasCome)
  }

  async function ask(request: Http, byItself: boolean) {
    const mine = ++latest
    isAwaited = !byItself || (reload.waiting && isAwaited)
    const isRenewal = !isAwaited && reload.state === 'loaded'
    const actions = userActions()
    let isTaken = false
    reload.waiting = true
    if (reload.state === 'failed') {
      reload.state = 'loading'
      page.run('retry', request === $quiet)
    }
    try {
      const answer = await load(request)
      if (mine !== latest) return
      // The answer may lack what the user has changed since the request was sent.
      const isOld = request === $quiet && isRenewal && actions !== userActions()
      if (answer !== undefined && !isOld) {
        reload.loadedAt = now()
        await take(answer, isRenewal, request)
        reload.state = 'loaded'
        isTaken = true
        if (dialog) withdrawFailure(dialog)
      }
    } catch (error) {
      console.error(error)
    }
    if (mine !== latest) return
    if (reload.state === 'loading') {
      reload.state = 'failed'
      dialog = shownFailure()
    }
    tell(isTaken)
  }

  const reload: Reload = reactive({
    state: 'loading',
    waiting: false,
    loadedAt: 0,
    reload: () => run($http),
    // If the user is waiting for the request that this one replaces, they now wait for this one.
    renew: (request = $quiet) => run(reload.waiting && isAwaited ? $http : request, true),
    touch() {
      if (reload.state !== 'loaded') return
      latest++
      tell(false)
    },
  })
  const renew = () => {
    if (reload.state === 'failed' || (typeof renews === 'boolean' ? renews : renews())) reload.renew()
  }
  onRetry(byItself => {
    if (reload.state === 'failed') run(byItself ? $quiet : $http)
  })
  if (once) onLoad(reload.reload)
  else onShow(() => (reload.state === 'loaded' ? run($along, true) : run($http)))
  if (once) useRenewal(visits, renew)
  else onVisit(renew)
  return reload
}

/**
 * Returns the current state of what the user tapped, like an exam. If the exam was closed (not yet begun, or over) when
 * the page loaded, the page loads again before it refuses the tap. Meanwhile only the title bar can be tapped. Returns
 * `undefined` if no answer came or the user has left the page. With `orAsKnown`, the state known before is returned if
 * no answer comes.
 */
export async function asOfNow<T>(
  load: Reload,
  read: () => T | undefined,
  isClosed: (known: T) => boolean,
  { orAsKnown = false } = {},
): Promise<T | undefined> {
  const known = read()
  if (known === undefined || !isClosed(known)) return known
  const page = topPage()!
  const endLoading = page.showLoading()
  page.scroller!.inert = true
  const hasCome = await (orAsKnown ? briefly(load.renew()) : load.renew($http))
  page.scroller!.inert = false
  endLoading()
  return (hasCome || orAsKnown) && page === topPage() ? read() : undefined
}

/**
 * Returns a function that calls `load` until it has succeeded once. `load` resolves to whether an answer came; if it
 * throws, because the answer can't be read, that counts as no answer. Calls run one after another, but wait 5 s at most
 * for the one before.
 */
export function untilKnown(load: (request: Http) => Promise<boolean>) {
  let asked = Promise.resolve(false)
  return (request: Http = $http) => {
    asked = briefly(asked).then(async isKnown => {
      try {
        return isKnown || (await load(request))
      } catch (error) {
        console.error(error)
        return false
      }
    })
    return asked
  }
}

/**
 * Loads data that only accompanies a page's content: quietly when the page opens, and again when another part of the
 * page is retried. A tap that needs the data calls the returned function, which loads it if it is still missing.
 */
export function useAside(load: (request: Http) => Promise<boolean>) {
  const need = untilKnown(load)
  const come = () => {
    need($quiet)
  }
  come()
  onRetry(come)
  return () => need()
}

/**
 * Returns a function that leaves the page (by `leave`) after a delay, so that the user can read the reason first. If
 * the user retries before that, the page stays.
 */
export function useWayOut(ms = 1500, leave: () => unknown = back) {
  const page = usePage()
  let stay = () => {}
  onRetry(() => stay())
  return () => {
    stay = page.later(ms, () => leave())
  }
}

/** For pages that load without `useReload`: calls `renew` when the page is on top and may be out of date. */
export function onVisit(renew: (request: Http) => unknown) {
  const page = usePage()
  watch(visits, () => {
    if (page === topPage()) renew($quiet)
  })
}

/**
 * Loads again each time the user returns to the page, also from WeChat, as friends may have changed the content.
 * `mayChange` tells whether they still can.
 */
export function awaitFriends(load: Reload, mayChange = () => true) {
  const page = usePage()
  const look = () => {
    if (load.state === 'loaded' && page === topPage() && mayChange()) load.renew()
  }
  onShow(look)
  onBeforeUnmount(onForeground(look))
}

/** Calls `renew` each time `changes` rises: at once if the page is on screen, otherwise when it comes back there. */
export function useRenewal(changes: Readonly<Ref<number>>, renew: (request: Http) => unknown) {
  const page = usePage()
  let known = changes.value

  function check() {
    if (known === changes.value || page !== topPage()) return
    known = changes.value
    renew($quiet)
  }
  onShow(check)
  watch(changes, check)
}
