import { computed, reactive, ref } from 'vue'
import { groupIn } from '@/modules/groups/groups'
import type { Http, ServerAnswer } from '@/request/api'
import { usePage } from '@/runtime/page'
import { buildUrl } from '@/runtime/url'
import { serverNow } from '@/utils/clock'
import type { Seat } from './GroupSeats.vue'
import { type Outcome, type ShareInfo, useCampaign, useShareTask } from './useCampaign'
import { useCampaignOrder } from './useCampaignOrder'

interface Product {
  id: number
  color: string
  /** The addresses of three pictures: the head of the page, the product, and its description. */
  title: string
  icon: string
  content: string
  name: string
  subtitle: string
  price: string
  money: string
  buy_status: number
  /** A code with which the user gets the product, and the address of the web page that explains how. */
  password: string
  url: string
}

interface Info {
  /** The exam that the user prepares for. 0: not chosen yet */
  type: number
  /** When the seckill (a flash sale) ends, in Unix seconds. */
  ms_time: number
  view_num: number
  /** Only for `mechanics.places`: how many more users can get the product. */
  me_num: number
}

/**
 * The user's buying group. `nickname` is the name of its leader, and `dough_nickname` the name of the friend who has
 * joined. The second name is empty until a friend joins.
 */
interface Group {
  finish_time: number
  nickname: string
  avatar: string
  dough_nickname: string
  dough_avatar: string
}

interface Choice {
  id: number
  title: string
}

interface OfferAnswer {
  product?: Partial<Product>
  info?: Partial<Info>
  dough?: Group
  frees?: string[]
  /** The variants of a product in a flash sale, from which the user chooses. */
  ms?: Choice[]
  share: ShareInfo
}

interface Endpoints {
  info: string
  /** The endpoint that stores which exam the user prepares for. */
  type: string
  claim: string
  openGroup: string
  /** The endpoint for ordering the product in a flash sale. */
  seckill: string
}

/**
 * The ways to get a product. `group`: by forming a group with a friend. `code`: by sharing it, which brings a code for
 * the product. `places`: by sharing it, but only for a limited number of users. `seckill`: by buying it in a flash
 * sale. The query `type` of the page's link holds one of these numbers.
 */
export const mechanics = { group: 1, code: 2, places: 3, seckill: 4 } as const

const thirtyHours = 108_000_000

/**
 * The state of a page with one product of a campaign. `mechanics` lists the ways to get it. A shared link leads friends
 * to the page `landing` or, without `landing`, to this page. The link to a buying group always leads to this page,
 * because only here can friends join.
 */
export function useProductOffer(paths: Endpoints, landing?: string) {
  const page = usePage()
  const { id = '', type = '', sid = '' } = page.query
  const mechanic = Number(type)
  const isForShare = mechanic === mechanics.code || mechanic === mechanics.places

  const product = ref<Partial<Product>>({})
  const info = ref<Partial<Info>>({})
  const group = ref<Group>()
  const logs = ref<string[]>([])
  const choices = ref<Choice[]>([])
  const timeLeft = ref(thirtyHours)
  const asksType = ref(false)
  /** Whether the pop-up is open that tells the user that their buying group was opened. */
  const openedShown = ref(false)

  const claimTask = useShareTask(
    (id: string): Outcome => campaign.act(paths.claim, { id }, { silent: true, isDone: () => isOwned.value }),
    isForShare ? id : undefined,
  )
  const load = (request: Http): Promise<ServerAnswer<OfferAnswer>> => request(paths.info, { id, type, sid })
  const campaign = useCampaign<OfferAnswer>({
    load,
    texts: ['password'],
    apply(data, isQuiet) {
      product.value = data.product ?? {}
      info.value = data.info ?? {}
      group.value = groupIn(data.dough)
      logs.value = data.frees ?? []
      choices.value = data.ms ?? []
      const end = info.value.ms_time || group.value?.finish_time
      if (end) timeLeft.value = 1000 * end - serverNow()
      asksType.value = !info.value.type && (asksType.value || !isQuiet)
    },
    share: ({ share }) => ({
      info: share,
      route:
        landing && mechanic !== mechanics.group
          ? landing
          : buildUrl(page.route, { id, type, sid: share?.mid ?? '' }),
    }),
    onShared: claimTask.shared,
    awaitsFriends: () => seats.value.length === 1,
  })
  const { busy: ordering, order } = useCampaignOrder({ after: () => campaign.loadAfter(0) })

  const seats = computed<Seat[]>(() => {
    const { nickname, avatar, dough_nickname, dough_avatar } = group.value ?? {}
    return [
      ...(nickname ? [{ avatar: avatar! }] : []),
      ...(dough_nickname ? [{ avatar: dough_avatar! }] : []),
    ]
  })
  const isOwned = computed(() => {
    const status = product.value.buy_status
    return mechanic === mechanics.code ? !!status : status === 1
  })

  function share() {
    if (isForShare) claimTask.arm(id, campaign.openShare)
    else campaign.openShare()
  }

  async function openGroup() {
    const options = { silent: true, wait: 0, isDone: () => !!group.value }
    openedShown.value = !!(await campaign.act(paths.openGroup, {}, options))
  }

  const buy = (choice?: Choice) => order(paths.seckill, { id: product.value.id, ms_id: choice?.id })

  return reactive({
    campaign,
    typePath: paths.type,
    mechanic,
    product,
    info,
    group,
    seats,
    logs,
    choices,
    timeLeft,
    asksType,
    openedShown,
    isOwned,
    isBusy: computed(() => campaign.busy || ordering.value),
    share,
    openGroup,
    buy,
  })
}

export type ProductOfferState = ReturnType<typeof useProductOffer>
