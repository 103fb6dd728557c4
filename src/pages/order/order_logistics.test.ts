/*
 * Opens the parcel page and the page for sending goods back, while the `answers` of each test play
 * the server. An answer is a fixed value or a function that is called for the request. The tests
 * tap and type as a user would, then compare the page's text, its toast and the requests it sent.
 */
import { expect, test, vi } from 'vitest'
import { openPage, type SentRequest } from '../../../tests/openPage'

test('the server’s reason why there is no parcel shows on the page, not in a toast', async () => {
  const refusal = '暂无物流信息'
  const page = await openPage('/pages/order/order_logistics?id=7', {
    answers: { 'order/order_delivery': { code: 0, msg: refusal } },
  })
  expect([page.text().includes(refusal), page.toast()]).toEqual([true, undefined])
})

// The answer repeats the id and type it was asked for, so the expected number shows what the page
// sent. A link without a type asks for type 1: `?id=7` gives 7的1号.
test.each([
  ['?id=7', '顺丰运单编号：7的1号'],
  ['?type=2&id=7', '顺丰运单编号：7的2号'],
])('%s shows the way of its own parcel', async (query, number) => {
  const page = await openPage(`/pages/order/order_logistics${query}`, {
    answers: {
      'order/order_delivery': ({ fields: { id, type } }: SentRequest) => ({
        info: { delivery_name: '顺丰', delivery_no: `${id}的${type}号` },
        lists: [{ time: '06-01', context: '已签收' }],
      }),
    },
  })
  expect(page.text()).toContain(number)
  expect(page.text()).toContain('已签收06-01')
})

test('the user hands in the parcel number and carrier of returned goods', async () => {
  // The first submission gets the refusal, the second gets null, which counts as success.
  const replies = [{ code: 0, msg: '单号有误' }, null]
  const page = await openPage('/pages/order/order_refuse_logistics?id=7', {
    answers: {
      'order/delivery': {
        info: { refund_name: '仓库', refund_phone: '025', refund_address: '中山北路 321 号' },
        lists: [
          { id: 1, name: '顺丰', code: 'SF' },
          { id: 2, name: '圆通', code: 'YTO' },
        ],
      },
      'order/refund_no': () => replies.shift(),
    },
  })
  expect(page.text()).toContain('仓库收货电话：025收货地址：中山北路 321 号')
  await page.type('.form input', 'Y88')
  await page.tap('请选择')
  await page.tap('圆通')
  await page.tap('确认')
  await vi.waitFor(() => expect(page.find('确认')).toBeUndefined())
  await page.tap('提交')
  expect(page.toast()).toBe('单号有误')
  await page.tap('提交')
  // The form keeps its values after the refusal, so both requests carry the same fields.
  expect(page.sent('order/refund_no').map(({ method, fields }) => ({ method, ...fields }))).toMatchObject(
    Array(2).fill({ method: 'POST', id: '7', refund_no: 'Y88', refund_code: 'YTO' }),
  )
  await page.tap('返回上一页')
  expect(page.stack()).toEqual(['/pages/index/index'])
})
