import { computed, reactive, shallowRef, watch } from 'vue'
import type { Answer } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { onShow } from '@/runtime/page'
import { switchTab } from '@/runtime/stack'
import { type ShareInfo, useCampaign, useShareTask } from './useCampaign'

/** An entry of a claim list, whatever its campaign calls the fields. */
export interface Gift {
  id: number
  name: string
  /** None: its place in the list stands there. */
  picture?: string
  /** Only for those who have bought something. */
  needsPurchase: boolean
  /** How many have it. */
  num: number
  button: string
  state: 'locked' | 'open' | 'had'
  /** Of one that is sold, now and before. */
  price?: string
  money?: string
}

/** An exam that a list can be for. */
export interface ListType<Item = unknown> {
  type: number
  title: string
  /** Its list, where the answer holds all of them; else the server is asked for it. */
  items?: Item[]
}

interface Shown<Item, Type> {
  items?: Item[]
  /** To choose from, and the one whose list it is. */
  types?: Type[]
  current?: Type
}

interface Answered<Item> {
  lists?: Item[]
  share: ShareInfo
}

interface ClaimList<Item, Data, Type> {
  /** `chosen`: the exam that the user has chosen here; `current`: that or the one on show. */
  load: (exam: { chosen?: number; current?: number }) => Promise<Answer<Data>>
  /** What an answer shows, by itself its `lists`; `before`: what was to choose from, and what was chosen. */
  read?: (data: Data, before: { types: Type[]; current?: Type }) => Shown<Item, Type>
  gift: (item: Item) => Gift
  /** Leads to a gift that the user has. */
  had: (item: Item) => void
  /** Claims a gift, with what it takes besides the `id`. */
  claim?: string
  fields?: (item: Item, type?: number) => Record<string, unknown>
  /** Gets a gift in another way than by a share. */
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
  Data extends { share: ShareInfo } = Answered<Item>,
  Type extends ListType<Item> = ListType<Item>,
>(options: ClaimList<Item, Data, Type>) {
  const {
    read = data => ({ items: (data as unknown as Answered<Item>).lists }),
    gift,
    had,
    claim = '',
    fields = ({ id }) => ({ id }),
    take = (_, share) => share(),
    landing,
    keepsTap = false,
  } = options

  const shown = shallowRef<Shown<Item, Type>>({})
  /** Its list is on its way. */
  const next = shallowRef<Type>()
  let chosen: number | undefined

  const task = useShareTask((claimed: Record<string, unknown>) => campaign.act(claim, claimed))
  /** The user came back: what was tapped before waits for a new tap, or for the next list that the user asks for. */
  let rests = false
  const campaign = useCampaign<Data>({
    load: () => options.load({ chosen: next.value?.type ?? chosen, current: current.value?.type }),
    apply(data, isQuiet) {
      if (!isQuiet) rests = false
      chosen = next.value?.type ?? chosen
      shown.value = read(data, { types: shown.value.types ?? [], current: current.value })
    },
    share: ({ share }) => ({ info: share, route: landing }),
    onShared: () => rests || task.shared(),
  })
  onShow(() => {
    rests = !keepsTap
  })

  /** Named as soon as it is chosen; without an answer it is again the one whose list is on show. */
  const current = computed(() => next.value ?? shown.value.current)
  watch(
    () => campaign.load.waiting,
    waiting => {
      if (!waiting) next.value = undefined
    },
  )

  function choose({ type }: { type: number }) {
    const exam = shown.value.types?.find(one => one.type === type)
    if (exam?.items) {
      shown.value = { ...shown.value, items: exam.items, current: exam }
    } else {
      next.value = exam
      campaign.load.reload()
    }
  }

  function tap(item: Item) {
    const { state } = gift(item)
    if (state === 'locked') msg('暂未解锁~')
    else if (state === 'had') had(item)
    else
      take(item, () => {
        rests = false
        task.arm(fields(item, shown.value.current?.type))
        campaign.openShare()
      })
  }

  return reactive({
    campaign,
    gifts: computed(() => (shown.value.items ?? []).map(item => ({ ...gift(item), tap: () => tap(item) }))),
    types: computed(() => shown.value.types ?? []),
    current,
    /** The list on show is not yet that of the exam named above it. */
    isChanging: computed(() => !!next.value),
    choose,
  })
}

/** What most lists hold. */
export interface StudyItem {
  id: number
  name: string
  icon?: string
  receive_num: number
  /** 2: only for buyers */
  type?: number
  status?: number
}

export const studyGift = (
  { id, name, icon, receive_num }: StudyItem,
  isHad: unknown,
  needsPurchase = false,
): Gift => ({
  id,
  name,
  picture: icon,
  needsPurchase,
  num: receive_num,
  button: isHad ? '立即学习' : '立即领取',
  state: isHad ? 'had' : 'open',
})

export const toStudy = () => switchTab('/pages/study/study')
