import { $http, apis, recordOf, type ServerAnswer } from '@/request/api'
import type { Options } from '@/request/core'
import { leftover } from '@/request/leftovers'
import { isNumeric, isText, listOf, recordWith } from '@/utils/shapes'
import { type CheckoutResult, paying } from './payment'

interface PostedOrder {
  /** What was ordered. */
  goods: string
  /** The newest order there was before. */
  after: number
}

interface OrderRow {
  id: number
  status: number
  pay_amount: string | number
}

/**
 * Orders of goods, from the moment they are sent until their user sees what became of them: the answer can get lost, the
 * page be left, the app end.
 */
const posted = leftover('posted_orders', listOf(recordWith<PostedOrder>({ goods: isText, after: isNumeric })))

const all = () => posted.read() ?? []
const othersThan = (goods: string) => all().filter(order => order.goods !== goods)

const seen = (goods: string) => posted.leave(othersThan(goods))

/** As the checkout would have been answered. Nothing for an order that its user has paid or cancelled since. */
function resultOf({ id, status, pay_amount }: OrderRow): CheckoutResult | undefined {
  if (status === 0) return { order_id: id, type: 1 }
  return status === 1 && Number(pay_amount) === 0 ? { order_id: id, type: 2 } : undefined
}

const answerWith = (order?: CheckoutResult): ServerAnswer<CheckoutResult> =>
  order && { code: 1, msg: '', data: order }

/**
 * Orders goods once, however often the answer is lost: the list of orders tells what the server has taken. `goods` says
 * what is ordered.
 */
export function orderOnce(goods: string) {
  /** The newest order there was before this one; nothing while the server hasn't told. */
  let newest: number | undefined

  const isUnsure = () => othersThan(goods).length < all().length

  /** The order that was sent before, if the server has it. */
  async function look(options?: Options): Promise<CheckoutResult | undefined> {
    const others = paying.value ? [] : othersThan(goods)
    const fields = { keyword: '', type: 0, page: 1 }
    const res = await $http<{ lists?: OrderRow[] }>(apis.centerOrder, fields, options)
    const rows = recordOf(res)?.lists ?? []
    newest = res?.code === 1 ? Math.max(0, ...rows.map(({ id }) => id)) : undefined
    if (newest === undefined) return undefined
    // What the server hasn't got by now never came: the next order would be taken for it.
    for (const other of others) if (other.after >= newest) seen(other.goods)
    const before = all().find(order => order.goods === goods)?.after ?? newest
    // Of the orders that have come since, the others were made later.
    const since = rows.filter(({ id }) => id > before).sort((one, other) => one.id - other.id)
    return since[0] && resultOf(since[0])
  }

  async function post(
    send: () => Promise<ServerAnswer<CheckoutResult>>,
  ): Promise<ServerAnswer<CheckoutResult>> {
    const wasUnsure = isUnsure()
    if (wasUnsure || newest === undefined) {
      const earlier = await look()
      if (earlier || newest === undefined) return answerWith(earlier)
    }
    posted.leave([...othersThan(goods), { goods, after: newest }])
    const res = await send()
    if (res?.code === 1) return res
    // A refusal can come from an earlier try that has got through by now.
    const order = !res || wasUnsure ? await look({ quiet: true }) : undefined
    if (res && !order) seen(goods)
    return answerWith(order) ?? res
  }

  // Ahead of the first tap.
  if (!isUnsure()) look({ quiet: true })

  return {
    /** What became of the last order hasn't been seen. */
    isUnsure,
    /** That order, if it stands. "unknown" while nobody can tell. */
    earlier: async () => (await look()) ?? (newest === undefined ? 'unknown' : undefined),
    post,
    /** The user sees what became of it. */
    seen: () => seen(goods),
  }
}
