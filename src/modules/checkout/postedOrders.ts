import { $quiet, apis, recordOf, type ServerAnswer } from '@/request/api'
import { leftover } from '@/request/leftovers'
import { briefly, now } from '@/utils/clock'
import { isNumeric, isText, recordWith } from '@/utils/shapes'
import type { CheckoutResult } from './payment'

/** An order of goods whose answer hasn't come: it can get lost, the page be left, the app end. */
interface PostedOrder {
  /** What was ordered. */
  goods: string
  /** The newest order there was before. */
  after: number
  sentAt: number
}

interface OrderRow {
  id: number
  status: number
  pay_amount: string | number
}

/** ms for which an order without an answer is looked for. */
const lasts = 30 * 60_000

const posted = leftover(
  'posted_orders',
  recordWith<PostedOrder>({ goods: isText, after: isNumeric, sentAt: isNumeric }),
)

async function readOrders(): Promise<OrderRow[] | undefined> {
  const fields = { keyword: '', type: 0, page: 1 }
  const res = await $quiet<{ lists?: OrderRow[] }>(apis.centerOrder, fields)
  return res?.code === 1 ? (recordOf(res)?.lists ?? []) : undefined
}

/** As the checkout would have been answered. Nothing for an order that its user has paid or cancelled since. */
function resultOf({ id, status, pay_amount }: OrderRow): CheckoutResult | undefined {
  if (status === 0) return { order_id: id, type: 1 }
  return status === 1 && Number(pay_amount) === 0 ? { order_id: id, type: 2 } : undefined
}

/** The last one, if it may still be found. */
function openOrder() {
  const last = posted.read()
  return last && now() - last.sentAt < lasts ? last : undefined
}

/** Orders goods. After a lost answer the list of orders tells what the server has taken. `goods` says what is ordered. */
export function orderOnce(goods: string) {
  /** Nothing while the server hasn't told: then a lost order can't be told from those before it. */
  let newest: number | undefined
  const learnNewest = () =>
    readOrders().then(rows => {
      newest ??= rows && Math.max(0, ...rows.map(({ id }) => id))
    })
  learnNewest()

  /** The answer to this very order hasn't come. */
  const isUnsure = () => openOrder()?.goods === goods

  /** That order, if the server has it. */
  async function findPosted(): Promise<CheckoutResult | undefined> {
    const last = openOrder()
    const rows = last && (await briefly(readOrders()))
    if (!rows) return undefined
    posted.forget()
    const since = rows.filter(({ id }) => id > last.after).sort((one, other) => one.id - other.id)
    return since[0] && resultOf(since[0])
  }

  async function post(
    send: () => Promise<ServerAnswer<CheckoutResult>>,
  ): Promise<ServerAnswer<CheckoutResult>> {
    const earlier = isUnsure() ? await findPosted() : undefined
    if (earlier) return { code: 1, msg: '', data: earlier }
    if (newest !== undefined) posted.leave({ goods, after: newest, sentAt: now() })
    const res = await send()
    const order = res ? undefined : await findPosted()
    if (res) posted.forget()
    else if (newest === undefined) learnNewest()
    return order ? { code: 1, msg: '', data: order } : res
  }

  return { isUnsure, findPosted, post }
}
