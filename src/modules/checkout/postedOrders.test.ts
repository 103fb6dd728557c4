import { expect, test, vi } from 'vitest'
import { createSampleServer } from '../../../server/sampleServer'
import { closePage, openPage, type SentRequest } from '../../../tests/openPage'
import { paidPage } from './goodsPayment'

const headers = { authorization: 'sample-user', 'content-type': 'application/json' }

/** A shop on a bad line: `lost` holds the paths whose next answers don't come back. */
async function openShop() {
  const server = await createSampleServer()
  const ask = async (path: string, body?: object) => {
    const init = body ? { method: 'POST', body: JSON.stringify(body) } : {}
    return (await server.request(`/mobile/${path}`, { headers, ...init })).json()
  }
  const orders = async () => (await ask('order/index')).data.lists
  const before = (await orders()).map(({ id }: { id: number }) => id)
  let lost: string[] = []
  let dropped = ''
  const answer =
    (path: string) =>
    async ({ fields, method }: SentRequest) => {
      const isLost = lost.includes(path)
      lost = lost.filter(other => other !== path)
      if (path === dropped) {
        dropped = ''
        return 'offline'
      }
      const query = method === 'POST' ? '' : `?${new URLSearchParams(fields)}`
      const reply = await ask(path + query, method === 'POST' ? fields : undefined)
      return isLost ? 'offline' : reply
    }
  return {
    ask,
    lose: (...paths: string[]) => {
      lost = paths
    },
    /** The next request of this path doesn't even arrive. */
    drop: (path: string) => {
      dropped = path
    },
    made: async () => (await orders()).filter(({ id }: { id: number }) => !before.includes(id)),
    async open(url: string) {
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
          await vi.waitFor(() => expect(page.find('去付款')).toBeTruthy())
          await page.tap('去付款')
        },
      }
    },
  }
}

const checkouts = [
  // With a coupon, and in any quantity.
  ['/pages/goods/purchase?id=502', 'product/payment_action', 'pages/goods/pay'],
  ['/pages/goods/purchase?id=4', 'product/payment_action', 'pages/goods/pay'],
  ['/pages/integral/purchase?id=810&num=2', 'integral/direct_action', 'pages/integral/pay'],
  ['/pages/cart/purchase?ids=6002,6003', 'integral/cart_action', 'pages/integral/pay'],
] as const

test.each(checkouts)(
  '%s: an order whose answer is lost is made once, and paid',
  async (url, path, payment) => {
    const shop = await openShop()
    const page = await shop.open(url)
    shop.lose(path)
    await page.order()
    await vi.waitFor(() => expect(page.route()).toBe(payment))
    expect((await shop.made()).map(({ id }: { id: number }) => String(id))).toEqual([
      page.top().query.order_id,
    ])
  },
)

test.each(checkouts)(
  '%s: when the app ends before that is known, its next start leads on',
  async (url, path, payment) => {
    const shop = await openShop()
    const page = await shop.open(url)
    await vi.waitFor(() => expect(page.find('去付款')).toBeTruthy())
    shop.lose(path, 'order/index')
    await page.order()
    await vi.waitFor(() => expect(page.sent('order/index')).toHaveLength(2))
    await closePage()
    const again = await shop.open(url)
    await vi.waitFor(() => expect(again.route()).toBe(payment))
    expect(await shop.made()).toHaveLength(1)
  },
)

type Shop = Awaited<ReturnType<typeof openShop>>

test.each<[string, string, (shop: Shop, id: number) => unknown]>([
  ['is cancelled', 'goods/purchase', ({ ask }, id) => ask('order/order_cancel', { id })],
  ['is paid', 'goods/purchase', ({ ask }, order_id) => ask('product/order_pay', { order_id, pay_type: 2 })],
  ['waits for its payment', 'goods/pay', () => {}],
])('an order that was taken unheard and %s by now: its checkout shows %s', async (_, shown, act) => {
  const shop = await openShop()
  const page = await shop.open('/pages/goods/purchase?id=504')
  await vi.waitFor(() => expect(page.find('去付款')).toBeTruthy())
  shop.lose('product/payment_action', 'order/index')
  await page.order()
  await vi.waitFor(async () => expect(await shop.made()).toHaveLength(1))
  await act(shop, (await shop.made())[0].id)
  const again = await shop.open('/pages/goods/purchase?id=504')
  await vi.waitFor(() => expect(again.text()).toMatch(/去付款|确认支付/))
  expect(again.route()).toBe(`pages/${shown}`)
})

test.each<[string, (page: Awaited<ReturnType<Shop['open']>>) => unknown]>([
  [
    'another address',
    async page => {
      await page.tap('.address')
      const other = '浙江省 杭州市 西湖区 文三路 88 号市第三医院住院部 5 楼护士站'
      await vi.waitFor(() => expect(page.find(other)).toBeTruthy())
      await page.tap(other)
    },
  ],
  [
    'points',
    async page => {
      await page.tap('.points')
      await page.tap('去付款')
    },
  ],
])(
  'an order that was taken unheard, and %s since: its user sees it, and posts no other',
  async (_, choose) => {
    const shop = await openShop()
    const page = await shop.open('/pages/goods/purchase?id=504')
    await vi.waitFor(() => expect(page.find('去付款')).toBeTruthy())
    shop.lose('product/payment_action', 'order/index')
    await page.order()
    await vi.waitFor(() => expect(page.sent('order/index')).toHaveLength(2))
    await page.settle()
    await choose(page)
    await vi.waitFor(() => expect(page.find('取消订单')).toBeTruthy())
    const [made, ...others] = await shop.made()
    expect([page.stack(), page.toast()]).toEqual([
      [`/pages/order/order_detail?id=${made.id}`],
      '上一笔订单已提交，请核对地址和金额',
    ])
    expect(others).toEqual([])
  },
)

test('what never came is ordered again, and no other order is taken for it', async () => {
  const shop = await openShop()
  const page = await shop.open('/pages/goods/purchase?id=504')
  shop.drop('product/payment_action')
  await page.order()
  expect([page.route(), (await shop.made()).length]).toEqual(['pages/goods/purchase', 0])

  const other = await shop.open('/pages/goods/purchase?id=503')
  await other.order()
  await vi.waitFor(() => expect(other.route()).toBe('pages/goods/pay'))
  const again = await shop.open('/pages/goods/purchase?id=504')
  await again.order()
  await vi.waitFor(() => expect(again.route()).toBe('pages/goods/pay'))
  expect(await shop.made()).toHaveLength(2)
})

test('the orders before it weren’t known: it may be made once more, but not each time', async () => {
  const shop = await openShop()
  shop.lose('order/index')
  const page = await shop.open('/pages/goods/purchase?id=504')
  for (const times of [1, 2]) {
    shop.lose('product/payment_action')
    await page.order()
    await vi.waitFor(async () => expect(await shop.made()).toHaveLength(times))
  }
  await vi.waitFor(() => expect(page.route()).toBe('pages/goods/pay'))
  expect(await shop.made()).toHaveLength(2)
})

test('an order that the balance pays whole is paid once, though its answer is lost', async () => {
  const shop = await openShop()
  const page = await shop.open('/pages/goods/purchase?id=504')
  await vi.waitFor(() => expect(page.find('.balance')).toBeTruthy())
  await page.tap('.balance')
  await page.type('input.amount', '18')
  shop.lose('product/payment_action')
  await page.order()
  await vi.waitFor(() => expect(page.route()).toBe(paidPage.slice(1)))
  expect(await shop.made()).toMatchObject([{ pay_amount: '0.00', status: 1 }])
})
