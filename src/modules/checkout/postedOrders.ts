import { $quiet, apis, recordOf, type ServerAnswer } from '@/request/api'
import { withdrawFailure } from '@/request/core'
import { leftover } from '@/request/leftovers'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import { push, topPage } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { briefly, serverNow } from '@/utils/clock'
import { isNumeric, recordWith } from '@/utils/shapes'

/** An order of goods whose answer hasn't come: it can get lost, the page be left, the app end. */
interface PostedOrder {
  /** The newest order that was known before; 0: none was, or the server hadn't told. */
  after: number
  sentAt: number
}

/** ms for which an order without an answer is looked for. */
const lasts = 30 * 60_000

const posted = leftover('posted_orders', recordWith<PostedOrder>({ after: isNumeric, sentAt: isNumeric }))

/** The last one, if it may still be found. */
function unheard() {
  const last = posted.read()
  return last && serverNow() - last.sentAt < lasts ? last : undefined
}

/** Posts the orders of a checkout of goods. Its user looks through what came in after a lost answer. */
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
  /** Asked for before the first tap, the list tells what was there before, even if it comes later. */
  const before = learnNewest().then(told => {
    const last = unheard()
    if (isFirst && last) posted.store({ ...last, after: Math.max(last.after, told) })
  })

  /** Whether an order may have been taken unheard. It is shown once: then its user knows. */
  async function showUnheard(): Promise<boolean> {
    const last = unheard()
    if (!last) return false
    await briefly(Promise.all([before, newest <= last.after && learnNewest()]))
    const { after } = unheard() ?? last
    // Who has left the page is shown it at the next order.
    if (newest <= after || page !== topPage()) return false
    posted.forget()
    withdrawFailure()
    msg('上一笔订单可能已提交，请核对', 2500)
    // The lost order may have used up points and coupons.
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
