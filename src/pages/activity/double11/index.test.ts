/*
 * Tests the page of the sale: what is locked before a first purchase, how orders and payments
 * follow each other, and when the QR code of a gift appears. Each test opens the page with `open`,
 * which gives it one set of offers and lets the test decide the purchase status and the answer to
 * orders. The results of the payments come from `wechat.payments`, which has to be filled before
 * the taps that pay. Timers are fake, so the tests move the clock to let popups close and the
 * steps after a payment run.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openPage } from '../../../../tests/openPage'
import { insideWechat } from '../../../../tests/wechat'

const wechat = insideWechat()
beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

const course = { id: 1, title: '课程', label: '护理', price: '1.00' }
const choices = [
  { val_id: 11, name: '甲' },
  { val_id: 12, name: '乙' },
]

/**
 * `status` is the user's `ones_status` at the start; a test can change it later through
 * `page.state`. `order` gives the answer to an order. If it is left out or returns undefined, the
 * order succeeds and leads to a payment.
 */
async function open(status: string, order?: () => unknown) {
  const state = { status }
  const action = () => order?.() ?? { order_id: 1, prepay: { package: 'p' } }
  const page = await openPage('/pages/activity/double11/index?sce=s', {
    edition: 'web',
    answers: {
      'act/eleven/index': () => ({
        info: {
          ones_status: state.status,
          er_code: '/qr',
          total_num: 9,
          less_num: 5,
          ones_num: 20,
          ones_less_num: 8,
        },
        pdfs: [
          { type: '1', title: '导图' },
          { type: '2', title: '掌中宝', label: '口袋书' },
        ],
        ones: [course, { ...course, id: 2, items: choices }],
        lists: [{ id: 7, images: [{ label: '热卖', price: '9.90', name: '题集' }] }],
        cards: [3, 4].map(id => ({ id, name: '月卡', price: '58.00', line_price: '88.00' })),
        discounts: [
          { ...course, id: 6, type: 1, title: '题集', label: '护士', dis: '5折', origin_price: '2.00' },
          { ...course, id: 5, type: 1, items: choices },
        ],
        share: { title: '双11' },
      }),
      'act/eleven/one_action': action,
      'act/eleven/vip_action': action,
      'act/eleven/discount_action': action,
    },
  })
  return { ...page, state, sentFields: (path: string) => page.sent(path).map(({ fields }) => fields) }
}

test('the one-yuan courses and the book can only be had after a purchase in the sale', async () => {
  const page = await open('0')
  // Each pattern takes in the text of one kind of offer, with its numbers: of the book and PDF
  // gifts, 5 of 9 are left, of the one-yuan courses 8 of 20.
  for (const words of [
    /总限量9份剩余5份1导图立即领取2掌中宝.*实物口袋书/,
    '热卖售价:￥9.90题集',
    /总限量20份剩余8份售价:¥1.00课程护理/,
    '月卡¥58.00 ¥88.00',
    '5折题集护士售价:2.00双11价:¥1.00',
  ])
    expect(page.text()).toMatch(words)
  await page.tap('.ones button')
  expect(document.body.textContent).toContain('即可解锁一元抢购')
  await vi.advanceTimersByTimeAsync(500)
  const scrollTo = vi.spyOn(page.top().scroller!, 'scrollTo')
  await page.tap('前往购买')
  expect(scrollTo).toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(500)
  expect(page.find('前往购买'), 'closed').toBeUndefined()
  await page.tap('免费领取')
  expect(document.body.textContent).toContain('《考点掌中宝》实物书一本')
  // With the status 0, the taps on a course and on the book only opened explanations. No order
  // reached the server.
  expect(page.sent('one_action')).toHaveLength(0)

  // The page doesn't notice this change by itself, since the server's answer reads the status anew
  // at each request. The first purchase below is cancelled, the second is paid.
  page.state.status = '1'
  wechat.payments = ['cancel', 'ok']
  await page.tap('.materials .grid button')
  expect(page.sentFields('discount_action')).toEqual([{ id: 6, sce: 's' }])
  await page.tap('.card + .card')
  await vi.advanceTimersByTimeAsync(2100)
  await page.settle()
  // The selector `.card + .card` matches the second card, which has the id 4.
  expect(page.sentFields('vip_action')).toEqual([{ id: 4, sce: 's' }])
  await page.tap('免费领取')
  expect(document.body.textContent).toContain('恭喜你获得掌中宝')
})

test('several quick taps make one order; after a cancelled payment, the next tap orders again', async () => {
  let refuses = true
  const page = await open('1', () => (refuses ? { code: 0, msg: '已抢光' } : undefined))
  // Clicks the same button four times without waiting in between, so that the later clicks come
  // before the server has answered the first.
  const hammer = async () => {
    const button = page.find('.ones button')!
    for (let i = 0; i < 4; i++) button.click()
    await page.settle()
  }
  await hammer()
  expect(page.toast()).toBe('已抢光')
  refuses = false
  wechat.payments = ['cancel', 'ok']
  await hammer()
  expect(page.toast()).toBe('取消支付！')
  await hammer()
  expect(page.toast()).toBe('支付成功！')
  await hammer()
  // Sixteen clicks made three orders: one was refused, one was cancelled at the payment, one was
  // paid. The last four clicks, right after the payment, made none.
  expect(page.sentFields('one_action')).toEqual(Array(3).fill({ id: 1, sce: 's' }))

  // Items with `items` can't be ordered at once: the buyer first chooses one of them and confirms
  // it.
  for (const [button, path, id] of [
    ['.ones article:nth-child(2) button', 'one_action', 2],
    ['.materials .grid button:nth-child(2)', 'discount_action', 5],
  ] as const) {
    // Right after a payment, taps are ignored, as the last `hammer` showed. So the clock has to
    // move on before the next order.
    await vi.advanceTimersByTimeAsync(2100)
    await page.settle()
    wechat.payments = ['ok']
    await page.tap(button)
    await vi.advanceTimersByTimeAsync(500)
    await page.tap('乙')
    await page.tap('确认')
    // 乙 has the `val_id` 12. `sce` is empty here, although the address contains `sce=s`: it went
    // along with the orders up to the first paid one, but not with those after it.
    expect(page.sentFields(path).at(-1)).toEqual({ id, val_id: 12, sce: '' })
    await vi.advanceTimersByTimeAsync(500)
    expect(page.find('确认'), 'closed').toBeUndefined()
  }
})

test('a tap on a gift shows its QR code; the next share shows the code once more, later shares don’t', async () => {
  const page = await open('1')
  const isOpen = () => !!page.find('恭喜你获得导图')
  await page.tap('立即领取')
  expect(isOpen()).toBe(true)
  expect(wechat.offered.link).toMatch(/double11\/index\?sce=s$/)
  // The first round expects the code to come back after the share, the second expects it to stay
  // closed. Each round begins with an open popup, which it closes first.
  for (const shows of [true, false]) {
    await page.tap('.van-popup .close')
    await vi.advanceTimersByTimeAsync(500)
    expect(isOpen()).toBe(false)
    wechat.offered.success()
    await page.settle()
    expect(isOpen()).toBe(shows)
    if (!shows) break
    await vi.advanceTimersByTimeAsync(500)
  }
})
