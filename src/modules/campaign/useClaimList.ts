import { computed, reactive, shallowRef, watch } from 'vue'
import type { Http, ServerAnswer } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { onShow } from '@/runtime/page'
import { switchTab } from '@/runtime/stack'
import { type ShareInfo, useCampaign, useShareTask } from './useCampaign'

/** A gift in a claim list. It has the same fields for all campaigns, whatever the server calls them. */
interface Gift {
  id: number
  name: string
  /** Without a picture, the gift's number in the list is shown. */
  picture?: string
  /** true: only users who have bought something can claim the gift. */
  needsPurchase: boolean
  /** How many users have it. */
  num: number
  button: string
  state: 'locked' | 'open' | 'owned'
  /** The button is highlighted even before the gift is claimed. */
  highlighted?: boolean
  /** Only for gifts that are sold: the price now, and the one before. */
  price?: string
  money?: string
}

/** An exam that the user can choose. Each exam has a list of its own. */
export interface ListedExam<Item = unknown> {
  type: number
  title: string
  /** The exam's list, if one answer holds the lists of all exams. Otherwise the server is asked for it. */
  items?: Item[]
}

interface Shown<Item, Exam> {
  items?: Item[]
  /** The exams to choose from, and the one to which `items` belong. */
  types?: Exam[]
  current?: Exam
}

interface ListAnswer<Item> {
  lists?: Item[]
  share: ShareInfo
}

interface Options<Item, Data, Exam> {
  /** `chosen`: the exam that the user has chosen on this page, if any. `current`: the exam that the page names now. */
  load: (request: Http, exam: { chosen?: number; current?: number }) => Promise<ServerAnswer<Data>>
  /**
   * Reads from an answer which gifts and exams to show. By default, the gifts are its `lists`. `before`: the exams on
   * screen so far. `stays`: the current exam must stay, because the user has chosen it since the last claim, or because
   * the page has renewed itself in the background.
   */
  read?: (data: Data, before: { types: Exam[]; current?: Exam }, stays: boolean) => Shown<Item, Exam>
  gift: (item: Item) => Gift
  /** Opens a gift that the user already has. */
  openOwned: (item: Item) => void
  /** The endpoint that claims a gift, and the fields sent there: the gift's `id`, by default. */
  claimPath?: string
  fields?: (item: Item, type?: number) => Record<string, unknown>
  /** Handles taps on gifts if some of them need, say, a payment instead of a share. `share` asks the user to share. */
  take?: (item: Item, share: () => void) => void
  /** The route of the page that friends open from the shared link. */
  landing: string
  /** A gift that was tapped before the user left the page is still claimed by a share after they come back. */
  keepsTap?: boolean
}

export type ClaimListState = ReturnType<typeof useClaimList>

/** The gifts of a campaign. To get one, the user shares the campaign's landing page. */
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
  /** The exam whose list was asked for and hasn't come yet. */
  const awaited = shallowRef<Exam>()
  /** The `type` of the exam that the user chose last, once its list has come. */
  let chosen: number | undefined
  let hasChosenSince = false

  const isOwned = (id: number) =>
    !!shown.value.items?.some(item => item.id === id && gift(item).state === 'owned')
  const task = useShareTask((claim: { id: number; fields: Record<string, unknown> }) =>
    campaign.act(claimPath, claim.fields, { isDone: () => isOwned(claim.id) }),
  )
  /** The user has left the page and come back. A share claims nothing until they tap a gift again or load a list. */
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

  /** The chosen exam is named at once. If its list can't be loaded, the exam whose list is on screen is named again. */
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
    /** The list on screen still belongs to the exam chosen before. */
    isChanging: computed(() => !!awaited.value),
    choose,
    isOwned,
  })
}

/** A gift as the server sends it in most lists. */
export interface StudyGift {
  id: number
  name: string
  icon?: string
  receive_num: number
  /** 2: only for buyers */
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
