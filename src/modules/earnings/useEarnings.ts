import { ref, shallowRef } from 'vue'
import { type PageOfList, pageByLength, usePagedList } from '@/modules/lists/usePagedList'
import { apis, recordOf, recordWithInfo } from '@/request/api'
import { type Reload, useReload, useRenewal } from '@/request/reload'
import type { Commission, CommissionOrder, Earner, PromotedFriend, PromotedProduct } from './earnings'
import { withdrawals } from './withdrawals'

interface CommissionAnswer {
  info?: Commission
  /** The gift that a new user has claimed but not activated yet. Without a `title`, there is no such gift. */
  welfare?: { title?: string; image?: string } | null
}

/** Loads the user's balance and earnings when the page opens. To load them again, a page calls `load.reload()`. */
export function useCommission() {
  const info = shallowRef<Partial<Commission>>({})
  const welfare = shallowRef<CommissionAnswer['welfare']>()
  const load: Reload = useReload(
    async request => {
      const quiet = load.state === 'loaded'
      return recordWithInfo(await request<CommissionAnswer>(apis.commissionIndex, {}, { quiet }), [
        'amount',
        'amounting',
        'total_amount',
        'cash_rule',
      ])
    },
    answer => {
      info.value = answer.info!
      welfare.value = answer.welfare?.title ? answer.welfare : undefined
    },
    { once: true },
  )
  return { info, welfare, load }
}

/** What each of the page's four tabs lists, from left to right. `earner`: the users who have earned the most */
const kinds = ['product', 'order', 'friend', 'earner'] as const

/**
 * A row in one of the four lists of a promoter centre, a page where users earn money by sharing products. Only the
 * field for that list is set.
 */
interface EarningRow {
  product?: PromotedProduct
  order?: CommissionOrder
  friend?: PromotedFriend
  earner?: Earner
}

interface Listing {
  lists?: EarningRow[keyof EarningRow][]
  total_page?: number
  /**
   * The user's own figures, like their place in the ranking, which come with page 1 of each list. Two pages of the app
   * show these lists. For one of them, the server sends the figures in `other`, for the second in `total_num`, `money`
   * and `num`.
   */
  other?: { person_num: number; num: number | '' }
  total_num?: number
  money?: string | number
  num?: number | ''
}

/**
 * The data of a promoter centre, a page where users earn money by sharing products. Its four tabs list products,
 * orders, friends and the ranking. There are two such pages, and the server numbers their tabs differently: `firstType`
 * is the number of the first tab.
 */
export function useEarnings(firstType: 0 | 1) {
  const { info, welfare, load } = useCommission()
  const current = ref(0)
  /**
   * The user's own number of friends, place in the ranking, and earnings. The server may send them along with the list
   * of any tab.
   */
  const own = shallowRef<{ friends: number; place: number | ''; money: string | number }>({
    friends: 0,
    place: '',
    money: 0,
  })

  const list = usePagedList(
    async (number, request): Promise<PageOfList<EarningRow>> => {
      const tab = current.value
      const answer = recordOf(
        await request<Listing>(apis.commissionListing, { page: number, type: tab + firstType }),
        ['price', 'money', 'product_price', 'amount_money', 'order_no'],
      )
      if (!answer) return undefined
      const { lists = [], total_page, other, total_num, money, num } = answer
      if (number === 1) {
        const { friends, place, money: before } = own.value
        own.value = {
          friends: other?.person_num ?? total_num ?? friends,
          place: other?.num || num || place,
          // The number 0 doesn't mean that the user has earned nothing: for that, the server sends "0.00". It only
          // means that this answer doesn't contain the earnings, so the known amount stays.
          money: String(money || 0) === '0' ? before : money!,
        }
      }
      const rows = pageByLength(lists.map(row => ({ [kinds[tab]!]: row })))
      return total_page ? { ...rows, last: total_page <= number } : rows
    },
    { aside: true },
  )

  function openTab(tab: number) {
    if (tab === current.value) return
    current.value = tab
    list.reset()
    // The list may show a new order, by which the user has earned money. So the earnings load again, too.
    if (kinds[tab] === 'order') load.reload()
  }

  useRenewal(withdrawals, load.renew)

  return { info, welfare, load, current, list, own, openTab }
}
