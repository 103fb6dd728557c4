import { $quiet, apis, recordOf, type ServerAnswer } from '@/request/api'
import { withdrawFailure } from '@/request/core'
import { leftover } from '@/request/leftovers'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import { push, topPage } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { briefly, serverNow } from '@/utils/clock'
import { isNumeric, recordWith } from '@/utils/shapes'

/** An order of goods that was sent, but not answered: the answer can get lost, or the app end before it comes. */
interface PostedOrder {
  /** The id of the newest order that was known before this one. 0: none was, or the server hadn't told yet. */
  after: number
  sentAt: number
}

/** How long the app looks for an order that wasn't answered, in ms. */
const lasts = 30 * 60_000

const posted = leftover('posted_orders', recordWith<PostedOrder>({ after: isNumeric, sentAt: isNumeric }))

/** The last order without an answer, unless it is too old to look for. */
function unheard() {
  const last = posted.read()
  return last && serverNow() - last.sentAt < lasts ? last : undefined
}

/**
 * Posts the orders of a checkout of goods. If an answer is lost and there are new orders, the user is shown the list
 * and can see whether theirs is among them.
 */
export function usePostedOrders() {
  const page = usePage()
  let newest = 0

  async function learnNewest(): Promise<number> {
    const fields = { keyword: '', type: 0, page: 1 }
    const res = await $quiet<{ lists?: { id: number }[] }>(apis.centerOrder, fields)
    const told = Math.max(0, ...(recordOf(res)?.lists ?? []).map(({ id }) => id))
    newest = Math.max(newest, told)
    return told
  }

  const isFirst = !unheard()
  /**
   * The list of orders is requested when the checkout opens. So even if the list arrives late, it holds only orders
   * that are older than the first one made here.
   */
  const before = learnNewest().then(told => {
    const last = unheard()
    if (isFirst && last) posted.store({ ...last, after: Math.max(last.after, told) })
  })

  /** If the server may have taken an order whose answer was lost, opens the list of orders, once, and gives true. */
  async function showUnheard(): Promise<boolean> {
    const last = unheard()
    if (!last) return false
    await briefly(Promise.all([before, newest <= last.after && learnNewest()]))
    const { after } = unheard() ?? last
    // A user who has left the page is shown the list when they order next.
    if (newest <= after || page !== topPage()) return false
    posted.forget()
    withdrawFailure()
    msg('上一笔订单可能已提交，请核对', 2500)
    // That order may have used up points and coupons, so the checkout needs a new price.
    renewScreen()
    push('/pages/order/order_list')
    return true
  }

  async function post<T>(send: () => Promise<ServerAnswer<T>>): Promise<ServerAnswer<T>> {
    posted.store({ after: unheard()?.after ?? newest, sentAt: serverNow() })
    const res = await send()
    if (res) posted.forget()
    else await showUnheard()
    return res
  }

  return { showUnheard, post }
}
