/*
 * Checks that what the user sees on the purchase page is what gets ordered. Most tests use
 * `previewFor` as the server's price and read the orders sent through `orders`, holding back or
 * failing answers to catch the page between two states. The price depends on the address, so a new
 * address makes the page ask again before it may order. The last table runs against the sample
 * server instead and compares the price with the one on the payment page.
 */
import { expect, test, vi } from 'vitest'
import { paidPage } from '@/modules/checkout/goodsPayment'
import { back } from '@/runtime/stack'
import { createSampleServer } from '../../../server/sampleServer'
import { held } from '../../../tests/held'
import { openPage, type SentRequest } from '../../../tests/openPage'

const address = {
  id: 1,
  name: '林晓雨',
  mobile: '13800138000',
  province: '江苏省',
  city: '南京市',
  district: '鼓楼区',
  address: '中山北路 321 号',
  type: 1,
}
const other = { ...address, id: 2, city: '杭州市' }
const line = { id: 11, cover_img: '', title: '掌中宝', inventory_num: 8, price: '30.00', num: 5 }

/** The server's price for an order. Delivery to the address `other` costs 10 yuan, to `address` nothing. */
const previewFor = ({ fields }: SentRequest) => ({
  info: {
    final_price: Number(fields.address_id) === 2 ? '40.00' : '30.00',
    freight_price: Number(fields.address_id) === 2 ? '10.00' : '0.00',
    deduction_price: '5.00',
    deduction_score: 500,
    integral: 500,
    member_money: '50.00',
    save_money: '2.00',
    coupon_money: '0.00',
    mc_ids: '7,8',
  },
  lists: [line, { ...line, id: 12, price: '5.00' }],
  address: Number(fields.address_id) === 2 ? other : address,
})

/**
 * With type 1 there is still something to pay, so the payment page follows. A later test answers
 * with type 2, where nothing is left to pay.
 */
const placed = { order_id: 90, type: 1 }

/**
 * `picked` is in storage before the page opens, as if the user had chosen that address earlier.
 */
function open(
  answers: Record<string, unknown> = {},
  { query = 'id=11', picked = undefined as unknown } = {},
) {
  return openPage(`/pages/goods/purchase?${query}`, {
    storage: picked ? { app_select_address: picked } : {},
    answers: {
      'product/payment': previewFor,
      'product/payment_action': placed,
      'center/address': { lists: [address, other] },
      ...answers,
    },
  })
}

const orders = ({ sent }: Awaited<ReturnType<typeof open>>) =>
  sent('payment_action').map(({ fields }) => fields)

test('nothing can be ordered before the price for the chosen address has arrived, and late prices for other addresses are ignored', async () => {
  // Collects one release function per price request, in the order of asking.
  const answers: (() => void)[] = []
  const page = await open(
    { 'product/payment': (asked: SentRequest) => new Promise(r => answers.push(() => r(previewFor(asked)))) },
    { picked: other },
  )
  const { tap, text, settle, stack } = page
  // The page asks at once without an address, then again for the picked one.
  expect(page.sent('product/payment').map(({ fields }) => fields.address_id)).toEqual([undefined, '2'])
  // The newer answer comes first. The older one, for the address in Nanjing, must not replace it
  // afterwards.
  answers[1]!()
  await settle()
  answers[0]!()
  await settle()
  expect(text()).toContain('杭州市')
  expect(text()).toContain('运费￥10.00')

  await tap('.address')
  await tap('江苏省 南京市 鼓楼区 中山北路 321 号')
  expect(text()).toContain('南京市')
  expect(text()).toContain('运费￥--')
  // The price for the new address is still on its way, so this tap must not order.
  await tap('去付款')
  expect(orders(page)).toEqual([])
  answers[2]!()
  await settle()
  expect(text()).toContain('运费￥0.00')
  // The coupons named in the last price, `mc_ids`, go along with the question for the new address.
  expect(page.sent('product/payment')[2]!.fields).toEqual({ id: '11', address_id: '1', mc_ids: '7,8' })
  await tap('去付款')
  expect(orders(page)).toMatchObject([{ address_id: 1, mc_ids: '7,8' }])
  // Gives the page one turn of the event loop to move on after the server's confirmation.
  await new Promise(resolve => setTimeout(resolve))
  // The payment page replaces this one, so going back doesn't return to an order already placed.
  expect(stack()).toEqual(['/pages/goods/pay?order_id=90'])
})

test('if the price couldn’t be loaded, the first tap on "去付款" only loads the price, and the next tap orders', async () => {
  // Read at each request, so the test can cut the connection and restore it while the page is
  // open.
  let preview: unknown = previewFor
  const page = await open({
    'product/payment': (asked: SentRequest) => (preview === previewFor ? previewFor(asked) : preview),
  })
  const { tap, text } = page
  await tap('.points')
  preview = 'offline'
  await tap('.address')
  await tap('江苏省 杭州市 鼓楼区 中山北路 321 号')
  await tap('确定')
  expect(text()).toContain('杭州市')
  expect(text()).toContain('￥--')
  preview = previewFor
  // Ordering at once would charge a price the user has never seen. The tap only brings the 40 yuan
  // on screen.
  await tap('去付款')
  expect(orders(page)).toEqual([])
  expect(text()).toContain('￥40.00')
  await tap('去付款')
  // Type 0 means without points: they were switched on above, but a newly loaded price switches
  // them off again.
  expect(orders(page)).toMatchObject([{ address_id: 2, type: 0 }])
})

test.each([
  ['a refusal', { code: 0, msg: '库存不足' }],
  ['a dead network', 'offline'],
])('many taps make one order; after %s, a tap orders the same again', async (_, failure) => {
  // `held` keeps each order waiting until `next` supplies its answer.
  const payment = held()
  const page = await open({ 'product/payment_action': payment.answer })
  const { tap, type, text, settle, root } = page
  await tap('.points')
  await tap('.balance')
  await type('input.amount', '20')
  expect(root.querySelectorAll('.van-switch--on')).toHaveLength(2)
  await type('textarea', '请包好')
  await tap('去付款')
  // The first order is still unanswered, so this tap sends nothing. Together with the tap after
  // the failure, that makes the two orders expected below.
  await tap('去付款')
  expect(root.querySelector('textarea')!.closest('fieldset')!.disabled).toBe(true)
  payment.next(failure)
  await settle()
  // Points take 5 yuan and the balance 20, which leaves 30 - 5 - 20 = 5 to pay. With the 2 yuan in
  // `save_money`, the user saves 27. The failure has changed none of the entries.
  expect(text()).toContain('共省27.00元￥5.00')
  await tap('去付款')
  const order = {
    mid: '',
    id: '11',
    spec_id: '',
    address_id: 1,
    purchase_ids: '',
    type: 1,
    remark: '请包好',
    mc_ids: '7,8',
    same_id: 0,
    coin_num: 20,
  }
  expect(orders(page)).toEqual([order, order])

  // If the user leaves the page before the server has confirmed the order, the payment page doesn't open.
  back()
  await settle()
  const left = page.stack()
  // Answers the second order, which was still waiting when the user left.
  payment.next(placed)
  await new Promise(resolve => setTimeout(resolve))
  expect(page.stack()).toEqual(left)
})

test('an order that is fully paid by deductions, like points, skips the payment page', async () => {
  const page = await open({ 'product/payment_action': { order_id: '91', type: '2' } })
  await page.tap('去付款')
  await new Promise(resolve => setTimeout(resolve))
  expect(page.stack()).toEqual([`${paidPage}?order_id=91`])
  await page.settle()
  // The lookahead makes sure that no further mention of paying follows the thanks.
  expect(page.text()).toMatch(/支付成功！感谢你的购买(?!.*支付)/)
})

// All four forms count as no address, including an object whose id is '0'.
test.each([null, [], {}, { id: '0' }])('without an address (%j) nothing is ordered', async none => {
  const page = await open({
    'product/payment': (asked: SentRequest) => ({ ...previewFor(asked), address: none }),
  })
  await page.tap('去付款')
  expect(page.toast()).toBe('请先选择地址再试！')
  expect(orders(page)).toEqual([])
  expect(page.text()).toContain('添加收货地址')
})

test('the price stays on screen after a look at the address book, and is loaded again if an address was changed there', async () => {
  // The address the server knows, read anew for each price, so setting it stands for a change made
  // in the address book.
  let known: object | null = null
  const page = await open({
    'product/payment': (asked: SentRequest) => ({ ...previewFor(asked), address: known }),
    'center/address': { lists: [{ ...address, type: 0 }] },
    'center/address_default': {},
  })
  const { tap, text, settle } = page
  await tap('.points')
  await tap('添加收货地址')
  back()
  await settle()
  // 30 - 5 = 25 with points on. A reload would have switched them off and shown 30, so this price
  // was kept.
  expect(text()).toContain('￥25.00去付款')

  await tap('添加收货地址')
  known = address
  await tap('设为默认')
  back()
  await settle()
  // Now 30 proves the reload, which switched the points off.
  expect(text()).toContain('￥30.00去付款')

  await tap('.address')
  // Same id, different street: comparing ids alone would miss this change.
  known = { ...address, address: '中山北路 5 号' }
  await tap('设为默认')
  back()
  await settle()
  expect(text()).toContain('中山北路 5 号')

  await tap('.address')
  back()
  await settle()
  expect(text()).toContain('中山北路 5 号')
})

test('only product 4 can be ordered in several pieces, a change of address keeps their number, and the balance doesn’t pay for freight', async () => {
  const page = await open({}, { query: 'id=4&ids=1,2&spec_id=41&pid=9&sce=x' })
  const { tap, type, toast, text, find } = page
  const field = () => (find('.quantity input') as HTMLInputElement).value
  const typed: string[] = []
  // Zero becomes 1 and letters are dropped, but an empty field stays empty so that the user can
  // type a new number.
  for (const digits of ['0', '1a2', '']) {
    await type('.quantity input', digits)
    typed.push(field())
  }
  expect(typed).toEqual(['1', '12', ''])
  await type('.quantity input', '2')
  // 2 becomes 3, the number that must survive the change of address.
  await tap('[aria-label=增加]')
  await tap('.address')
  await tap('江苏省 杭州市 鼓楼区 中山北路 321 号')
  await tap('.balance')
  // The balance may cover 40 - 10 = 30 yuan, the price without freight. So 31 is refused and the
  // field is emptied, while 30 leaves exactly the freight to pay.
  await type('input.amount', '31')
  expect(toast()).toBe('抵扣金额必须大于等于1并且不能大于商品金额')
  await vi.waitFor(() => expect(find('input.amount')).toHaveProperty('value', ''))
  await type('input.amount', '30')
  expect(text()).toContain('实物商品掌中宝￥30.00元x3')
  expect(text()).toContain('商品价格￥35.00')
  expect(text()).toContain('￥10.00去付款')
  await tap('去付款')
  expect(orders(page)).toMatchObject([
    { num: 3, coin_num: 30, purchase_ids: '1,2', spec_id: '41', mid: '9', sce: 'x' },
  ])
  expect((await open()).text()).not.toContain('购买数量')
})

// The columns are the query, the address id, whether points are used, and the amount from the
// balance, where an empty string means none.
test.each([
  ['id=501&ids=1,3&spec_id=5011', 1, true, 120],
  ['id=501&ids=4&spec_id=5012', 2, true, ''],
  ['id=502&spec_id=5021', 2, false, 28],
  ['id=5032', 2, true, 36],
  ['id=504', 2, true, ''],
  ['id=504', 1, false, ''],
])(
  'the price of %s to address %i, points %s, balance %s, is what the payment page asks for',
  async (query, address_id, points, balance) => {
    const server = await createSampleServer()
    const headers = { authorization: 'sample-user', 'content-type': 'application/json' }
    // The coupons are collected before the page opens, so that they are there when it asks for its
    // first price.
    for (const id of [1, 4, 5])
      await server.request('/mobile/coupon/receive_action', { method: 'POST', headers, body: `{"id":${id}}` })
    const page = await openPage(`/pages/goods/purchase?${query}`, {
      server: server.fetch,
      storage: { app_select_address: { ...address, id: address_id } },
    })
    const price = () => page.root.querySelector('footer .price')?.textContent
    // Waits for a real amount, because the page shows dashes until the price has arrived.
    await vi.waitFor(() => expect(price()).toMatch(/^￥\d+\.\d\d$/))
    if (points) await page.tap('.points')
    if (balance) {
      await page.tap('.balance')
      await page.type('input.amount', String(balance))
    }
    // Read before the tap, since the footer is gone once the payment page opens.
    const due = price()
    await page.tap('去付款')
    await vi.waitFor(() => expect(page.text()).toContain(`需付金额${due}`))
  },
)
