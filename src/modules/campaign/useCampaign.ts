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

/** The texts and the picture with which a campaign page is shared, as the server sends them. */
export interface ShareInfo {
  title: string
  subtitle: string
  share_img: string
  /** The id of the user who shares. Friends who open the link are counted for this user. */
  mid: number | string
  /** Only for some pages: the picture at the top, and a QR code. */
  back_img?: string
  er_code?: string
}

interface Options<T> {
  load: (request: Http) => Promise<ServerAnswer<T>>
  /**
   * Shows the loaded data, in which numbers sent as text are already converted. `isQuiet`: the page has renewed itself
   * in the background, so no pop-up may open over it.
   */
  apply: (data: T, isQuiet: boolean) => void
  /** Fields that stay texts even if they read like numbers. */
  texts?: string[]
  /** The texts and the picture to share, and the route that friends open. */
  share?: (data: T) => { info?: ShareInfo; route: string }
  /** Called when the user has shared the page, with its own button or with the browser's menu. */
  onShared?: () => void
  /** false: after binding a phone number or choosing a subject, the user isn't led back to this page. */
  remembers?: boolean
  /** false: the page loads each time it is shown, because other pages change its content. */
  once?: boolean
  /** false: loaded content isn't renewed in the background. */
  renews?: boolean
  /** Whether friends may change the content now. Then the page loads whenever the user returns, even from WeChat. */
  awaitsFriends?: () => boolean
}

interface ActOptions {
  /** No toast after a success. */
  silent?: boolean
  /** How many ms after a success the page loads again. */
  wait?: number
  /** The page is covered from the success until it has loaded again. */
  covers?: boolean
  /** false: the page doesn't load again after a success, because it shows the change by itself. */
  reloads?: boolean
  /** For an action whose answer was lost: whether the page, which has loaded again, shows that the action was done. */
  isDone?: () => boolean
}

/** Whether the server has done the action; undefined if that can't be known. */
export type Outcome = Promise<boolean | undefined>

export type CampaignState = ReturnType<typeof useCampaign>

/** What all campaign pages do: load, share, send the user's actions, and load again after them. */
export function useCampaign<T>(options: Options<T>) {
  const { apply, texts = [], share, onShared, remembers = true, once = true, renews, awaitsFriends } = options
  const page = usePage()
  const shared = shallowRef<{ info: ShareInfo; route: string }>()
  /** Whether the page shows the note that tells the user to share with the browser's menu. */
  const hintShown = ref(false)
  /** `posting`: an action of the user was sent, and the server hasn't answered yet. */
  const { busy: posting, alone } = oneAtATime()
  /** The reload after an action: first `due`, then `begun`, and undefined once the page shows the change. */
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
    // Only one action can run at a time, so the one that follows a share waits for the current one.
    if (busy.value) watch(busy, () => onShared(), { once: true })
    else onShared()
  }

  /** Sets what the browser's menu shares. A page that is covered by another one does this when it is shown again. */
  function updateShareMenu() {
    if (!shared.value || page !== topPage()) return
    const { info, route } = shared.value
    offerShare(info.title, info.subtitle, info.share_img, publicLink(route), afterShare)
  }

  /** For the page's own share button. */
  function openShare() {
    if (!shared.value) return
    const { info, route } = shared.value
    const content = { title: info.title, summary: info.subtitle, imageUrl: info.share_img, route }
    hintShown.value = sharePage(content, { wrapped: false, onResult: afterShare })
  }

  /** Loads the page again, after a pause in which the user can read the toast. */
  function loadAfter(ms = 1500) {
    refresh.value = 'due'
    page.later(ms, async () => {
      refresh.value = 'begun'
      await briefly(load.reload())
      if (load.waiting) refresh.value = undefined
    })
  }

  /**
   * To be called when a countdown of `ms` has ended. The page loads again to show what the server says now, but a
   * second later, because the server's clock is only known to the second. If `ms` was 0 from the start, the last answer
   * already said that the time is over.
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
      // If no answer came, the server may still have done the action. Only a refusal means that nothing has changed.
      if (!refused(res)) studyChanged()
      if (done) {
        if (!silent) msg(done.msg)
        if (reloads) loadAfter(wait)
        // An answer that is under way may lack the change, so the page is requested again.
        else if (load.waiting) load.reload()
      }
      return res
    })
  }

  /**
   * Sends an action of the user. Until it is done and the page has loaded again, no other action is sent. Resolves to
   * whether the action was done. If the answer was lost, the page loads again, and `isDone` looks for the change there.
   */
  async function act(path: string, fields?: Record<string, unknown>, options?: ActOptions): Outcome {
    const res = await send(path, fields, options)
    if (res?.code === 1 || options?.isDone?.()) return true
    return res?.code === undefined ? undefined : false
  }

  /**
   * Like `act`, but for an action whose answer holds the change, so the page doesn't load again. Returns that answer,
   * or undefined if the action wasn't done.
   */
  async function post<T>(path: string, isDone?: () => boolean): Promise<Success<T> | undefined> {
    const res = await send<T>(path, {}, { silent: true, reloads: false, isDone })
    return res?.code === 1 ? res : undefined
  }

  return reactive({
    load,
    isLoading,
    /** The page couldn't be loaded, either at first or after an action. */
    isFailed,
    hintShown,
    /** true from the user's tap until the page shows the result of the action. */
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
 * Runs a task, like claiming a gift, once the user has shared the page. The task `first` needs no tap before the share.
 * If a task got no answer, the next tap runs it again, so that the user needn't share twice.
 */
export function useShareTask<Task>(run: (task: Task) => Outcome | undefined, first?: Task) {
  let armed = first
  /** The user has shared for `armed`, but the server may not have heard of it. */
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
    /** To be called when the user taps something that a share unlocks. `share` lets them share. */
    arm(task: Task, share = () => {}) {
      // Compared by content, because a list that has loaded again holds new records.
      const counts = isShared && JSON.stringify(task) === JSON.stringify(armed)
      armed = task
      isShared = false
      if (counts) shared()
      else share()
    },
    shared,
  }
}
