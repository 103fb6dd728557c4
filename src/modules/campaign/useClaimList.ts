import { computed, reactive, shallowRef, watch } from 'vue'
import type { Http, ServerAnswer } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { onShow } from '@/runtime/page'
import { switchTab } from '@/runtime/stack'
import { type ShareInfo, useCampaign, useShareTask } from './useCampaign'

/** A gift that users can claim in a campaign. It has these fields in all campaigns, whatever the server calls them. */
interface Gift {
  id: number
  name: string
  /** The address of a picture. If it is missing, the gift's number in the list is shown instead. */
  picture?: string
  /** true: only users who have bought something can claim the gift. */
  needsPurchase: boolean
  /** How many users have the gift. */
  num: number
  button: string
  state: 'locked' | 'open' | 'owned'
  /** Whether the button is filled with colour, and not only outlined, before the gift is claimed. */
  highlighted?: boolean
  /** Only if the campaign sells the item instead of giving it away: `price` is the price now, `money` the old one. */
  price?: string
  money?: string
}

/** An exam that the user can choose. Each exam has its own list of gifts. */
export interface ListedExam<Item = unknown> {
  type: number
  title: string
  /**
   * The gifts for this exam, if the server sends the lists of all exams at once. Otherwise this list is loaded when the
   * user chooses the exam.
   */
  items?: Item[]
}

interface Shown<Item, Exam> {
  items?: Item[]
  /** The exams to choose from. `current` is the exam to which the gifts in `items` belong. */
  types?: Exam[]
  current?: Exam
}

interface ListAnswer<Item> {
  lists?: Item[]
  share: ShareInfo
}

interface Options<Item, Data, Exam> {
  /**
   * Asks the server for the list of gifts. Each exam has its own list. `chosen` is the `type` of the exam that the user
   * has chosen on this page, if any. `current` is the `type` of the exam named above the list, which the server may
   * have chosen.
   */
  load: (request: Http, exam: { chosen?: number; current?: number }) => Promise<ServerAnswer<Data>>
  /**
   * Returns which gifts and exams to show after an answer of the server. By default, the gifts are the answer's
   * `lists`. `before` holds the exams on screen so far. The server may name the exam to show, for example after a
   * claim. If `stays` is true, the current exam must stay instead: the user has chosen it and hasn't claimed a gift
   * since, or the page has loaded again in the background.
   */
  read?: (data: Data, before: { types: Exam[]; current?: Exam }, stays: boolean) => Shown<Item, Exam>
  gift: (item: Item) => Gift
  /** Opens a gift that the user already has. */
  openOwned: (item: Item) => void
  /** The endpoint that claims a gift. `fields` returns what is sent there, by default the gift's `id`. */
  claimPath?: string
  fields?: (item: Item, type?: number) => Record<string, unknown>
  /**
   * Called when the user taps a gift that they can get. By default, it calls `share`, which asks the user to share.
   * Pages where some gifts need something else, like a payment, have their own function.
   */
  take?: (item: Item, share: () => void) => void
  /** The route of the page that friends open from the shared link. */
  landing: string
  /**
   * To claim a gift, the user taps it and then shares the campaign. This says whether the tap still counts if the user
   * has opened another page of the app in between.
   */
  keepsTap?: boolean
}

export type ClaimListState = ReturnType<typeof useClaimList>

/** The state of a page with a campaign's gifts. To get a gift, the user shares the campaign's landing page. */
export function useClaimList<
  Item extends { id: number },
  Data extends { share: ShareInfo } = ListAnswer<Item>,
  Exam extends ListedExam<Item> = ListedExam<Item>,
>(options: Options<Item, Data, Exam>) {
  const {
    read = data => ({ items: (data as unknown as ListAnswer<Item>).lists }),
    gift,
    openOwned,
    claimPath = '',
    fields = ({ id }) => ({ id }),
    take = (_, share) => share(),
    landing,
    keepsTap = false,
  } = options

  const shown = shallowRef<Shown<Item, Exam>>({})
  /** The exam that the user has just chosen, until the list of its gifts has loaded. */
  const awaited = shallowRef<Exam>()
  /**
   * The `type` of the exam that the user has chosen, if its gifts weren't there yet and have been loaded. A choice that
   * fails to load changes nothing.
   */
  let chosen: number | undefined
  let hasChosenSince = false

  const isOwned = (id: number) =>
    !!shown.value.items?.some(item => item.id === id && gift(item).state === 'owned')
  const task = useShareTask((claim: { id: number; fields: Record<string, unknown> }) =>
    campaign.act(claimPath, claim.fields, { isDone: () => isOwned(claim.id) }),
  )
  /**
   * To claim a gift, the user taps it and then shares the campaign. true: the user has come back from another page
   * since the tap. Sharing then claims nothing until they tap a gift again or load a list.
   */
  let isOnHold = false
  const campaign = useCampaign<Data>({
    load: request =>
      options.load(request, { chosen: awaited.value?.type ?? chosen, current: current.value?.type }),
    apply(data, isQuiet) {
      if (!isQuiet) isOnHold = false
      chosen = awaited.value?.type ?? chosen
      const before = { types: shown.value.types ?? [], current: current.value }
      shown.value = read(data, before, isQuiet || hasChosenSince)
    },
    share: ({ share }) => ({ info: share, route: landing }),
    onShared: () => isOnHold || task.shared(),
  })
  watch(
    () => campaign.busy,
    isClaiming => {
      if (isClaiming) hasChosenSince = false
    },
  )
  onShow(() => {
    isOnHold = !keepsTap
  })

  /**
   * The exam that is named above the list. A newly chosen exam is named at once. If its list can't be loaded, the exam
   * whose list is still on screen is named again.
   */
  const current = computed(() => awaited.value ?? shown.value.current)
  watch(
    () => campaign.load.waiting,
    waiting => {
      if (!waiting) awaited.value = undefined
    },
  )

  function choose({ type }: { type: number }) {
    hasChosenSince = true
    const exam = shown.value.types?.find(exam => exam.type === type)
    if (exam?.items?.length) {
      shown.value = { ...shown.value, items: exam.items, current: exam }
    } else {
      awaited.value = exam
      campaign.load.reload()
    }
  }

  function tap(item: Item) {
    const { state } = gift(item)
    if (state === 'locked') msg('暂未解锁~')
    else if (state === 'owned') openOwned(item)
    else
      take(item, () => {
        isOnHold = false
        task.arm({ id: item.id, fields: fields(item, shown.value.current?.type) }, campaign.openShare)
      })
  }

  return reactive({
    campaign,
    gifts: computed(() => (shown.value.items ?? []).map(item => ({ ...gift(item), tap: () => tap(item) }))),
    types: computed(() => shown.value.types ?? []),
    current,
    /** Whether the list of a newly chosen exam is still loading. Meanwhile, the former exam's list stays on screen. */
    isChanging: computed(() => !!awaited.value),
    choose,
    isOwned,
  })
}

/** A gift in the form in which the server sends it for most campaigns. */
export interface StudyGift {
  id: number
  name: string
  icon?: string
  receive_num: number
  /** Who can claim the gift. 2: only users who have bought something; any other number, or none: everybody */
  type?: number
  status?: number
}

export const studyGift = (
  { id, name, icon, receive_num }: StudyGift,
  isOwned: unknown,
  needsPurchase = false,
): Gift => ({
  id,
  name,
  picture: icon,
  needsPurchase,
  num: receive_num,
  button: isOwned ? '立即学习' : '立即领取',
  state: isOwned ? 'owned' : 'open',
})

export const toStudy = () => switchTab('/pages/study/study')
