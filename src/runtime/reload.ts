import { computed, type Ref, reactive, shallowRef, watch } from 'vue'
import { onLoad, onRetry, onShow, usePage } from './page'
import { topPage } from './stack'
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
  reload: () => Promise<void>
  /** The user changed something: an answer that was asked for before knows nothing of it. */
  touch: () => void
}

interface Options {
  /** Not each time the page comes on screen. */
  once?: boolean
  /** false: the user has begun something with it that a new answer would undo. */
  renews?: () => boolean
}

/**
 * What a page shows and asks for anew each time it comes on screen, or just `once`; and after a while away from the app
 * in any case. `ask` gives nothing where it failed; then all stays as it is, as it does where the answer can't be read.
 * An answer counts only until something newer is asked or done. Whatever else the page couldn't load is asked for again
 * with it.
 */
export function useReload<T>(
  ask: () => Promise<T | undefined>,
  take: (answer: T) => void,
  { once = false, renews = () => true }: Options = {},
): Reload {
  const page = usePage()
  let latest = 0

  async function reload() {
    const mine = ++latest
    load.waiting = true
    if (load.state === 'failed') {
      load.state = 'loading'
      page.run('retry')
    }
    try {
      const answer = await ask()
      if (mine !== latest) return
      if (answer !== undefined) {
        take(answer)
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

  const load = reactive<Reload>({ state: 'loading', waiting: false, reload, touch })
  onRetry(() => {
    if (load.state === 'failed') reload()
  })
  const renew = () => {
    if (load.state === 'loaded' && renews()) reload()
  }
  if (once) {
    onLoad(reload)
    useRenewal(visits, renew)
  } else {
    onShow(reload)
    watch(visits, () => page === topPage() && renew())
  }
  return load
}

/** For what a page keeps: each time `changes` rises, `renew` runs as soon as the page is on screen. */
export function useRenewal(changes: Readonly<Ref<number>>, renew: () => void) {
  const page = usePage()
  let known = changes.value

  function check() {
    if (known === changes.value || page !== topPage()) return
    known = changes.value
    renew()
  }
  onShow(check)
  watch(changes, check)
}
