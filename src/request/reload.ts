import { onBeforeUnmount, type Ref, reactive, watch } from 'vue'
import { onForeground } from '@/platform/device'
import { onLoad, onRetry, onShow, usePage } from '@/runtime/page'
import { back, topPage } from '@/runtime/stack'
import { visits } from '@/runtime/visits'
import { briefly, now } from '@/utils/clock'
import { $along, $http, $quiet, type Http } from './api'
import { shownFailure, userActions, withdrawFailure } from './core'

export interface Reload {
  /** Whether there is content to show. Once this is "loaded", it stays so, even if a later request fails. */
  state: 'loading' | 'failed' | 'loaded'
  /** Whether a request for the content is under way. */
  waiting: boolean
  /** When the content on screen was loaded, in ms since 1970 by the phone's clock. */
  loadedAt: number
  /**
   * Loads the content again for a user who waits for it, so a failure shows a message. Resolves to whether it worked.
   */
  reload: () => Promise<boolean>
  /**
   * Loads the content again in the background, or with the function `request` if one is given. The old content stays on
   * screen until the new content has come.
   */
  renew: (request?: Http) => Promise<boolean>
  /**
   * Call this when the user has changed the content: answers to earlier requests may lack the change and are ignored.
   */
  touch: () => void
}

interface Options {
  /** Whether the content loads only when the page opens, and not each time the page comes back on screen. */
  once?: boolean
  /**
   * Whether loaded content is loaded again when it may be out of date. With false, it stays as the user left it, like
   * an order's review that is being written. Content that failed to load is requested again in any case.
   */
  renews?: boolean | (() => boolean)
  /**
   * Whether `load` adds what the user has changed while it ran. Without this, content that was loaded in the background
   * is ignored if the user has changed something meanwhile.
   */
  keepsChanges?: boolean
}

/**
 * Loads a page's content: each time the page comes on screen, or with `once` only when it opens. The content also loads
 * again in the background when it may be out of date, for example on a new day: `visits` changes then.
 * `load` must send its requests with the function that it is given, and return `undefined` if one fails: the old
 * content then stays on screen. `take` shows the new content. If `isRenewal` is true, the user didn't ask for new
 * content, so `take` must keep what they have typed, chosen or opened.
 */
export function useReload<T>(
  load: (request: Http) => Promise<T | undefined>,
  take: (answer: T, isRenewal: boolean, request: Http) => unknown,
  { once = false, renews = true, keepsChanges = false }: Options = {},
): Reload {
  const page = usePage()
  let latest = 0
  /** Whether the user waits for the answer to the newest request. */
  let isAwaited = false
  /** The dialog about the network failure that kept the content from loading. It closes once the content has loaded. */
  let dialog: ReturnType<typeof shownFailure>
  /**
   * These functions resolve the promises that `run` has returned, all of them with the outcome of the newest request.
   */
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
      // If the user has changed something since the request was sent, the answer may lack this change.
      const isOld = !keepsChanges && request === $quiet && isRenewal && actions !== userActions()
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
    // If the user is waiting for an earlier request, this one replaces it, so a failure must show a message here, too.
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
 * Returns the state of what the user tapped, like an exam. If the exam was closed when the page loaded, it may have
 * begun since, so the page loads again first. Until the answer comes, only the title bar can be tapped. If no answer
 * comes, the result is `undefined`, or with `orAsKnown` the state known before. If the user has left the page, the
 * result is always `undefined`.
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
 * Returns a function that runs `load`, but only until `load` has succeeded once. `load` returns whether an answer came.
 * If it throws because the answer can't be read, that counts as a failure. Each call first waits up to 5 s for the
 * previous call: if that succeeds, `load` needn't run again.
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
 * Loads data that only accompanies a page's content, like an advert, in the background when the page opens. If that
 * fails, the data is requested again whenever the page tries again to load what is missing. A tap that needs the data
 * calls the returned function, which loads the data if it still isn't there.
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
 * For pages that may have nothing to show, like an exam that the server refuses. The returned function leaves the page
 * by `leave`, but only after a delay, so that the user can first read the reason. If the user tries to load the page
 * again before that, it stays open.
 */
export function useWayOut(ms = 1500, leave: () => unknown = back) {
  const page = usePage()
  let stay = () => {}
  onRetry(() => stay())
  return () => {
    stay = page.later(ms, () => leave())
  }
}

/**
 * Calls `renew` when the page on screen may be out of date, for example on a new day. Content that
 * `useReload` has loaded doesn't need this: `useReload` renews it by itself.
 */
export function onVisit(renew: (request: Http) => unknown) {
  const page = usePage()
  watch(visits, () => {
    if (page === topPage()) renew($quiet)
  })
}

/**
 * For content that friends can change, like a study group: loads it again each time the user returns to the page, also
 * from another app like WeChat. `mayChange` tells whether friends can still change anything.
 */
export function awaitFriends(load: Reload, mayChange = () => true) {
  const page = usePage()
  const look = () => {
    if (load.state === 'loaded' && page === topPage() && mayChange()) load.renew()
  }
  onShow(look)
  onBeforeUnmount(onForeground(look))
}

/**
 * Calls `renew` when the counter `changes` has risen: at once if the page is on screen, or else when the user returns
 * to it.
 */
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
