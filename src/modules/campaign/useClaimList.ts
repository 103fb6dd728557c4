import { computed, reactive, shallowRef, watch } from 'vue'
import type { Http, ServerAnswer } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { onShow } from '@/runtime/page'
import { switchTab } from '@/runtime/stack'
import { type ShareInfo, useCampaign, useShareTask } from './useCampaign'

/** An entry of a claim list, the same for all campaigns, whatever the server calls its fields. */
interface Gift {
  id: number
  name: string
  /** Without one, its number in the list stands there. */
  picture?: string
  /** Only for those who have bought something. */
  needsPurchase: boolean
  /** How many have it. */
  num: number
  button: string
  state: 'locked' | 'open' | 'owned'
  /** Its button stands out before it is claimed, too. */
  highlighted?: boolean
  /** Of one that is sold: what it costs now, and before. */
  price?: string
  money?: string
}

/** An exam to choose from, where each has a list of its own. */
export interface ListedExam<Item = unknown> {
  type: number
  title: string
  /** Its list, where one answer holds them all; otherwise the server is asked for it. */
  items?: Item[]
}

interface Shown<Item, Exam> {
  items?: Item[]
  /** To choose from, and the one that `items` are for. */
  types?: Exam[]
  current?: Exam
}

interface ListAnswer<Item> {
  lists?: Item[]
  share: ShareInfo
}

interface Options<Item, Data, Exam> {
  /** `chosen`: the exam that the user has chosen on this page; `current`: that one, or else the one on show. */
  load: (request: Http, exam: { chosen?: number; current?: number }) => Promise<ServerAnswer<Data>>
  /**
   * Finds in an answer what the page shows: its `lists`, by default. `before`: the exams as they stood there. `stays`: the
   * user has chosen the current one since the last claim, or didn't ask for the answer.
   */
  read?: (data: Data, before: { types: Exam[]; current?: Exam }, stays: boolean) => Shown<Item, Exam>
  gift: (item: Item) => Gift
  /** Leads to a gift that the user has. */
  openOwned: (item: Item) => void
  /** Claims a gift by these `fields`: its `id`, unless the page names others. */
  claimPath?: string
  fields?: (item: Item, type?: number) => Record<string, unknown>
  /** For lists where a tap does something else than to ask for a share. */
  take?: (item: Item, share: () => void) => void
  /** The page that is shared. */
  landing: string
  /** What was tapped before the page was left is still claimed by a share made after coming back. */
  keepsTap?: boolean
}

export type ClaimListState = ReturnType<typeof useClaimList>

/** The gifts of a campaign, each for one share of its landing page. */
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
  /** The `type` of the one that the user chose last, once its list has come. */
  let chosen: number | undefined
  let hasChosenSince = false

  const isOwned = (id: number) =>
    !!shown.value.items?.some(item => item.id === id && gift(item).state === 'owned')
  const task = useShareTask((claim: { id: number; fields: Record<string, unknown> }) =>
    campaign.act(claimPath, claim.fields, { isDone: () => isOwned(claim.id) }),
  )
  /** The user came back: a share claims nothing until a gift is tapped again, or the user asks for a list. */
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

  /** The chosen exam stands there at once. If its list doesn't come, the one on show is named again. */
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
    /** The list on show is not yet that of the exam named above it. */
    isChanging: computed(() => !!awaited.value),
    choose,
    isOwned,
  })
}

/** A record as most lists hold it. */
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
