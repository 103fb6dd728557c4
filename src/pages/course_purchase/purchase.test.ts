/*
 * Follows an order from its preview through the payment to the result page. The preview fills the
 * page, 立即付款 creates the order, and the `type` in the answer decides what comes next: 1 brings
 * `prepay` data and starts a payment, 2 counts as paid already. Several tests count the orders
 * sent, since that shows whether the button was really blocked or free. `window.phoneHost` is
 * global, so tests that set it delete it again.
 */
import { expect, test, vi } from 'vitest'
import type { PaymentOutcome } from '@/platform/host'
import { back, replace } from '@/runtime/stack'
import { emptyPages, openPage } from '../../../tests/openPage'

/**
 * The amounts fit together: 129.00 less 29.00 for coupons is 100.00, and points can take off
 * another 5.00.
 */
const info = {
  total_price: '129.00',
  final_price: '100.00',
  promotion_money: '0.00',
  vip_status: 0,
  vip_money: '0.00',
  coupon_money: '29.00',
  mc_ids: '4,5',
  deduction_price: '5.00',
  integral: 500,
  deduction_score: 500,
  member_money: '200.00',
  save_money: '29.00',
  yxb_status: 1,
}
const line = { id: 1, cover_img: '/a.png', title: '题库', price: '129.00', num: 1, promotion_money: '0.00' }
const prepay = { nonceStr: 'n' }

/**
 * Callers vary the answer to the order and the edition; the preview and the result page get the
 * same answers each time.
 */
const open = (action: unknown, edition: 'app' | 'web' = 'app') =>
  openPage('/pages/course_purchase/purchase?id=1&type=1&ids=8,9&pid=3&sce=s', {
    edition,
    answers: {
      'course/payment': { info, lists: [line], coupons: [{ id: 4, name: '新人礼' }] },
      'course/payment_action': action,
      'course/pay_success': { info: { pay_amount: '75.00', order_no: 'N1', type: 0, mobile: '1' } },
    },
  })

test('tapping the pay button again during a payment makes no second order', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { tap, type, sent, text, toast, stack, settle, find } = await open({ order_id: 70, type: 1, prepay })
  expect(sent('course/payment')[0]!.fields).toEqual({ id: '1', purchase_ids: '8,9' })
  expect(text()).toMatch(/题库￥129\.00x1.*-￥29\.00/)
  expect(find('img[src="/a.png"]')).toBeDefined()
  await tap('.points')
  await tap('.balance')
  await type('input', '20')
  // 129.00 - 29.00 (coupons) - 5.00 (points) - 20 (balance) = 75.00, and the three savings add up
  // to 54.00.
  expect(text()).toContain('共省54.00元￥75.00')
  await tap('立即付款')
  // Five seconds pass while the payment is open, so a block that merely times out by then would
  // let a second order through. The taps on the points and on 支付宝支付 must have no effect either, or
  // the total would no longer be 75.00.
  vi.advanceTimersByTime(5000)
  await tap('.points')
  await tap('支付宝支付')
  await tap('立即付款')
  expect(text()).toContain('￥75.00')
  // `mid` is the `pid` of the link, and `mc_ids` comes from the preview.
  expect(sent('payment_action').map(({ fields }) => fields)).toEqual([
    { id: '1', mid: '3', sce: 's', purchase_ids: '8,9', type: 1, pay_type: 1, mc_ids: '4,5', coin_num: 20 },
  ])

  // Cancelling frees the button but keeps what the user entered, so the next order repeats the
  // first one field by field. After a successful payment the button stays blocked.
  await tap('取消支付')
  expect(toast()).toBe('支付失败！')
  expect(text()).toContain('￥75.00')
  await tap('立即付款')
  expect(sent('payment_action')[1]!.fields).toEqual(sent('payment_action')[0]!.fields)
  await tap('支付成功')
  expect(sent('payment/report')[0]!.fields).toEqual({ prepay })
  await tap('立即付款')
  expect(sent('payment_action')).toHaveLength(2)

  // Going back right after the payment must not keep the result page from opening. Once the clock
  // has moved on, it is the only page on the stack.
  back()
  vi.advanceTimersByTime(700)
  await settle()
  expect(stack()).toEqual(['/pages/course_purchase/paySucess?order_id=70'])
  expect(sent('pay_success')[0]!.fields).toEqual({ order_id: '70' })
  expect(text()).toContain('支付金额：￥75.00支付单号：N1')
  expect(find('button[type=submit]'), 'it has their phone number').toBeUndefined()
})

test('leaving the page during a payment and coming back starts no second payment', async () => {
  // Holds the resolve function of the latest payment, so the test decides when and how that
  // payment ends.
  let pay = (_: PaymentOutcome) => {}
  window.phoneHost = { pay: () => new Promise(resolve => (pay = resolve)) }
  const { tap, sent, toast, top, settle } = await open({ order_id: 70, type: 1, prepay })
  const { url } = top()
  await tap('立即付款')
  // Puts a new page with the same url in place of the old one while the payment is open. What
  // blocks the button must therefore outlive the page.
  replace(url)
  await settle()
  await tap('立即付款')
  expect(sent('payment_action')).toHaveLength(1)
  pay('cancelled')
  await settle()
  await tap('立即付款')
  expect(sent('payment_action')).toHaveLength(2)
  replace(url)
  await settle()
  // This payment was started on the page that is gone. The new page must still take in the result,
  // or the next tap would make a third order.
  pay('paid')
  await settle()
  expect(toast()).toBe('支付成功')
  await tap('立即付款')
  expect(sent('payment_action')).toHaveLength(2)
  delete window.phoneHost
})

test.each([
  ['a refusal', { code: 0, msg: '库存不足' }],
  ['a dead network', 'offline'],
])('after %s, another tap orders again', async (_, action) => {
  // Both taps get the same answer. Either way no payment has started, so nothing may keep the
  // button blocked.
  const { tap, sent, stack } = await open(action)
  await tap('立即付款')
  await tap('立即付款')
  expect(sent('payment_action')).toHaveLength(2)
  expect(stack()).toHaveLength(1)
})

test('if the server reports a new order as paid already, no payment service opens', async () => {
  const { tap, toast, root } = await open({ order_id: 71, type: 2 }, 'web')
  expect(root.textContent).not.toContain('支付宝')
  await tap('立即付款')
  expect(toast()).toBe('支付成功！')
})

test('on iPhones one can pay with coins, after a confirmation and without a payment service', async () => {
  window.phoneHost = { system: 'android' }
  expect((await open({})).text()).not.toContain('医学币支付')
  window.phoneHost = { system: 'ios' }
  const { tap, sent, toast } = await open({ order_id: 72, type: 2 })
  // The preset way to pay doesn't work here, so the tap ends in a message. The later check for 0
  // orders covers this tap as well as the cancelled confirmation.
  await tap('立即付款')
  expect(toast()).toBe('当前环境无法支付！')
  await tap('医学币支付')
  await tap('立即付款')
  await tap('取消')
  expect(sent('payment_action')).toHaveLength(0)
  await tap('立即付款')
  await tap('确定')
  delete window.phoneHost
  expect(sent('payment_action').map(({ fields }) => fields.pay_type)).toEqual([2])
  expect(toast()).toBe('支付成功！')
})

test('while the preview of the order can’t be loaded, nothing can be paid; a tap loads it again', async () => {
  // Read anew at each request, so assigning to it changes the next answer.
  let preview: unknown = 'offline'
  const { text, tap, stack } = await openPage('/pages/course_purchase/purchase?id=1', {
    answers: { 'course/payment': () => preview },
  })
  expect(text()).not.toContain('立即付款')
  // A dead network leaves the page open for another try, whereas a refusal by the server closes
  // it.
  expect(stack()).toHaveLength(1)
  preview = { info, lists: [line] }
  await tap('加载失败，点击重试')
  expect(text()).toContain('立即付款')
})

test('a combo is ordered by its id, at its own price and without add-ons', async () => {
  const combo = { name: '双人套餐', sale_price: '129.00', origin_price: '199.00' }
  // The link names add-on 8 on purpose, to show that a combo leaves it out of the order.
  const { tap, text, sent, find } = await openPage(
    '/pages/course_purchase/purchase?id=1&combo_id=6&ids=8&sce=',
    {
      answers: {
        'course/combo': { info, course: { title: '题库', cover_img: '/a.png' }, combo },
        'course/combo_action': { order_id: 70, type: 2 },
      },
    },
  )
  expect(text()).toContain('题库双人套餐￥129.00元 ￥199.00')
  expect(find('img[src="/a.png"]')).toBeDefined()
  await tap('立即付款')
  expect(sent('course/combo')[0]!.fields).toEqual({ id: '1', combo_id: '6' })
  const { fields } = sent('combo_action')[0]!
  expect(fields).toMatchObject({ id: '1', combo_id: '6' })
  expect(fields, 'add-ons have no part in its price').not.toHaveProperty('purchase_ids')
})

test('members get the member discount; others see how much membership would save', async () => {
  // Takes the place of the outer `open` within this test. Members and others get the same amounts
  // and differ only in `vip_status`.
  const open = (vip_status: number) =>
    openPage('/pages/course_purchase/purchase?id=1', {
      answers: {
        'course/payment': {
          info: { ...info, promotion_money: '8.00', vip_status, vip_money: '12.00' },
          lists: [
            { ...line, promotion_money: '8.00' },
            { ...line, id: 8 },
          ],
          rights: ['题库免费'],
        },
      },
    })
  const member = await open(1)
  // The discount of 8.00 shows twice: at the first item and in the summary.
  expect(member.text()).toMatch(/x1促销立减-￥8\.00.*促销立减-￥8\.00会员优惠-￥12\.00.*2件商品/)
  expect(member.text()).not.toContain('开通会员')
  const { text, tap, top, find, settle } = await open(0)
  expect(text()).not.toContain('会员优惠')
  expect(text()).toContain('此单额外可省 12.00元')
  await tap('立即开通')
  expect(text()).toContain('题库免费')
  // Counts only amounts with a currency sign, of either width, so 此单额外可省 12.00元 is not among the
  // three.
  expect(text().match(/[¥￥]12\.00/g)).toHaveLength(3)
  await tap('开通会员 本单立省12.00元')
  expect(top().route).toBe('pages/tabbar/member/openVip')
  back()
  await settle()
  // Repeats the check until the sheet is gone, which may be a little after the return.
  await vi.waitFor(() => expect(find('题库免费')).toBeUndefined())
})

test('the user must enter a phone number before studying, but only if the course needs it', async () => {
  // The first submission is refused, the second accepted with an answer that has no data.
  const replies: unknown[] = [{ code: 0, msg: '号码有误' }, null]
  const open = (type: number) =>
    openPage('/pages/course_purchase/paySucess?order_id=70', {
      answers: {
        'course/pay_success': { info: { pay_amount: '75.00', order_no: 'N1', type, mobile: '' } },
        'scene/exclusive_mobile': () => replies.shift(),
      },
      pages: { ...emptyPages, './pages/course_purchase/paySucess.vue': () => import('./paySucess.vue') },
    })
  const { tap, type, sent, stack } = await open(0)
  await type('input', '13900139000')
  await tap('button[type=submit]')
  await tap('立即学习')
  expect(stack()).toHaveLength(1)
  await tap('button[type=submit]')
  expect(sent('exclusive_mobile').map(({ method, fields }) => ({ method, ...fields }))).toEqual(
    Array(2).fill({ method: 'POST', mobile: '13900139000' }),
  )
  await tap('立即学习')
  expect(stack()).toEqual(['/pages/me/learn'])

  // `mobile` is empty here too, but type 1 doesn't need it, so the first tap leads on.
  const other = await open(1)
  await other.tap('立即学习')
  expect(other.stack()).toEqual(['/pages/me/learn'])
})

test('if the server refuses to sell the course, its reason shows and the page closes', async () => {
  vi.useFakeTimers()
  const { toast, stack, settle } = await openPage('/pages/course_purchase/purchase?id=1', {
    answers: { 'course/payment': { code: 0, msg: '您已购买该课程' } },
  })
  expect(toast()).toBe('您已购买该课程')
  // The reason shows before the page closes, so the clock has to move on. The order page is alone
  // on the stack, and closing it therefore ends on the home page.
  await vi.advanceTimersByTimeAsync(1500)
  await settle()
  expect(stack()).toEqual(['/pages/index/index'])
})
