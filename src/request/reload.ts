import { onBeforeUnmount, type Ref, reactive, watch } from 'vue'
import { onForeground } from '@/platform/device'
import { onLoad, onRetry, onShow, usePage } from '@/runtime/page'
import { back, topPage } from '@/runtime/stack'
import { visits } from '@/runtime/visits'
import { briefly, now } from '@/utils/clock'
import { $along, $http, $quiet, type Http } from './api'
import { shownFailure, userActions, withdrawFailure } from './core'

export interface Reload {
  /** "loading" and "failed" only as long as nothing has ever come. */
  state: 'loading' | 'failed' | 'loaded'
  /** The newest answer is on its way. */
  waiting: boolean
  /** When the last one came. */
  loadedAt: number
  /** The user waits for it. Gives whether it came. */
  reload: () => Promise<boolean>
  /** Nobody does, by default: what is on screen stays until the answer comes, or if it doesn't. */
  renew: (request?: Http) => Promise<boolean>
  /** The user changed something: an answer that was asked for before knows nothing of it. */
  touch: () => void
}

interface Options {
  /** Not each time the page comes on screen. */
  once?: boolean
  /** false: it stays as it was left, like questions that are being answered. What failed to come is still asked for. */
  renews?: boolean | (() => boolean)
}

/**
 * What a page shows. It is loaded each time the page comes on screen, or just `once`, and quietly renewed when it may be
 * old (`visits`). `load` asks by the request that it's given, and gives nothing where that failed: then all stays as it is.
 * By `isRenewal`, `take` knows to leave what the user has typed, chosen or opened.
 */
export function useReload<T>(
  load: (request: Http) => Promise<T | undefined>,
  take: (answer: T, isRenewal: boolean, request: Http) => unknown,
  { once = false, renews = true }: Options = {},
): Reload {
  const page = usePage()
  let latest = 0
  /** The user waits for the answer that is on its way. */
  let isAwaited = false
  /** The one that tells the user that nothing came. */
  let dialog: ReturnType<typeof shownFailure>
  /** Whoever waits for an answer, however old, is told whether the newest one came. */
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
      // The answer may not know of what the user has done meanwhile.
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
    // In the place of an answer that the user waits for, it is waited for, too.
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
 * What a tap is about, as it is now: something that hadn't begun when it was loaded, or had ended, is asked about again
 * before the tap is refused. Until then only the title bar can be tapped. Nothing: no answer came, or the user has left.
 * `orAsKnown`: without an answer the tap does what it would have done before.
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
 * `load` tells whether an answer came; one that can't be read is none. The result asks one time after another until one
 * did. None waits long for the one before it.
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
 * What stands beside a page's content comes by itself: quietly, and once more with whatever else the page couldn't load.
 * The result is for a tap that can't do without: it asks until an answer came.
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

/** The result leads back, or by `leave`, once the user could read why. Who tries again before stays. */
export function useWayOut(ms = 1500, leave: () => unknown = back) {
  const page = usePage()
  let stay = () => {}
  onRetry(() => stay())
  return () => {
    stay = page.later(ms, () => leave())
  }
}

/** For what a page loads in its own way: it may be old, and the page is on top. */
export function onVisit(renew: (request: Http) => unknown) {
  const page = usePage()
  watch(visits, () => {
    if (page === topPage()) renew($quiet)
  })
}

/** For what friends may change while `mayChange` holds: it is renewed at each return, from WeChat as well. */
export function awaitFriends(load: Reload, mayChange = () => true) {
  const page = usePage()
  const look = () => {
    if (load.state === 'loaded' && page === topPage() && mayChange()) load.renew()
  }
  onShow(look)
  onBeforeUnmount(onForeground(look))
}

/** For what a page keeps: each time `changes` rises, `renew` runs as soon as the page is on screen. */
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
