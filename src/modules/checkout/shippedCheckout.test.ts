/*
 * Opens the cart and points checkouts with fixed answers, and follows one order through each: the
 * price requests, the texts on screen, the fields of the order and the page for payment. Both
 * cases share one set of data and differ in their endpoints, extra fields and use of the balance.
 */
import { expect, test, vi } from 'vitest'
import { openPage } from '../../../tests/openPage'

const address = {
  id: 5,
  name: '林晓雨',
  mobile: '13800138000',
  province: '江苏省',
  city: '南京市',
  district: '鼓楼区',
  address: '中山北路 321 号',
}
const line = {
  cover_img: '/a.png',
  title: '名牌扣',
  spec_name: '刻字款',
  num: 2,
  score: 100,
  price: '20.00',
  original_price: '29.90',
  promotion_money: '3.00',
}
/**
 * The fields of the goods stand both here and in `lists`, so one answer serves both checkouts. The
 * totals are for two pieces: 2 × 20.00 = 40.00 and 2 × 100 = 200 points.
 */
const info = {
  ...line,
  total_price: '40.00',
  final_price: '38.00',
  final_score: 200,
  freight_price: '8.00',
  coupon_money: '10.00',
  mc_ids: '4,5',
  deduction_price: '5.00',
  integral: 900,
  deduction_score: 500,
  member_money: '50.00',
  exchange_desc: '<p>100积分抵1元</p>',
  coin_rule: '<p>余额只抵整元</p>',
}

test.each([
  ['cart', 'cart_order', 'cart_action', { ids: '61,63' }, {}, false],
  [
    'integral',
    'direct',
    'direct_action',
    { id: '9', spec_id: '92', num: '2' },
    { mid: '7', coin_num: '' },
    true,
  ],
])(
  '%s: the order is what its checkout shows, with the points and the message of its buyer',
  async (folder, preview, action, chosen, more, takesBalance) => {
    const page = await openPage(`/pages/${folder}/purchase?${new URLSearchParams(chosen)}&pid=7`, {
      storage: { app_select_address: address },
      answers: {
        [`integral/${preview}`]: { info, lists: [line], coupons: [{ id: 4, name: '新人礼' }], address },
        [`integral/${action}`]: { order_id: 90, type: 1 },
      },
    })
    // The first request goes out without an address. Then the picked one is taken from storage and
    // the price is asked again for it. `pid` isn't part of either request.
    expect(page.sent(preview).map(({ fields }) => fields)).toEqual([chosen, { ...chosen, address_id: '5' }])
    for (const shown of [
      '江苏省 南京市 鼓楼区中山北路 321 号林晓雨 13800138000',
      '规格：刻字款100积分+20.00元￥29.90x2促销立减-￥3.00',
      '运费￥8.00促销立减-￥3.00',
      '-￥10.00',
      '当前有900积分，可使用500积分',
      '200积分+38.00元',
    ])
      expect(page.text()).toContain(shown)
    expect(page.find('img[src="/a.png"]')).toBeDefined()
    expect(page.text().includes('当前可用余额：50.00')).toBe(takesBalance)

    await page.tap('已选推荐优惠')
    expect(page.text()).toMatch(/使用优惠券1张，共抵扣￥10\.00.*新人礼/)

    const rule = takesBalance ? '余额只抵整元' : '100积分抵1元'
    await page.tap(takesBalance ? '余额抵扣' : '积分抵扣：5.00元')
    expect(page.text()).toContain(rule)
    await page.tap('确定')
    await vi.waitFor(() => expect(page.find(rule)).toBeUndefined())

    await page.tap('.points')
    // Using points takes `deduction_price` off the final price: 38.00 − 5.00 = 33.00.
    expect(page.text()).toContain('积分+33.00元')
    await page.type('textarea', '请包好')
    await page.tap('去付款')
    // `mc_ids` is passed on as the server sent it, not built from the coupons shown, which include
    // only id 4.
    expect(page.sent(action).map(({ fields }) => fields)).toEqual([
      { ...chosen, ...more, address_id: 5, mc_ids: '4,5', type: 1, remark: '请包好', same_id: 0 },
    ])
    // The payment page replaces the checkout, so going back can't lead to an order already placed.
    await vi.waitFor(() => expect(page.stack()).toEqual(['/pages/integral/pay?order_id=90']))
  },
)
