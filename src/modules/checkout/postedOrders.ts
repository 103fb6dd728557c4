import { $quiet, apis, recordOf, type ServerAnswer } from '@/request/api'
import { withdrawFailure } from '@/request/core'
import { leftover } from '@/request/leftovers'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import { push, topPage } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { briefly, serverNow } from '@/utils/clock'
import { isNumeric, recordWith } from '@/utils/shapes'

/**
 * A request to order goods that the server hasn't answered yet. The answer may never come: it can get lost, or the
 * user can close the app too early.
 */
interface PostedOrder {
  /** The id of the user's newest order before this one. 0: they had none, or the list of orders hadn't loaded yet. */
  after: number
  sentAt: number
}

/** If the server's answer to an order was lost, the app looks for the order until this many ms after it was sent. */
const lasts = 30 * 60_000

const posted = leftover('posted_orders', recordWith<PostedOrder>({ after: isNumeric, sentAt: isNumeric }))

/** Returns the last order if the server's answer to it hasn't come, unless the order is too old to look for. */
function unheard() {
  const last = posted.read()
  return last && serverNow() - last.sentAt < lasts ? last : undefined
}

/**
 * Sends the orders of a checkout for goods. If the server's answer is lost, the order may have been placed all the
 * same. So the app looks for new orders. If there are any, it opens the list of orders, where the user can check.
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

  /**
   * If the server's answer to the last order was lost, looks whether the server has a new order. If so, opens the list
   * of orders and returns true. This happens only once for each lost answer.
   */
  async function showUnheard(): Promise<boolean> {
    const last = unheard()
    if (!last) return false
    await briefly(Promise.all([before, newest <= last.after && learnNewest()]))
    const { after } = unheard() ?? last
    // If the server has no new order, there is nothing to show. If the user has left the checkout, the list of orders
    // doesn't open now, but when they order goods the next time.
    if (newest <= after || page !== topPage()) return false
    posted.forget()
    withdrawFailure()
    msg('上一笔订单可能已提交，请核对', 2500)
    // The order that has been placed may have used up points and coupons, so the checkout loads the price again.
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
