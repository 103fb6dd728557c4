import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { rememberRoute } from '@/modules/session/user'
import { studyChanged } from '@/modules/study/studyChanged'
import { offerShare } from '@/modules/webpages/offerShare'
import { sharePage } from '@/modules/webpages/webpages'
import type { ShareResult } from '@/platform/host'
import { publicLink } from '@/platform/share'
import { $along, $http, type Http, recordOf, refused, type ServerAnswer, type Success } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { awaitFriends, useReload } from '@/request/reload'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { onLoad, onShow, usePage } from '@/runtime/page'
import { topPage } from '@/runtime/stack'
import { briefly } from '@/utils/clock'

/** What the server gives a campaign page to share. */
export interface ShareInfo {
  title: string
  subtitle: string
  share_img: string
  /** The viewer, for whom the next visitor is counted. */
  mid: number | string
  /** What some pages have of their own: a picture on top, and a code to scan. */
  back_img?: string
  er_code?: string
}

interface Options<T> {
  load: (request: Http) => Promise<ServerAnswer<T>>
  /** Shows an answer, whose numbers are numbers by now. `isQuiet`: the user didn't ask for it, so it opens nothing. */
  apply: (data: T, isQuiet: boolean) => void
  /** Fields that stay texts even if they read like numbers. */
  texts?: string[]
  /** What is shared, and the route that friends get. */
  share?: (data: T) => { info?: ShareInfo; route: string }
  /** After a share, by the page's own control or by the browser's menu. */
  onShared?: () => void
  /** false: nobody is led back here after binding a phone number or choosing a subject. */
  remembers?: boolean
  /** false: it loads at each return, as other pages change what this one shows. */
  once?: boolean
  /** false: what came isn't asked for again. */
  renews?: boolean
  /** Whether friends may change what the page shows now: then it loads at each return, from WeChat as well. */
  awaitsFriends?: () => boolean
}

interface ActOptions {
  /** No toast after a success. */
  silent?: boolean
  /** How long the page stays as it is after a success. */
  wait?: number
  /** The page is covered from the success until it has loaded again. */
  covers?: boolean
  /** false: the page shows by itself what a success changed. */
  reloads?: boolean
  /** Whether the page, loaded again after a lost answer, shows it as done. */
  isDone?: () => boolean
}

/** Whether it was done; undefined: nobody knows. */
export type Outcome = Promise<boolean | undefined>

export type CampaignState = ReturnType<typeof useCampaign>

/** The frame of a campaign page: it loads, is shared, acts and loads again. */
export function useCampaign<T>(options: Options<T>) {
  const { apply, texts = [], share, onShared, remembers = true, once = true, renews, awaitsFriends } = options
  const page = usePage()
  const shared = shallowRef<{ info: ShareInfo; route: string }>()
  /** The words that point to the browser's menu, which shares. */
  const hintShown = ref(false)
  /** An action waits for its answer. */
  const { busy: posting, alone } = oneAtATime()
  /** The loading that follows an action, until the page shows what was done. */
  const refresh = ref<'due' | 'begun'>()
  const covered = ref(false)

  if (remembers) onLoad(rememberRoute)
  const load = useReload(
    async request => recordOf(await options.load(request), texts),
    (data, isRenewal, request) => {
      apply(data, isRenewal && request !== $along)
      if (refresh.value === 'begun') refresh.value = undefined
      const { info, route } = share?.(data) ?? {}
      shared.value = info && route ? { info, route } : undefined
      updateShareMenu()
    },
    { once, renews },
  )
  onShow(updateShareMenu)
  if (awaitsFriends) awaitFriends(load, awaitsFriends)

  const certain = makeCertain<[isDone?: () => boolean]>(load.renew, isDone => !!isDone?.())

  const busy = computed(() => posting.value || !!refresh.value)
  const isFailed = computed(() => load.state === 'failed' || (refresh.value === 'begun' && !load.waiting))
  const isLoading = computed(
    () => load.state === 'loading' || (covered.value && !!refresh.value && !isFailed.value),
  )

  function afterShare(result: ShareResult) {
    hintShown.value = false
    if (!onShared || result === 'cancelled') return
    // What a share sets off comes after what is under way.
    if (busy.value) watch(busy, () => onShared(), { once: true })
    else onShared()
  }

  /** Hands the share to the browser's menu. A covered page does it when it is shown again. */
  function updateShareMenu() {
    if (!shared.value || page !== topPage()) return
    const { info, route } = shared.value
    offerShare(info.title, info.subtitle, info.share_img, publicLink(route), afterShare)
  }

  /** The page's own share control. */
  function openShare() {
    if (!shared.value) return
    const { info, route } = shared.value
    const content = { title: info.title, summary: info.subtitle, imageUrl: info.share_img, route }
    hintShown.value = sharePage(content, { wrapped: false, onResult: afterShare })
  }

  /** Loads again once the user could read what happened. */
  function loadAfter(ms = 1500) {
    refresh.value = 'due'
    page.later(ms, async () => {
      refresh.value = 'begun'
      await briefly(load.reload())
      if (load.waiting) refresh.value = undefined
    })
  }

  /**
   * A countdown of so many ms has run out, and the server says what is there now: a second later, as its clock isn't known
   * better. Of what was over before, it has said so.
   */
  function timeUp(ms = 0) {
    if (ms > 0) page.later(1000, load.renew)
  }

  async function send<T>(
    path: string,
    fields: Record<string, unknown> = {},
    { silent, wait, covers = false, reloads = true, isDone }: ActOptions = {},
  ): Promise<ServerAnswer<T>> {
    if (refresh.value) return undefined
    return alone(async () => {
      const res = await certain($http<T>(path, fields, { type: 'post' }), isDone)
      const done = res?.code === 1 ? res : undefined
      covered.value = !!done && covers
      // What got no answer may be done, too.
      if (!refused(res)) studyChanged()
      if (done) {
        if (!silent) msg(done.msg)
        if (reloads) loadAfter(wait)
        // An answer that is on its way may not know of it.
        else if (load.waiting) load.reload()
      }
      return res
    })
  }

  /**
   * Posts what the user does, one thing at a time, until the page has loaded again. Tells whether it was done: after a lost
   * answer, the page that was loaded again may know.
   */
  async function act(path: string, fields?: Record<string, unknown>, options?: ActOptions): Outcome {
    const res = await send(path, fields, options)
    if (res?.code === 1 || options?.isDone?.()) return true
    return res?.code === undefined ? undefined : false
  }

  /** The same for an action whose answer says what it changed; gives that answer, or nothing unless it was done. */
  async function post<T>(path: string, isDone?: () => boolean): Promise<Success<T> | undefined> {
    const res = await send<T>(path, {}, { silent: true, reloads: false, isDone })
    return res?.code === 1 ? res : undefined
  }

  return reactive({
    load,
    isLoading,
    /** No answer came, neither at first nor to show what was done. */
    isFailed,
    hintShown,
    /** From the tap until the page shows what was done. */
    busy,
    shareInfo: computed(() => shared.value?.info),
    openShare,
    loadAfter,
    timeUp,
    act,
    post,
  })
}

/**
 * Runs a task once, after the next share. `first` waits from the start, without a tap on the page. Nobody has to share
 * twice: where `run` can't tell what came of it, the next tap runs it again.
 */
export function useShareTask<Task>(run: (task: Task) => Outcome | undefined, first?: Task) {
  let armed = first
  /** The share for `armed` is done, but the server may not have heard of it. */
  let isShared = false

  async function shared() {
    const task = armed
    if (task === undefined) return
    armed = undefined
    isShared = false
    const outcome = run(task)
    if (!outcome || (await outcome) !== undefined || armed !== undefined) return
    armed = task
    isShared = true
  }

  return {
    /** After a tap, which leads to `share`. */
    arm(task: Task, share = () => {}) {
      // A list that has loaded again makes new records.
      const counts = isShared && JSON.stringify(task) === JSON.stringify(armed)
      armed = task
      isShared = false
      if (counts) shared()
      else share()
    },
    shared,
  }
}
