/*
 * Runs the checkouts against a sample server whose answers can be lost, dropped or delayed, and
 * checks when the app shows the order list and when it orders again. `openShop` stands between
 * page and server for four endpoints and tells by their ids which orders are new. A test sets a
 * fault before the tap that should meet it, since a fault strikes the next request for its path.
 * What the app remembers of an unanswered order outlives the page, so a second checkout opened in
 * the same shop still knows of it.
 */
import { expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { createSampleServer } from '../../../server/sampleServer'
import { closePage, openPage, type SentRequest } from '../../../tests/openPage'

/**
 * The requests that `answer` passes on go through `ask` too, so orders from the page and those a
 * test makes directly carry the same user and appear in one list.
 */
const headers = { authorization: 'sample-user', 'content-type': 'application/json' }

/** The sample server on a bad connection. `lost`: endpoints whose next request arrives, but whose answer gets lost. */
async function openShop() {
  const server = await createSampleServer()
  const ask = async (path: string, body?: object) => {
    const init = body ? { method: 'POST', body: JSON.stringify(body) } : {}
    return (await server.request(`/mobile/${path}`, { headers, ...init })).json()
  }
  const orders = async () => (await ask('order/index')).data.lists
  // The sample user has orders from the start, so `made` can't just count: it leaves out the ids
  // noted here.
  const before = (await orders()).map(({ id }: { id: number }) => id)
  let lost: string[] = []
  let dropped = ''
  let slow: { path: string; isOver: Promise<unknown> } | undefined
  // A test may replace `whenLost` later. `Object.assign` below returns this same object, so
  // `answer` calls the replacement.
  const shop = { whenLost: () => {} }
  const answer =
    (path: string) =>
    async ({ fields, method }: SentRequest) => {
      const isLost = lost.includes(path)
      // Removed before anything is awaited, so one loss hits one request and a repeated request
      // gets through.
      lost = lost.filter(other => other !== path)
      if (path === dropped) {
        dropped = ''
        return 'offline'
      }
      const query = method === 'POST' ? '' : `?${new URLSearchParams(fields)}`
      // The server replies before a delay starts. A delayed order list therefore shows the orders
      // as they were when it was requested, without one placed in the meantime.
      const reply = await ask(path + query, method === 'POST' ? fields : undefined)
      if (path === slow?.path) {
        const { isOver } = slow
        // Cleared before the wait, so a second request for the same path is answered at once and
        // can overtake this one.
        slow = undefined
        await isOver
      }
      // The server has carried out the request by now, but the page hasn't learned yet that the
      // answer is lost.
      if (isLost) shop.whenLost()
      return isLost ? 'offline' : reply
    }
  return Object.assign(shop, {
    ask,
    lose: (...paths: string[]) => {
      // Replaces the whole list: paths from an earlier call that haven't been requested since are
      // no longer lost.
      lost = paths
    },
    /** The next request to this path doesn't reach the server. */
    drop: (path: string) => {
      dropped = path
    },
    /** The server's answer to the next request for this path comes only when `isOver` resolves. */
    delay: (path: string, isOver: Promise<unknown>) => {
      slow = { path, isOver }
    },
    made: async () => (await orders()).filter(({ id }: { id: number }) => !before.includes(id)),
    async open(url: string) {
      // Only these paths go through `answer`. A fault set for another path would have no effect.
      const paths = [
        'order/index',
        'product/payment_action',
        'integral/direct_action',
        'integral/cart_action',
      ]
      const page = await openPage(url, {
        server: server.fetch,
        answers: Object.fromEntries(paths.map(path => [path, answer(path)])),
      })
      return {
        ...page,
        route: () => page.top().route,
        async order() {
          // Both waits are needed after `back()` or a failed order, when the checkout may still be
          // loading or busy.
          await vi.waitFor(() => expect(page.find('去付款')).toBeTruthy())
          await vi.waitFor(() => expect(page.find('.van-button--loading')).toBeUndefined())
          await page.tap('去付款')
        },
      }
    },
  })
}

const list = '/pages/order/order_list'
const question = '上一笔订单可能已提交，请核对'

const checkouts = [
  // The first product has a coupon, the second can be ordered in any quantity.
  ['/pages/goods/purchase?id=502', 'product/payment_action'],
  ['/pages/goods/purchase?id=4', 'product/payment_action'],
  ['/pages/integral/purchase?id=810&num=2', 'integral/direct_action'],
  ['/pages/cart/purchase?ids=6002,6003', 'integral/cart_action'],
] as const

test.each(checkouts)(
  '%s: after a lost answer, the list shows the order that was taken, and the next tap orders again',
  async (url, path) => {
    const shop = await openShop()
    const page = await shop.open(url)
    shop.lose(path)
    await page.order()
    await vi.waitFor(() => expect(page.stack()).toEqual([url, list]))
    // No dialog may remain: `showUnheard` withdraws the failure message before it opens the list,
    // so the user sees only the question.
    expect([page.toast(), page.dialog()]).toEqual([question, undefined])
    const made = await shop.made()
    expect(made).toHaveLength(1)
    await page.settle()
    await vi.waitFor(() => expect(page.text()).toContain(made[0].order_no))

    back()
    await page.order()
    await vi.waitFor(() => expect(page.sent(path)).toHaveLength(2))
    // `showUnheard` forgot the order when it opened the list, so this tap sends a new one. Routes
    // have no leading slash, unlike the URLs in the stack, hence the `slice`.
    expect(page.route()).not.toBe(list.slice(1))
  },
)

type Shop = Awaited<ReturnType<typeof openShop>>

test.each<[string, string, (shop: Shop, id: number) => unknown]>([
  ['is cancelled', '已取消', ({ ask }, id) => ask('order/order_cancel', { id })],
  ['is paid', '待发货', ({ ask }, order_id) => ask('product/order_pay', { order_id, pay_type: 2 })],
  ['waits for its payment', '待付款', () => {}],
])(
  'the answer to an order was lost, the app has ended, and the order %s: the next tap shows the list first',
  async (_, state, act) => {
    const shop = await openShop()
    const page = await shop.open('/pages/goods/purchase?id=504')
    // The checkout requests the order list as it opens. If the loss were set before that, it would
    // hit this request and not the search that follows the lost order.
    await vi.waitFor(() => expect(page.find('去付款')).toBeTruthy())
    shop.lose('product/payment_action', 'order/index')
    await page.order()
    // One request came from opening, the other from the search after the loss. Closing the page
    // earlier could leave the second loss unused, and it would then hit the next checkout.
    await vi.waitFor(() => expect(page.sent('order/index')).toHaveLength(2))
    await closePage()
    await act(shop, (await shop.made())[0].id)

    const again = await shop.open('/pages/goods/purchase?id=502')
    await again.order()
    await vi.waitFor(() => expect(again.text()).toContain(state))
    expect([again.route(), again.toast()]).toEqual([list.slice(1), question])
    // Still one: the tap on the second checkout opened the list instead of sending an order.
    expect(await shop.made()).toHaveLength(1)
    back()
    await again.order()
    await vi.waitFor(() => expect(again.route()).toBe('pages/goods/pay'))
  },
)

test('if an order got no answer and the user left the page, the next order first shows the order list', async () => {
  const shop = await openShop()
  const page = await shop.open('/pages/goods/purchase?id=504')
  // The user moves on while the first checkout still waits, so its search for the order ends on a
  // page that is no longer on top.
  shop.whenLost = () => push('/pages/goods/purchase?id=502')
  shop.lose('product/payment_action')
  await page.order()
  // Two requests come from opening the two checkouts, the third from the first checkout's search.
  await vi.waitFor(() => expect(page.sent('order/index')).toHaveLength(3))
  await page.settle()
  // That search found the order but opened nothing, and kept the record for the next tap.
  expect([page.top().query.id, page.toast()]).toEqual(['502', undefined])
  await page.order()
  await vi.waitFor(() => expect([page.route(), page.toast()]).toEqual([list.slice(1), question]))
  expect(await shop.made()).toHaveLength(1)
})

test('if an order and the order list get no answer, the next tap finds the order; one more orders again', async () => {
  const shop = await openShop()
  const page = await shop.open('/pages/goods/purchase?id=504')
  await vi.waitFor(() => expect(page.find('去付款')).toBeTruthy())
  shop.lose('product/payment_action', 'order/index')
  await page.order()
  // The search got no list, so `newest` didn't rise above `after`. The order stays on record, and
  // the next tap searches again.
  await vi.waitFor(() => expect(page.sent('order/index')).toHaveLength(2))
  await page.settle()
  await page.tap('.address')
  const other = '浙江省 杭州市 西湖区 文三路 88 号市第三医院住院部 5 楼护士站'
  await vi.waitFor(() => expect(page.find(other)).toBeTruthy())
  await page.tap(other)
  await vi.waitFor(() => expect(page.text()).not.toContain('￥--'))
  await page.tap('.points')
  await page.type('textarea', '请包好')
  await page.order()
  await vi.waitFor(() => expect([page.route(), page.toast()]).toEqual([list.slice(1), question]))
  expect(await shop.made()).toHaveLength(1)
  back()
  await page.order()
  await vi.waitFor(() => expect(page.route()).toBe('pages/goods/pay'))
  // Index 1 is the second order sent, as the tap that found the first one sent none. The address,
  // points and message chosen in between must survive the visit to the list.
  expect(page.sent('payment_action')[1]!.fields).toMatchObject({ address_id: 2, type: 1, remark: '请包好' })
})

test('an order that never reached the server can be sent again, though other orders have come in since', async () => {
  const shop = await openShop()
  const page = await shop.open('/pages/goods/purchase?id=504')
  shop.drop('product/payment_action')
  await page.order()
  // The search after the failure finds no newer id, so the checkout stays open and the order stays
  // on record.
  expect([page.route(), (await shop.made()).length]).toEqual(['pages/goods/purchase', 0])

  const other = await shop.open('/pages/goods/purchase?id=503')
  await other.order()
  await vi.waitFor(() => expect(other.route()).toBe('pages/goods/pay'))
  const again = await shop.open('/pages/goods/purchase?id=504')
  shop.drop('product/payment_action')
  // With this list lost, the app can't yet rule out that the order was placed, and it has to
  // search again at the next tap.
  shop.lose('order/index')
  await again.order()
  await vi.waitFor(() => expect(again.sent('order/index')).toHaveLength(2))
  await again.settle()
  // Meanwhile the user makes an order on another phone. It costs only points, so it never waits for a payment.
  await shop.ask('integral/direct_action', { id: 821, num: 1, address_id: 1 })
  await again.order()
  // The app only compares ids, so the order from the other phone counts as a possible match and is
  // shown once.
  await vi.waitFor(() => expect([again.route(), again.toast()]).toEqual([list.slice(1), question]))
  back()
  await again.order()
  await vi.waitFor(() => expect(again.route()).toBe('pages/goods/pay'))
  // The orders for 503 and 504 and the one from the other phone. Neither dropped request added
  // any.
  expect(await shop.made()).toHaveLength(3)
})

test('if the app can’t tell whether an order was made, it opens the list of orders, but only once', async () => {
  const shop = await openShop()
  // Without the opening list, `newest` is 0 when the order is sent, so `after` is 0 too and any
  // older order looks new.
  shop.lose('order/index')
  const page = await shop.open('/pages/goods/purchase?id=504')
  shop.drop('product/payment_action')
  await page.order()
  await vi.waitFor(() => expect([page.route(), page.toast()]).toEqual([list.slice(1), question]))
  back()
  shop.drop('product/payment_action')
  await page.order()
  // The list has been loaded by now, so `after` is the real newest id. The second failure finds
  // nothing above it and doesn't open the list again.
  await vi.waitFor(() => expect(page.sent('payment_action')).toHaveLength(2))
  await page.order()
  await vi.waitFor(() => expect(page.route()).toBe('pages/goods/pay'))
  expect(await shop.made()).toHaveLength(1)
})

test.each([
  { reaches: true, outcome: 'is shown in the list' },
  { reaches: false, outcome: 'is ordered again' },
])('an order got no answer, and the list of orders loads late: the order $outcome', async ({ reaches }) => {
  const shop = await openShop()
  const path = 'product/payment_action'
  let arrive = () => {}
  shop.delay('order/index', new Promise<void>(resolve => (arrive = resolve)))
  const page = await shop.open('/pages/goods/purchase?id=504')
  if (reaches) shop.lose(path)
  else shop.drop(path)
  await page.order()
  // The second request for the list is answered before the first one.
  await vi.waitFor(() => expect(page.sent('order/index')).toHaveLength(2))
  await page.settle()
  // `showUnheard` still waits for the first list. Judging now, with `after` at 0, it would take
  // older orders for the new one.
  expect(page.route()).toBe('pages/goods/purchase')
  // Say the newest earlier id is 40. The late list raises `after` from 0 to 40. The second list
  // told 41 if the order was placed, which opens the order list, or 40 if not, which doesn't.
  arrive()
  if (reaches)
    return vi.waitFor(() => expect([page.route(), page.toast()]).toEqual([list.slice(1), question]))
  await vi.waitFor(() => expect(page.find('.van-button--loading')).toBeUndefined())
  expect([page.route(), page.toast()]).toEqual(['pages/goods/purchase', undefined])
  page.dialog()!.answer('ok')
  await page.order()
  await vi.waitFor(() => expect(page.route()).toBe('pages/goods/pay'))
  expect(await shop.made()).toHaveLength(1)
})

test('an order paid wholly from the balance is paid only once, even if the server’s answer is lost', async () => {
  const shop = await openShop()
  const page = await shop.open('/pages/goods/purchase?id=504')
  // Read too early, the text would have no match and `before` would be NaN.
  await vi.waitFor(() => expect(page.find('.balance')).toBeTruthy())
  const balance = () => page.text().match(/当前可用余额：([\d.]+)/)?.[1]
  const before = Number(balance())
  await page.tap('.balance')
  await page.type('input.amount', '18')
  shop.lose('product/payment_action')
  await page.order()
  await vi.waitFor(() => expect(page.route()).toBe(list.slice(1)))
  expect(await shop.made()).toMatchObject([{ pay_amount: '0.00', status: 1 }])
  back()
  // `renewScreen` makes the checkout load its data again, so the balance shown is the server's. A
  // second payment would have taken 36 instead of 18.
  await vi.waitFor(() => expect(Number(balance())).toBe(before - 18))
})
