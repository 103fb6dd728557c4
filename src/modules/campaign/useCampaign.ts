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
  /** The id of the user who shares. If the link contains this id, friends who open it are counted for this user. */
  mid: number | string
  /** Pictures that only some campaigns have. `back_img` is the large picture on the page, `er_code` a QR code. */
  back_img?: string
  er_code?: string
}

interface Options<T> {
  load: (request: Http) => Promise<ServerAnswer<T>>
  /**
   * Shows the loaded data. Numbers that the server sent as text are already converted. If `isQuiet` is true, the page
   * has loaded again in the background, so no pop-up may open: the user may be doing something else.
   */
  apply: (data: T, isQuiet: boolean) => void
  /** Names of fields in the server's answer that stay text even if they look like numbers, like the code "007". */
  texts?: string[]
  /** Returns what the user can share: `info` with the texts and the picture, and the route that friends open. */
  share?: (data: T) => { info?: ShareInfo; route: string }
  /** Called when the user has shared the page, with its own button or with the browser's menu. */
  onShared?: () => void
  /** Whether the page calls `rememberRoute` as soon as it opens. Default: true */
  remembers?: boolean
  /**
   * Whether the page loads only when it opens (default: true). With false, it also loads each time the user comes back
   * to it, because other pages change its content.
   */
  once?: boolean
  /** Whether the page loads again in the background when its content may be out of date. Default: true */
  renews?: boolean
  /**
   * Returns whether friends can change the content now, for example by joining a group. If so, the page loads again
   * each time the user returns to it, even from WeChat.
   */
  awaitsFriends?: () => boolean
}

interface ActOptions {
  /** Whether the toast after a success is left out. */
  silent?: boolean
  /** How many milliseconds after a successful action, like a claim, the page loads again. */
  wait?: number
  /** Whether a loading cover hides the page after a successful action, until the new content has loaded. */
  covers?: boolean
  /**
   * Whether the page loads again after a successful action (default: true). It needn't load again if it shows the
   * change by itself.
   */
  reloads?: boolean
  /**
   * Called if the user's action was refused or the server's answer was lost. Returns whether the page's content shows
   * that the server has done the action all the same.
   */
  isDone?: () => boolean
}

/** Whether the server has done what the user wanted, like claiming a gift. Undefined if the server didn't answer. */
export type Outcome = Promise<boolean | undefined>

export type CampaignState = ReturnType<typeof useCampaign>

/**
 * What most campaign pages do: they load, can be shared, send the user's actions (like claiming a gift) to the server,
 * and load again after each action.
 */
export function useCampaign<T>(options: Options<T>) {
  const { apply, texts = [], share, onShared, remembers = true, once = true, renews, awaitsFriends } = options
  const page = usePage()
  const shared = shallowRef<{ info: ShareInfo; route: string }>()
  /** Whether the page shows the note that tells the user to share with the browser's menu. */
  const hintShown = ref(false)
  /** `posting`: whether an action of the user was sent and the server hasn't answered yet. */
  const { busy: posting, alone } = oneAtATime()
  /** How far the reload after an action is: `due`, then `begun`, and undefined once the page shows the result. */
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
    // When the user has shared the page, `onShared` may claim a gift, for example. Only one such action can run at a
    // time, so it waits until the current one has ended.
    if (busy.value) watch(busy, () => onShared(), { once: true })
    else onShared()
  }

  /** Tells the browser's menu what to share. A covered page doesn't do this until it is on screen again. */
  function updateShareMenu() {
    if (!shared.value || page !== topPage()) return
    const { info, route } = shared.value
    offerShare(info.title, info.subtitle, info.share_img, publicLink(route), afterShare)
  }

  /** Called when the user taps the page's own share button. */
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
   * Call this when a countdown has ended. `ms`: how many milliseconds were left when it began. The page loads again to
   * show what has changed, but a second later, because the app knows the server's time only to the second. If `ms` is
   * 0, nothing is loaded, as the server has already said that the time is over.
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
        // If the page's data are being loaded right now, they may lack what this action has changed. So they are
        // requested again.
        else if (load.waiting) load.reload()
      }
      return res
    })
  }

  /**
   * Sends an action of the user, like a claim. No other action is sent until the page has loaded again. Resolves to
   * whether the action was done. If the server's answer was lost, the page loads again, and `isDone` then tells whether
   * the new data shows the change.
   */
  async function act(path: string, fields?: Record<string, unknown>, options?: ActOptions): Outcome {
    const res = await send(path, fields, options)
    if (res?.code === 1 || options?.isDone?.()) return true
    return res?.code === undefined ? undefined : false
  }

  /**
   * Like `act`, sends an action of the user. But after a success, the page doesn't load again, because the server's
   * answer already says what has changed, like the prize that was drawn. Returns this answer. Undefined if the server
   * refused the action or its answer was lost.
   */
  async function post<T>(path: string, isDone?: () => boolean): Promise<Success<T> | undefined> {
    const res = await send<T>(path, {}, { silent: true, reloads: false, isDone })
    return res?.code === 1 ? res : undefined
  }

  return reactive({
    load,
    isLoading,
    /** Whether the page couldn't be loaded, either at first or after an action. */
    isFailed,
    hintShown,
    /** true from the moment an action is sent until the page shows its result. */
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
 * Runs a task, like claiming a gift, once the user has tapped the gift (`arm`) and shared the page. The task `first`
 * needs no tap. If the server didn't answer, the next tap runs the task again, so that the user needn't share twice.
 */
export function useShareTask<Task>(run: (task: Task) => Outcome | undefined, first?: Task) {
  let armed = first
  /**
   * Whether the user has already shared the page for the task `armed`, but the server didn't answer. The next tap then
   * runs the task again, without sharing.
   */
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
    /**
     * Call this when the user taps something that they get for sharing the page, like a gift. `task` tells what to
     * claim, and `share` asks the user to share. If they have already shared for the same gift, it is claimed at once.
     */
    arm(task: Task, share = () => {}) {
      // Whether the user has already shared for the same gift. `task` is a new object at each tap, even on the same
      // gift, so the contents are compared.
      const counts = isShared && JSON.stringify(task) === JSON.stringify(armed)
      armed = task
      isShared = false
      if (counts) shared()
      else share()
    },
    shared,
  }
}
