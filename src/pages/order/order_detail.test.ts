/*
 * Takes the page of one order through payment, cancellation, deletion, delivery and return. `open`
 * merges a test's fields into the order from `answer`, and can replace the server's answer for a
 * path. Where that answer is a function, a test can change the order between two requests, hold an
 * answer back or let the connection fail with 'offline'. Timeouts are faked, so a delayed step
 * runs only when a test moves the clock.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { paidPage } from '@/modules/checkout/goodsPayment'
import { openPage } from '../../../tests/openPage'

beforeEach(() => {
  // Only timeouts are faked. `Date.now()` stays real, and the saved payments further down use it
  // for `begun`.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})

/**
 * By default the order waits for payment: `status` is "0". `id` and `order_id` differ on purpose
 * of the checks, so that a mix-up of 7 and 70 shows. The second product has neither picture nor
 * specification, which the page must cope with.
 */
const answer = (info: object = {}) => ({
  info: { id: '7', order_id: '70', order_no: 'N7', status: '0', type: '2', pay_amount: '18.00', ...info },
  lists: [
    { id: 71, title: '备考手账本', img: '/71.png', spec_name: '横线', unit_price: '18.00', buy_num: 1 },
    { id: 72, title: '便签', unit_price: '2.00', buy_num: 3 },
  ],
  refund: [],
})

/**
 * `answers` is spread last, so a test that passes its own 'order/info' replaces the whole order,
 * and `info` then has no effect.
 */
const open = (query: string, info: object, edition: 'app' | 'web' = 'app', answers: object = {}) =>
  openPage(`/pages/order/order_detail?id=7${query}`, {
    edition,
    answers: { 'order/info': answer(info), 'product/order_pay': { prepay: { nonceStr: 'n' } }, ...answers },
  })

// The link's `pay=1` counts only while the status is "0"; a missing status doesn't count as
// unpaid. Type "3" leads to the payment page of the points mall.
test.each([
  ['asked for by the link', '&pay=1', {}, '/pages/goods/pay?order_id=7'],
  ['of the points mall', '&pay=1', { type: '3' }, '/pages/integral/pay?order_id=7'],
  ['of an order that is paid', '&pay=1', { status: '1' }, undefined],
  ['of a cancelled order', '&pay=1', { status: '4' }, undefined],
  ['of an unknown state', '&pay=1', { status: null }, undefined],
  ['that nobody asked for', '', {}, undefined],
])('in the app, the payment page opens only if it should: a payment %s', async (_, query, info, opened) => {
  const page = await open(query, info)
  // Index 0 is the order page itself, so index 1 is the page opened above it, or undefined if
  // there is none.
  expect(page.stack()[1]).toBe(opened)
  if (!opened) return
  // When the user comes back from the payment page, it doesn't open again by itself, but a tap on the button opens it.
  vi.advanceTimersByTime(300)
  // The order page stays mounted below, so the selector must pick the back button of the topmost
  // page.
  await page.tap('.frame:last-of-type .back')
  await page.settle()
  // One page is left, and the second request shows that the order was loaded again on return.
  expect([page.stack().length, page.sent('order/info').length]).toEqual([1, 2])
  await page.tap('立即支付')
  expect(page.stack()[1]).toBe(opened)
})

test('in WeChat, the order page starts the payment that its link asks for, and two taps start only one more', async () => {
  const page = await open('&pay=1', {}, 'web')
  const posts = () => page.sent('product/order_pay').map(({ fields }) => fields)
  expect(posts()).toEqual([{ order_id: 7 }])
  await page.tap('取消支付')
  expect(page.toast()).toBe('支付失败！')
  await page.tap('立即支付')
  await page.tap('立即支付')
  // The link started the first payment and the first tap the second. The second tap adds none
  // while that payment runs.
  expect(posts()).toHaveLength(2)
  await page.tap('支付成功')
  vi.advanceTimersByTime(0)
  await page.settle()
  // The result page takes the place of the order page, so going back can't reach the order that
  // has just been paid. Its link carries the second id, 70.
  expect(page.stack()).toEqual([`${paidPage}?order_id=70&order_no=N7&price=18.00`])
})

test('after a cancellation the order is loaded again, and its buttons do nothing until then', async () => {
  let status = '0'
  let answerNow = () => {}
  const page = await open('', {}, 'app', {
    'order/info': () =>
      new Promise(resolve => {
        // The first load is answered at once. After the cancellation `status` is "4", so the
        // reload waits until the test calls `answerNow`.
        answerNow = () => resolve(answer({ status }))
        if (status === '0') answerNow()
      }),
    'order/order_cancel': ({ fields }: { fields: object }) => {
      status = '4'
      return fields
    },
  })
  await page.tap('取消订单')
  await page.tap('取消订单')
  await page.tap('确定')
  expect(page.toast()).toBe('订单取消成功！')
  await page.tap('立即支付')
  // Neither the second tap on 取消订单 sent another request, nor did the payment button open a page
  // while the reload was waiting.
  expect([page.stack().length, page.sent('order/order_cancel').length]).toEqual([1, 1])
  answerNow()
  await page.settle()
  expect(page.text()).toContain('已取消')
  await page.tap('删除订单')
  await page.tap('取消')
  expect(page.sent('order/order_del')).toEqual([])
})

test('if a cancelled order can’t be loaded again, the page offers to retry, not to pay', async () => {
  let state: unknown = answer()
  const page = await open('', {}, 'app', { 'order/info': () => state, 'order/order_cancel': null })
  // The cancellation itself succeeds, and only the load after it fails. The old order must not
  // stay on screen, as it would still offer payment.
  state = 'offline'
  await page.tap('取消订单')
  await page.tap('确定')
  // The second tap answers the dialog that follows the failed load.
  await page.tap('确定')
  state = answer({ status: '4' })
  await page.tap('加载失败，点击重试')
  expect(page.text()).toContain('已取消')
  expect(page.text()).not.toContain('加载失败')
})

// The last number is how many requests two attempts send. A refused deletion can be tried again,
// so there are 2; after a successful one the button does nothing, so there is 1.
test.each([
  ['refused', { code: 0, msg: '不能删除' }, '不能删除', 2],
  ['done', null, '订单删除成功！', 1],
])('a deletion that is %s says so, and closes the page if done', async (_, result, said, requests) => {
  const page = await open('', { status: '4' }, 'app', { 'order/order_del': result })
  await page.tap('删除订单')
  await page.tap('确定')
  expect(page.toast()).toBe(said)
  await page.tap('删除订单')
  // After a successful deletion no dialog opens, so there is nothing to confirm.
  if (page.dialog()) await page.tap('确定')
  expect(page.sent('order/order_del')).toHaveLength(requests)
  vi.advanceTimersByTime(1500)
  await page.settle()
  expect(page.top().route === 'pages/order/order_detail').toBe(requests === 2)
})

test.each([{ code: 0, msg: '订单不存在' }, { info: null }])(
  'if the answer to a deletion is lost and the order is then answered by %j, it counts as deleted',
  async none => {
    let state: unknown = answer({ status: '4' })
    const page = await open('', {}, 'app', {
      'order/info': () => state,
      'order/order_del': () => {
        // The server has deleted the order although its reply is lost. The page finds out by
        // asking for the order again, and gets one of the two answers that mean there is none.
        state = none
        return 'offline'
      },
    })
    await page.tap('删除订单')
    await page.tap('确定')
    vi.advanceTimersByTime(0)
    await page.settle()
    // The order page was the only one open, so closing it leads to the home page.
    expect([page.dialog(), page.top().route]).toEqual([undefined, 'pages/index/index'])
  },
)

// The counterpart of the lost reply: here the order can still be loaded, so the deletion can't
// have happened and the error has to show.
test('if a deletion never reached the server, the order stays and the network error shows', async () => {
  const page = await open('', { status: '4' }, 'app', { 'order/order_del': 'offline' })
  await page.tap('删除订单')
  await page.tap('确定')
  vi.advanceTimersByTime(1500)
  await page.settle()
  expect([page.dialog()?.title, page.top().route]).toEqual(['出错啦！', 'pages/order/order_detail'])
})

test.each([
  ['取消订单', '0'],
  ['删除订单', '4'],
])('"%s" is refused while the server may not know of a payment yet', async (button, status) => {
  // A payment kept in storage from an earlier visit. In the state 'reported' the page refuses at
  // once; in the state 'unclear' it first asks the user whether the payment was made.
  const payment = { offers: [['product/order_pay', 7]], order_id: 7, begun: Date.now() }
  const openWith = (state: string) =>
    openPage('/pages/order/order_detail?id=7', {
      storage: { open_payments: [{ ...payment, state }] },
      answers: { 'order/info': answer({ status }) },
    })
  const reported = await openWith('reported')
  await reported.tap(button)
  expect([reported.toast(), reported.dialog()]).toEqual(['已支付，正在确认，请稍候', undefined])

  const { tap, toast, dialog } = await openWith('unclear')
  await tap(button)
  await tap('已支付')
  expect([toast(), dialog()]).toEqual(['已支付，正在确认，请稍候', undefined])
  // The answer 已支付 isn't final: the next tap asks again, and 没有支付 leads on to the usual
  // confirmation, whose title is the button's text.
  await tap(button)
  await tap('没有支付')
  expect(dialog()?.title).toBe(button)
})

test('a second tap doesn’t ask the server about an earlier payment again', async () => {
  let answerNow = () => {}
  const { tap, settle, sent, dialog } = await openPage('/pages/order/order_detail?id=7', {
    storage: {
      open_payments: [
        { offers: [['product/order_pay', 7]], order_id: 7, begun: Date.now(), state: 'unclear' },
      ],
    },
    answers: {
      'order/info': answer(),
      'product/order_pay': () =>
        new Promise(resolve => (answerNow = () => resolve({ info: { pay_status: 0 } }))),
    },
  })
  // Opening the page already sends requests about the saved payment. They are left out of the
  // count below.
  const before = sent('product/order_pay').length
  answerNow()
  await settle()
  await tap('取消订单')
  await tap('取消订单')
  // Two taps lead to one question, as the second comes while the first is unanswered. The
  // `pay_status` of 0 doesn't settle the matter, so the user is asked next.
  expect(sent('product/order_pay').slice(before)).toMatchObject([{ fields: { order_id: '7' } }])
  answerNow()
  await settle()
  await tap('没有支付')
  expect(dialog()?.title).toBe('取消订单')
})

test('an order tells where it goes and what it cost, and its parcel can be followed', async () => {
  const page = await open('', {
    status: '2',
    contact_name: '林晓雨',
    contact_mobile: '13800138000',
    contact_address: '中山北路 321 号',
    remark: '请包好',
    amount: '20.00',
    freight_money: '8.00',
    deduction_money: '4.00',
    coupon_money: '6.00',
    deduction_score: 400,
    create_time: '05-30',
    delivery_time: '06-01',
    evaluation_time: '06-08',
    delivery_name: '顺丰',
    delivery_no: 'SF1',
  })
  // The strings run across neighbouring elements, so they also check the order of the blocks. The
  // sums agree: 20.00 + 8.00 - 4.00 - 6.00 = 18.00.
  for (const shown of [
    '待收货',
    '林晓雨 13800138000中山北路 321 号',
    '顺丰 SF1',
    '订单编号：N7下单时间：05-30发货时间：06-01评价时间：06-08',
    '备考手账本规格：横线￥18.00x1便签￥2.00x3买家留言请包好',
    '商品总额：￥20.00运费：￥8.00积分抵扣金额：-￥4.00商品优惠：-￥6.00支付积分：400实付款：￥18.00',
  ])
    expect(page.text()).toContain(shown)
  expect(page.find('img[src="/71.png"]')).toBeDefined()
  await page.tap('.waybill')
  expect(page.stack().at(-1)).toBe('/pages/order/order_logistics?id=7')
})

test('the shop is reminded to send the order, and a return leads to the form for its parcel number', async () => {
  const page = await open('', { status: '1' })
  await page.tap('提醒发货')
  expect(page.sent('remind_delivery').map(({ fields }) => fields)).toEqual([{ id: 7 }])
  expect(page.text()).toContain('已提醒')

  // With status "5", `refund_status` decides the words: "3" is a return that waits for its parcel
  // number, "0" a refund.
  const { text, tap, stack } = await open('', {}, 'app', {
    'order/info': {
      ...answer({ status: '5', refund_status: '3' }),
      refund: { refund_reason: '发错货', refuse_reason: '已拆封' },
    },
  })
  expect(text()).toMatch(/退货中.*原因：发错货.*被拒原因：已拆封/)
  await tap('退货单号')
  expect(stack().at(-1)).toBe('/pages/order/order_refuse_logistics?id=7')
  expect((await open('', { status: '5', refund_status: '0' })).text()).toContain('退款中')
})
