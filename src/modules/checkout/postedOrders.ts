import { $quiet, apis, recordOf, type ServerAnswer } from '@/request/api'
import type { Fields } from '@/request/core'
import { leftover } from '@/request/leftovers'
import { briefly, serverNow } from '@/utils/clock'
import { isNumeric, isText, recordWith } from '@/utils/shapes'
import type { CheckoutResult } from './payment'

/** An order of goods whose answer hasn't come: it can get lost, the page be left, the app end. */
interface PostedOrder {
  /** What was ordered. */
  goods: string
  /** What was posted: the address and all choices. Former versions kept nothing of it. */
  fields?: string
  /** The newest order there was before. */
  after: number
  sentAt: number
}

export interface PlacedOrder extends CheckoutResult {
  /** It went out with another address or other choices than those on screen. */
  isOther?: boolean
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

/** The server picks the coupons, and may pick others once the order has used them. */
const choicesIn = (fields: Fields) => JSON.stringify({ ...fields, mc_ids: undefined })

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
  return last && serverNow() - last.sentAt < lasts ? last : undefined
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

  /** That order, if the server has it. `fields` are what would be posted now. */
  async function findPosted(fields: Fields): Promise<PlacedOrder | undefined> {
    const last = openOrder()
    const rows = last && (await briefly(readOrders()))
    if (!rows) return undefined
    posted.forget()
    const since = rows.filter(({ id }) => id > last.after).sort((one, other) => one.id - other.id)
    const order = since[0] && resultOf(since[0])
    return order && { ...order, isOther: last.fields !== choicesIn(fields) }
  }

  async function post(
    fields: Fields,
    send: (fields: Fields) => Promise<ServerAnswer<PlacedOrder>>,
  ): Promise<ServerAnswer<PlacedOrder>> {
    const earlier = isUnsure() ? await findPosted(fields) : undefined
    if (earlier) return { code: 1, msg: '', data: earlier }
    // Until the server has told of an earlier one, what is found may be that.
    if (newest !== undefined && !isUnsure())
      posted.leave({ goods, fields: choicesIn(fields), after: newest, sentAt: serverNow() })
    const res = await send(fields)
    const order = res ? undefined : await findPosted(fields)
    if (res) posted.forget()
    else if (newest === undefined) learnNewest()
    return order ? { code: 1, msg: '', data: order } : res
  }

  return { isUnsure, findPosted, post }
}
