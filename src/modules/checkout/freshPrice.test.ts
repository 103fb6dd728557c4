/*
 * Checks that the pay buttons renew an old price before they order. A page opens with faked
 * answers, the fake clock moves past the 10 seconds for which `isPriceCurrent` relies on a price,
 * and the button is tapped. The first test changes the price in between and counts the orders, the
 * second leaves the page while the renewal hangs.
 */
import { expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

/**
 * Drops with each preview, so two answers differ even if their price is the same.
 */
let stock = 99

const previewAt = (price: string) => ({
  info: {
    inventory_num: stock--,
    total_price: price,
    final_price: price,
    freight_price: '0.00',
    promotion_money: '0.00',
    coupon_money: '0.00',
    vip_status: 0,
    vip_money: '0.00',
    mc_ids: '',
    deduction_price: '5.00',
    integral: 500,
    deduction_score: 500,
    member_money: '200.00',
    save_money: '0.00',
  },
  lists: [],
  address: { id: 2, name: '小林', mobile: '13800138000' },
})

const memberships = (price: string) => ({
  info: { member_money: '0.00' },
  lists: [30, 365].map(day_num => ({ id: day_num, name: `${day_num}天`, price, day_num, act_status: 0 })),
})

/** The tests start at noon: if a new day began during a test, the pages would load their data again. */
const noon = new Date().setHours(12)

// With points switched on, 5.00 comes off: 19.90 shows as 14.90, and 30.00 as 25.00. The
// membership page is expected to show the full price.
test.each([
  ['course_purchase/purchase?id=1', 'course/payment', previewAt, '立即付款', '14.90', '25.00'],
  ['point/purchase?id=1', 'material/payment', previewAt, '去支付', '14.90', '25.00'],
  ['goods/purchase?id=501', 'product/payment', previewAt, '去付款', '14.90', '25.00'],
  ['tabbar/member/openVip', 'card/vip', memberships, '.van-button--primary', '19.90', '30.00'],
])(
  '%s: a price that has changed meanwhile is shown before anything is ordered',
  async (url, path, at, button, before, after) => {
    vi.useFakeTimers({ now: noon })
    let price = '19.90'
    const page = await openPage(`/pages/${url}`, {
      answers: { [path]: () => at(price), 'order/index': { lists: [] } },
    })
    const { root, tap, text, toast, sent, settle } = page
    const orders = () => page.requests.filter(({ path }) => /action|\/order_/.test(path)).length
    if (root.querySelector('.points')) await tap('.points')
    expect(text()).toContain(before)

    vi.advanceTimersByTime(11_000)
    price = '30.00'
    await tap(button)
    expect([orders(), toast()]).toEqual([0, '价格已更新，请确认后再支付'])
    expect(text()).toContain(after)
    // The endpoint with the membership prices also tells the last day of the user's membership. The app requests this
    // day separately, to see later whether a payment has moved it.
    expect(sent(path)).toHaveLength(path === 'card/vip' ? 3 : 2)

    // The price is out of date again, but the renewed one is still 30.00, so this tap orders.
    vi.advanceTimersByTime(11_000)
    await tap(button)
    await settle()
    expect(orders()).toBe(1)
  },
)

test.each([
  ['course_purchase/purchase?id=1', '立即付款'],
  ['goods/purchase?id=501', '去付款'],
])('%s: a user who leaves while the price is renewed orders nothing', async (url, button) => {
  vi.useFakeTimers({ now: noon })
  let isSilent = false
  // Once silent, the renewal never settles. `isPriceCurrent` then stops waiting and accepts the
  // unchanged price, so an order could still follow after the user has left.
  const preview = () => (isSilent ? new Promise(() => {}) : previewAt('19.90'))
  const page = await openPage('/pages/welfare/welfare', {
    answers: { 'course/payment': preview, 'product/payment': preview },
  })
  push(`/pages/${url}`)
  await page.settle()
  vi.advanceTimersByTime(11_000)
  isSilent = true
  await page.tap(button)
  back()
  await vi.advanceTimersByTimeAsync(5000)
  await page.settle()
  expect(page.sent('payment_action')).toEqual([])
})
