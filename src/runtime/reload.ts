import { computed, type Ref, reactive, shallowRef, watch } from 'vue'
import { now } from '@/utils/clock'
import { onLoad, onRetry, onShow, usePage } from './page'
import { isQuiet, keepQuiet, quietly, untilKnown } from './quiet'
import { back, topPage } from './stack'
import { visits } from './visits'

/** Why nothing came, where the user can do something about it. */
export const hindrance = shallowRef<string>()

/** Stands in the place of what didn't come; a tap on it asks again. */
export const retryText = computed(() => hindrance.value ?? '加载失败，点击重试')

export interface Reload {
  /** "loading" and "failed" only as long as nothing has ever come. */
  state: 'loading' | 'failed' | 'loaded'
  /** The newest answer is on its way. */
  waiting: boolean
  /** When the last one came. */
  loadedAt: number
  reload: () => Promise<void>
  /** The same for what is on screen already, as `take` learns. */
  renew: () => Promise<void>
  /** The user changed something: an answer that was asked for before knows nothing of it. */
  touch: () => void
}

interface Options {
  /** Not each time the page comes on screen. */
  once?: boolean
  /** false: a visit finds it as it was left, like questions that are being answered. */
  renews?: boolean | (() => boolean)
}

/** Rises as each request that the user's taps have set off begins and ends. */
let deeds = 0
export const userActs = () => {
  deeds++
}

/** What `ask` gives, quietly. What the user does meanwhile may not stand in its answer: then it asks again. */
export async function askUndisturbed<T>(ask: () => Promise<T>): Promise<T | undefined> {
  for (let tries = 0; tries < 3; tries++) {
    const before = deeds
    const answer = await quietly(ask)
    if (before === deeds) return answer
  }
  return undefined
}

/**
 * What a page shows and asks for anew each time it comes on screen, or just `once`; and after a while away from the app
 * in any case. `ask` gives nothing where it failed; then all stays as it is, as it does where the answer can't be read.
 * An answer counts only until something newer is asked or done. Whatever else the page couldn't load is asked for again
 * with it. `isRenewal`: something is there already, and the user hasn't asked for anything new. What they have typed,
 * chosen or opened since stays, as does their place on the page. `take` is as quiet as the request was.
 */
export function useReload<T>(
  ask: () => Promise<T | undefined>,
  take: (answer: T, isRenewal: boolean) => unknown,
  { once = false, renews = true }: Options = {},
): Reload {
  const page = usePage()
  let latest = 0
  /** The user waits for the answer that is on its way. */
  let isAwaited = false
  /** Runs what belongs to that answer, as quietly as it was asked for. */
  let inKind = keepQuiet()

  async function run(byItself: boolean) {
    const mine = ++latest
    const takesOver = byItself && load.waiting && isAwaited
    if (!takesOver) inKind = keepQuiet()
    isAwaited = !byItself || takesOver
    const isRenewal = !isAwaited && load.state === 'loaded'
    load.waiting = true
    if (load.state === 'failed') {
      load.state = 'loading'
      page.run('retry')
    }
    try {
      const answer = await (isRenewal && isQuiet() ? askUndisturbed(ask) : ask())
      if (mine !== latest) return
      if (answer !== undefined) {
        load.loadedAt = now()
        const taking = inKind(() => take(answer, isRenewal))
        if (taking instanceof Promise) await taking
        load.state = 'loaded'
      }
    } catch (error) {
      console.error(error)
    }
    if (mine !== latest) return
    load.waiting = false
    if (load.state === 'loading') load.state = 'failed'
  }

  function touch() {
    if (load.state !== 'loaded') return
    latest++
    load.waiting = false
  }

  const load = reactive<Reload>({
    state: 'loading',
    waiting: false,
    loadedAt: 0,
    reload: () => run(false),
    renew: () => run(true),
    touch,
  })
  onRetry(() => {
    if (load.state === 'failed') load.reload()
  })
  const visited = () => {
    if (typeof renews === 'boolean' ? renews : renews()) load.renew()
  }
  if (once) {
    onLoad(load.reload)
    useRenewal(visits, visited)
  } else {
    onShow(() => run(load.state === 'loaded'))
    onVisit(visited)
  }
  return load
}

/**
 * What stands beside a page's content comes by itself: quietly, and once more with whatever else the page couldn't load.
 * `ask` tells whether an answer came. The result is for a tap that can't do without: it asks until one did.
 */
export function useAside(ask: () => Promise<boolean>) {
  const load = untilKnown(ask)
  quietly(load)
  onRetry(() => quietly(load))
  return load
}

/** The result leads back once the user could read why nothing is shown here. Who tries again before stays. */
export function useWayOut(ms = 1500) {
  const page = usePage()
  let stay = () => {}
  onRetry(() => stay())
  return () => {
    stay = page.later(ms, () => back())
  }
}

/** The user is back in the app after a while, on this page: `renew` runs quietly. */
export function onVisit(renew: () => unknown) {
  const page = usePage()
  watch(visits, () => {
    if (page === topPage()) quietly(renew)
  })
}

/** For what a page keeps: each time `changes` rises, `renew` runs quietly, as soon as the page is on screen. */
export function useRenewal(changes: Readonly<Ref<number>>, renew: () => unknown) {
  const page = usePage()
  let known = changes.value

  function check() {
    if (known === changes.value || page !== topPage()) return
    known = changes.value
    quietly(renew)
  }
  onShow(check)
  watch(changes, check)
}
