import { ref, shallowRef } from 'vue'
import { type PageOfList, pageByLength, usePagedList } from '@/modules/lists/usePagedList'
import { apis, recordOf, recordWithInfo } from '@/request/api'
import { type Reload, useReload, useRenewal } from '@/request/reload'
import type { Commission, CommissionOrder, Earner, PromotedFriend, PromotedProduct } from './earnings'
import { withdrawals } from './withdrawals'

interface CommissionAnswer {
  info?: Commission
  /** A newcomer's gift that a teacher still has to activate. Without a title, there is none. */
  welfare?: { title?: string; image?: string } | null
}

/** The user's figures. They are loaded once, and again only by `load.reload()`. */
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

/** What each of the four tabs lists. */
const kinds = ['product', 'order', 'friend', 'earner'] as const

/** A row of one of the four tabs. Only the field for that tab is set. */
interface EarningRow {
  product?: PromotedProduct
  order?: CommissionOrder
  friend?: PromotedFriend
  earner?: Earner
}

interface Listing {
  lists?: EarningRow[keyof EarningRow][]
  total_page?: number
  /** The user's figures, sent with page 1: in `other` for one promoter centre, in the fields below for the second. */
  other?: { person_num: number; num: number | '' }
  total_num?: number
  money?: string | number
  num?: number | ''
}

/**
 * A promoter centre: figures, and four tabs with products, orders, friends and the ranking. `firstType` is the server's
 * number for the first tab, which differs between the two centres.
 */
export function useEarnings(firstType: 0 | 1) {
  const { info, welfare, load } = useCommission()
  const current = ref(0)
  /** The user's own figures. The answer for any tab may contain them. */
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
          // 0 means that this answer has no sum, but "0.00" is a real one.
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
    // This tab may show a new order, which also changes the figures above: they are loaded again.
    if (kinds[tab] === 'order') load.reload()
  }

  useRenewal(withdrawals, load.renew)

  return { info, welfare, load, current, list, own, openTab }
}
