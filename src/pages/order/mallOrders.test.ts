/*
 * Checks how the order pages write a price made of points and money. The first test collects the
 * prices of three pages in the order in which they appear, together with their labels; the second
 * gives the list two orders whose price must show as money alone.
 */
import { expect, test } from 'vitest'
import { createSampleServer } from '../../../server/sampleServer'
import { sampleUser, userRecord } from '../../../server/users'
import { openPage } from '../../../tests/openPage'

test.each([
  ['order_list', /支付：300积分\+5\.00元/g, ['支付：300积分+5.00元']],
  [
    'order_detail?id=80098',
    /(总额：|实付款：|支付 )?300积分\+5\.00元/g,
    ['300积分+5.00元', '总额：300积分+5.00元', '实付款：300积分+5.00元', '支付 300积分+5.00元'],
  ],
  [
    'order_refuse?id=80098&type=1',
    /(金额：)?300积分\+5\.00元/g,
    ['金额：300积分+5.00元', '金额：300积分+5.00元', '300积分+5.00元'],
  ],
])('%s shows the price of a points mall order with its points', async (route, prices, expected) => {
  const { fetch } = await createSampleServer()
  const page = await openPage(`/pages/order/${route}`, { user: userRecord(sampleUser), server: fetch })
  await expect.poll(() => page.text().match(prices)).toEqual(expected)
})

test('an order of the points mall that cost no points shows its price like an order of the other shop', async () => {
  const row = {
    order_no: '1',
    status: 1,
    status_name: '待发货',
    images: ['/a.png'],
    num: 2,
    pay_amount: '29.00',
  }
  // Points need both the type "3" and a score above 0. The first order lacks the score, the second
  // the type.
  const lists = [
    { ...row, id: 1, type: '3', deduction_score: '0' },
    { ...row, id: 2, type: '1', deduction_score: '100' },
  ]
  const page = await openPage('/pages/order/order_list', { answers: { 'order/index': { lists } } })
  expect(page.text()).toMatch(/订单编号：1待发货\s*共2件/)
  expect(page.find('img[src="/a.png"]')).toBeDefined()
  // The match stops at 申, where the text of the next button begins.
  expect(page.text().match(/支付：[^申]+/g)).toEqual(Array(2).fill('支付：￥29.00'))
})
