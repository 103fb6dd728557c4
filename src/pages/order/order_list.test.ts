/*
 * Checks that the order list stays true to its tab and search while orders are deleted, confirmed
 * or changed elsewhere. `openList` acts as a small server: it filters, pages and counts its 25
 * orders, and can hold answers back so that a test decides in which order they arrive. `numbers`
 * reads the rows from the page's text and `upTo` builds the expected ones. The last two tests use
 * a single order instead.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage, type SentRequest } from '../../../tests/openPage'

/**
 * The 25 orders thus fill three pages, and the last has 5.
 */
const size = 10

/** Opens the list of a user with 25 orders. Those with odd ids are cancelled, the others are on their way. */
function openList(url = '/pages/order/order_list') {
  // An even index gives an odd id and the status 4. The dot after the number marks its end for
  // `numbers`, since other digits may follow directly in the page's text.
  let orders = Array.from({ length: 25 }, (_, i) => ({
    id: i + 1,
    order_no: `N${i + 1}.`,
    status: i % 2 ? 2 : 4,
    status_name: '',
    images: [],
    num: 1,
    pay_amount: '1.00',
  }))
  /** While `shop.hold` is true, the server's answers wait in this list. Calling an entry sends that answer. */
  const held: (() => void)[] = []
  const shop = { hold: false, held }
  // `hold` is read when the request comes in. Setting it back to false doesn't release the answers
  // that already wait.
  const answered = (answer: unknown) =>
    shop.hold ? new Promise(resolve => held.push(() => resolve(answer))) : answer
  const index = ({ fields: { type, keyword, page } }: SentRequest) => {
    // Type "0" stands for all orders. The keyword matches any part of the number, so "2" finds N2,
    // N12 and N20.
    const found = orders.filter(
      ({ status, order_no }) => (type === '0' || status === Number(type)) && order_no.includes(keyword),
    )
    return answered({
      types:
        page === '1'
          ? [0, 2, 4].map(type => ({
              type,
              name: `类${type}`,
              num: orders.filter(({ status }) => !type || status === type).length,
            }))
          : null,
      lists: found.slice(size * (page - 1), size * page),
      total_page: Math.ceil(found.length / size),
    })
  }
  const opened = openPage(url, {
    answers: {
      'order/index': index,
      'order/order_del': ({ fields }: SentRequest) => {
        // The order is gone at once, even if the answer is held back. A list requested in between
        // no longer has it.
        orders = orders.filter(({ id }) => id !== fields.id)
        return answered(null)
      },
      'order/order_confirm': ({ fields }: SentRequest) => {
        orders = orders.map(order => (order.id === fields.id ? { ...order, status: 30 } : order))
        return null
      },
    },
  })
  return { opened, shop }
}

const numbers = (text: string) => (text.match(/N\d+(?=\.)/g) ?? []).map(no => Number(no.slice(1)))
/**
 * For example, `upTo(24, 2, 2)` gives 2, 4 and so on up to 24: 22 / 2 + 1 = 12 numbers.
 */
const upTo = (n: number, from = 1, step = 1) =>
  Array.from({ length: Math.floor((n - from) / step) + 1 }, (_, i) => from + i * step)

test('after searches, deletions and tab changes, the rows always match the tab and the search', async () => {
  const { opened, shop } = openList()
  const page = await opened
  const rows = () => numbers(page.text())
  await vi.waitFor(() => expect(rows()).toEqual(upTo(25)))
  expect(page.text(), 'later pages bring no tabs').toContain('类025类212类413')

  // The tap reaches the last button with these words, that of order 25, so the rows 1 to 24
  // remain.
  await page.tap('删除订单')
  await page.tap('确定')
  expect([page.toast(), rows()]).toEqual(['订单删除成功！', upTo(24)])
  expect(page.text(), 'every tab counts it no more').toContain('类024类212类412')

  // The server answers the second search before the first. The rows must still be those of the second.
  shop.hold = true
  // Both searches are sent while `hold` is true, so `held[0]` belongs to the first and `held[1]`
  // to the second.
  const field = '[placeholder=搜索订单]'
  await page.type(field, '1')
  await page.tap('搜索')
  await page.type(field, '2')
  await page.tap('搜索')
  shop.hold = false
  shop.held[1]!()
  await page.settle()
  shop.held[0]!()
  await vi.waitFor(() => expect(rows()).toEqual([2, 12, 20, 21, 22, 23, 24]))

  // The user empties the search field, but doesn't tap "搜索". The rows follow only when the user changes the tab.
  await page.type(field, '')
  // A tab's text is its name followed by its count: 类4 with 12 orders.
  await page.tap('类412')
  await vi.waitFor(() => expect(rows()).toEqual(upTo(23, 1, 2)))
  expect(page.sent('order/index').at(-1)!.fields).toMatchObject({ type: '4', keyword: '', page: '2' })

  // The user changes the tab before the server answers the deletion. The late answer must not change the new tab's
  // count.
  await page.tap('删除订单')
  shop.hold = true
  await page.tap('确定')
  shop.hold = false
  await page.tap('类212')
  await vi.waitFor(() => expect(rows()).toEqual(upTo(24, 2, 2)))
  // The last held answer is that of the deletion, as the new tab's request came after `hold` had
  // ended. If it lowered the count of the tab now open, 12 would become 11.
  shop.held.at(-1)!()
  await page.settle()
  expect(page.text()).toContain('类212')

  await page.type(field, '12')
  await page.tap('搜索')
  await vi.waitFor(() => expect(rows()).toEqual([12]))
  // Two of the 25 orders are deleted by now, so the first tab counts 23. The search stays in force
  // when the tab changes.
  await page.tap('类023')
  await vi.waitFor(() =>
    expect(page.sent('order/index').at(-1)!.fields).toMatchObject({ type: '0', keyword: '12' }),
  )
  await page.tap('类212')
  // Unlike emptying the field by typing, this button brings back all rows of the tab without a tap
  // on 搜索.
  await page.tap('[aria-label=清空]')
  await vi.waitFor(() => expect(rows()).toEqual(upTo(24, 2, 2)))
})

test('after the user confirms that goods have arrived, the whole list loads again, and two taps confirm only once', async () => {
  const { opened } = openList('/pages/order/order_list?left=1')
  const page = await opened
  await vi.waitFor(() => expect(numbers(page.text())).toHaveLength(25))
  expect(page.find('button[aria-label=返回]')?.closest('.bar')?.textContent).toBe('订单列表')
  await page.tap('确认收货')
  await page.tap('确认收货')
  await page.tap('确认')
  // The second tap must not open a second confirmation that could send the request again.
  expect(page.sent('order/order_confirm').map(({ fields }) => fields)).toHaveLength(1)
  expect(page.stack(), 'no button opens its order').toHaveLength(1)
  await vi.waitFor(() => expect(numbers(page.text())).toHaveLength(25))
  expect(page.text()).toContain('去评价')
})

// Refunds and returns share a page: `type=1` is for goods not yet sent, `type=2` for goods on
// their way. For a return, the tracking page gets `type=2` as well.
test.each<[string, object, string]>([
  ['去支付', { status: 0 }, '/pages/order/order_detail?id=7'],
  ['订单编号：N7', { status: 1 }, '/pages/order/order_detail?id=7'],
  ['申请退款', { status: 1 }, '/pages/order/order_refuse?type=1&id=7'],
  ['申请退货', { status: 2 }, '/pages/order/order_refuse?type=2&id=7'],
  ['查看物流', { status: 2 }, '/pages/order/order_logistics?id=7'],
  ['查看物流', { status: 5, refund_status: 3 }, '/pages/order/order_logistics?type=2&id=7'],
  ['去评价', { status: 30 }, '/pages/order/order_evaluation?id=7'],
  ['[aria-label=首页]', {}, '/pages/index/index'],
])('"%s" of an order with %j opens %s', async (button, state, opened) => {
  const page = await openPage('/pages/order/order_list', {
    answers: { 'order/index': { lists: [{ id: 7, order_no: 'N7', num: 1, pay_amount: '1.00', ...state }] } },
    pages: { ...emptyPages, './pages/order/order_list.vue': () => import('./order_list.vue') },
  })
  await page.tap(button)
  expect(page.stack().at(-1)).toBe(opened)
})

test('back from an order, the list shows the order’s new state', async () => {
  let status_name = '待付款'
  const page = await openPage('/pages/order/order_list', {
    answers: {
      'order/index': () => ({ lists: [{ id: 7, status: 0, status_name, num: 1, pay_amount: '1.00' }] }),
    },
    pages: { ...emptyPages, './pages/order/order_list.vue': () => import('./order_list.vue') },
  })
  await page.tap('去支付')
  // The state changes while the order's page covers the list, so the new words can appear only if
  // the list loads again on return.
  status_name = '待发货'
  back()
  await page.settle()
  expect(page.text()).toContain('待发货')
})
