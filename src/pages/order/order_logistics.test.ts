import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

test('why there is no parcel to follow stands on the page, and nowhere else', async () => {
  const refusal = '暂无物流信息'
  const page = await openPage('/pages/order/order_logistics?id=7', {
    answers: { 'order/order_delivery': { code: 0, msg: refusal } },
  })
  expect([page.text().includes(refusal), page.toast()]).toEqual([true, undefined])
})
