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
  /** The id of the user's newest order before this one. 0: they had none, or the list of orders hadn't loaded yet. */
  after: number
  sentAt: number
}

/** An order without an answer is looked for until this many ms after it was sent. */
const lasts = 30 * 60_000

const posted = leftover('posted_orders', recordWith<PostedOrder>({ after: isNumeric, sentAt: isNumeric }))

/** The last order without an answer, unless it is too old to look for. */
function unheard() {
  const last = posted.read()
  return last && serverNow() - last.sentAt < lasts ? last : undefined
}

/**
 * Posts the orders of a checkout for goods. If an answer is lost, the server may have taken the order all the same. So
 * if there are new orders, the app shows the list of orders, and the user can see whether theirs is among them.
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
   * This list of orders is requested when the checkout opens. So even if it arrives after the first order was sent, it
   * can't hold that order: every order in it counts as an earlier one.
   */
  const before = learnNewest().then(told => {
    const last = unheard()
    if (isFirst && last) posted.store({ ...last, after: Math.max(last.after, told) })
  })

  /** If the server may have taken an order whose answer was lost, opens the list of orders, once, and returns true. */
  async function showUnheard(): Promise<boolean> {
    const last = unheard()
    if (!last) return false
    await briefly(Promise.all([before, newest <= last.after && learnNewest()]))
    const { after } = unheard() ?? last
    // Without a new order, nothing is shown. A user who has left the page is shown the list when they order next.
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
