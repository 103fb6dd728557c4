/*
 * Plays whole purchases through real pages, on a fake clock, with a scripted server and a scripted
 * payment service, to check that a made payment gets noticed and isn't taken a second time. A test
 * usually opens a page with `open`, taps the pay button, lets the user return with `comeBack`, and
 * then compares toast, dialog, page stack and number of orders. Two variables steer what the app
 * hears: `server` decides how `course/info` answers by default, and `handed` holds the payments
 * whose answers the test can give, at once, late or not at all. Both may change in the middle of a
 * test, so the order of the steps matters.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useBridge } from '@/modules/webpages/useBridge'
import type { PaymentOutcome } from '@/platform/host'
import { hideToast } from '@/runtime/feedback'
import { back, push, relaunch } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { learnServerTime } from '@/utils/clock'
import { openPage, type SentRequest } from '../../../tests/openPage'
import { type Offer, ownedOf } from './offers'
import { wechatPay } from './payMethods'
import { afterPayment, pay } from './payment'

/** The payments that the app has handed to the payment service. `answer` sends the service's answer to the app. */
let handed: { prepay: unknown; answer: (outcome: PaymentOutcome) => void }[]
/** Whether the server knows that the user has paid, or can't be reached. */
let server: 'knows' | "doesn't know" | 'is gone'

// Each test starts with a server that hasn't heard of any payment. The fake timers have to be in
// place before a page opens, because the tests skip delays of up to 400 seconds.
beforeEach(() => {
  vi.useFakeTimers()
  handed = []
  server = "doesn't know"
  window.phoneHost = {
    system: 'ios',
    // The promise stays open until a test calls `answer`. A test that never does so plays a
    // payment service that stays silent.
    pay: (_, prepay) => new Promise(answer => handed.push({ prepay, answer })),
  }
})
afterEach(() => {
  delete window.phoneHost
  vi.useRealTimers()
})

/** The user is asked this while it isn't known whether their last payment was made. */
const question = '上次的支付还没有确认。如已扣款，请选“已支付”。'

const checkout = '/pages/course_purchase/purchase?id=7'
/**
 * The number 1 is that of the first order, since `open` counts from 1. Tests that order twice and
 * still expect this address thus also check that the first payment is the one that went through.
 */
const success = '/pages/course_purchase/paySucess?order_id=1'
const info = {
  total_price: '9.00',
  final_price: '9.00',
  save_money: '0.00',
  coupon_money: '0.00',
  mc_ids: '',
  vip_money: '0.00',
}

/**
 * Opens a page as if the app had just been started. `answers` is spread last, so a test can
 * replace any default. Neither `server` nor `handed` is reset here, so a test that opens two pages
 * carries both over.
 */
async function open(url: string, answers: object = {}) {
  let orders = 0
  // The `type` 1 says that the price is still to be paid. The text in `prepay` differs for each
  // order, so `handed` shows which order has reached the payment service.
  const order = () => ({ order_id: ++orders, type: 1, prepay: `order ${orders}` })
  const page = await openPage(url, {
    answers: {
      'course/payment': { info },
      'course/payment_action': order,
      'course/single_action': order,
      'course/remaining_action': order,
      'card/card_action': order,
      'course/info': () =>
        ({
          knows: { info: { buy_status: 1, forever_status: 1 } },
          "doesn't know": { info: { buy_status: 0 } },
          'is gone': 'offline',
        })[server],
      // The real server sends this for unpaid orders, too. So it is no sign that the order is paid.
      'course/pay_success': { info: { pay_amount: '9.00', order_no: 'N1', type: 1 } },
      ...answers,
    },
  })
  // Moving the clock alone isn't enough: `settle` then lets the page finish what the timers have
  // set off, before a test looks at it.
  const pass = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms)
    await page.settle()
  }
  return {
    ...page,
    pass,
    // Counts requests by the end of their path, whether or not the server accepted them. The
    // payment of a goods order goes to `product/order_pay` and isn't included.
    ordered: () => page.requests.filter(({ path }) => path.endsWith('_action')).length,
    async comeBack(answer?: PaymentOutcome) {
      // The return is announced first and the answer, if there is one, follows in the same run,
      // for the latest payment only. The second that passes afterwards gives the app time to ask
      // the server when the phone has said nothing.
      document.dispatchEvent(new Event('visibilitychange'))
      if (answer) handed.at(-1)!.answer(answer)
      await pass(1000)
    },
  }
}

test.each([
  ['knows', undefined, 'goes on', undefined],
  ["doesn't know", undefined, 'is free', undefined],
  ['is gone', undefined, 'is free', undefined],
  ["doesn't know", 'cancelled', 'is free', '支付失败！'],
  ["doesn't know", 'paid', 'goes on', '支付成功'],
] as const)(
  'back from paying, the user sees the success page or can pay again: the server %s, the phone says %s',
  async (state, answer, then, said) => {
    const page = await open(checkout)
    await page.tap('立即付款')
    // The server's state changes only after the order is sent. If it were set before the page
    // opens, the checkout could find the course already owned and there would be nothing to pay.
    server = state
    await page.comeBack(answer)
    if (said) expect(page.toast()).toBe(said)
    // The toast is read before this wait and the page stack after it, because `afterPayment` shows
    // the success message for a while before it runs the next step.
    await page.pass(700)
    expect(page.stack()).toEqual([then === 'goes on' ? success : checkout])
    if (then === 'goes on') return
    // As long as it is unclear whether the first payment was made, the app asks, even if another way to pay is chosen.
    await page.tap('支付宝支付')
    await page.tap('立即付款')
    // With no answer, the first payment stays open: the question appears and the count stays at 1
    // until the user taps “没有支付”. After a cancelled payment, `collect` has forgotten it, so the
    // same tap orders at once and the count is 2.
    expect(page.dialog()?.text).toBe(answer ? undefined : question)
    expect(page.ordered()).toBe(answer ? 2 : 1)
    if (!answer) await page.tap('没有支付')
    expect(handed.map(({ prepay }) => prepay)).toEqual(['order 1', 'order 2'])
  },
)

const plan = { id: 3, name: '月卡', price: '28.00', day_num: 30 }

test.each([
  ['a course', checkout, ['立即付款'], '支付失败！'],
  ['an article', '/pages/point/purchase?id=7', ['去支付'], '支付失败！'],
  ['a membership', '/pages/tabbar/member/openVip', ['.van-button--block'], '支付失败！'],
  ['an order of goods', '/pages/goods/pay?order_id=7', ['确认支付'], '支付失败！'],
  ['a course that points pay whole', checkout, ['.points', '立即付款'], undefined],
])('%s: without payment data from the server, no payment service opens', async (_, url, taps, said) => {
  // The points take off 9.00 from a price of 9.00, so nothing is left to pay in the row that uses
  // them. `pay` then needs no payment service and shows no failure, which is why that row expects
  // no toast. In the other rows the price stays above 0 and the missing `prepay` leads to “支付失败！”.
  const preview = { info: { ...info, deduction_price: '9.00', integral: 900 } }
  const unpaid = { info: { pay_amount: '9.00', create_time: Date.now() / 1000, pay_status: 0 } }
  const page = await open(url, {
    'course/payment': preview,
    'course/payment_action': {},
    'material/payment': preview,
    'material/payment_action': {},
    'card/vip': { info: { member_money: 0 }, lists: [plan] },
    'card/card_action': {},
    'product/order_pay': ({ method }: SentRequest) => (method === 'POST' ? {} : unpaid),
  })
  for (const target of taps) await page.tap(target)
  expect([page.toast(), handed]).toEqual([said, []])
})

test('a user who wrongly says that they haven’t paid can pay again until the server knows of the payment', async () => {
  const page = await open(checkout, onceOnly)
  await page.tap('立即付款')
  await page.comeBack()
  for (const target of ['立即付款', '没有支付']) await page.tap(target)
  // Cancelling the second payment ends the wait for it, so the pay button works again. The first
  // one is still remembered although the user denied it. Once the server knows of it, the next tap
  // finds it: no question, still 2 orders, and the success page of order 1.
  handed[1]!.answer('cancelled')
  await page.settle()
  server = 'knows'
  await page.tap('立即付款')
  expect([page.dialog(), page.ordered(), page.toast()]).toEqual([undefined, 2, '支付成功'])
  await page.pass(700)
  expect(page.stack()).toEqual([success])
})

test('a silent server delays a payment by only 5 s, however many earlier payments it is asked about', async () => {
  // While this is true, `course/info` returns a promise that never settles. That differs from
  // 'offline', which fails and so lets the app go on without waiting.
  let isSilent = false
  const page = await open(checkout, {
    'course/info': () => (isSilent ? new Promise(() => {}) : { info: { buy_status: 0 } }),
  })
  for (const times of [1, 2, 3]) {
    await page.tap('立即付款')
    // The first round has no earlier payment to ask about, so no dialog opens. In rounds 2 and 3
    // the user denies having paid, which leaves several unclear payments behind for the fourth
    // tap.
    if (page.dialog()) await page.tap('没有支付')
    expect(page.ordered()).toBe(times)
    await page.comeBack()
  }
  isSilent = true
  await page.tap('立即付款')
  // The 5 seconds have to cover all the earlier payments together. With 5 seconds for each, the
  // question wouldn't be on screen yet, and the tap on “没有支付” couldn't lead to the fourth order.
  await page.pass(5000)
  await page.tap('没有支付')
  expect(page.ordered()).toBe(4)
})

test('a first order is sent within 5 s, even if the server doesn’t tell its price or what the user owns', async () => {
  let isSilent = false
  const page = await open(checkout, {
    'course/payment': () => (isSilent ? new Promise(() => {}) : { info }),
    'course/info': () => new Promise(() => {}),
  })
  // The price request answers while the page opens, since without a price there would be nothing
  // to tap, and falls silent only now. What the user owns is never told, so `pay` has to give up
  // waiting for it.
  isSilent = true
  await page.pass(12_000)
  await page.tap('立即付款')
  await page.pass(5000)
  expect(page.ordered()).toBe(1)
})

test('back at the checkout, users are asked whether they paid, even if the payment service never answers', async () => {
  const page = await open(checkout)
  await page.tap('立即付款')
  // No `visibilitychange` is sent here, so a touch is the only sign that the user is back. As long
  // as the app still waits for the payment service, `oneOrder` ignores the tap on the pay button,
  // and no dialog opens. That is the expected result of the first round.
  const touch = async () => {
    dispatchEvent(new Event('pointerdown'))
    await page.pass(3000)
    await page.tap('立即付款')
    return page.dialog()?.text
  }
  // The first touch doesn't count: it may come before the payment service has covered the page.
  expect([await touch(), await touch()]).toEqual([undefined, question])
})

test('the app ends while its user pays: after its next start nothing is sold twice', async () => {
  const first = await open(checkout)
  await first.tap('立即付款')
  // Opening a second page stands for a new start of the app. The payment has been stored before
  // the payment service opened, so the new checkout knows of it, although it has sent no order
  // itself and its count is 0.
  const page = await open(checkout)
  await page.tap('立即付款')
  await page.tap('已支付')
  expect([page.toast(), page.ordered()]).toEqual(['已支付，正在确认，请稍候', 0])
  server = 'knows'
  // The user does nothing more: the checkout has to notice the payment and go on by itself. The
  // order number in the success page's address can only come from the stored payment.
  await page.pass(10_000)
  expect([page.ordered(), page.stack()]).toEqual([0, [success]])
})

test('when the app starts, it tells the user of a payment that was made while it was closed', async () => {
  const first = await open(checkout)
  await first.tap('立即付款')
  server = 'knows'
  const page = await open('/pages/welfare/welfare')
  // The page alone isn't enough to wait for: this also waits for modules that are loaded with
  // `import()` during the start.
  await vi.dynamicImportSettled()
  await page.settle()
  expect(page.toast()).toBe('支付成功！')
  // After the message, the payment is settled. The number of requests must stay the same for a
  // minute, or the app would go on asking about a payment it has already reported.
  const asked = page.sent('pay_success').length
  await page.pass(60_000)
  expect(page.sent('pay_success')).toHaveLength(asked)
})

test('when the app starts, it removes old payments, but only once the server has told the time', async () => {
  const key = 'open_payments.10001'
  // This payment began an hour ago by the phone's clock. That clock may be wrong: if it ran an
  // hour ahead, a payment made just now would look just as old. So the first start has to leave
  // the list as it is, and the second, which knows the server's time, empties it.
  const kept = [{ offers: [['course', 7]], order_id: 1, begun: Date.now() - 3_600_000, state: 'unclear' }]
  const start = async () => {
    const { storage, settle } = await openPage('/pages/welfare/welfare', { storage: { [key]: kept } })
    await vi.dynamicImportSettled()
    await settle()
    return storage.get(key)
  }
  expect(await start()).toEqual(kept)
  learnServerTime(new Date().toUTCString(), Date.now())
  expect(await start()).toEqual([])
})

/** The answers of a server that refuses to sell the course to a user who already has it. */
const onceOnly = {
  'course/payment': () => (server === 'knows' ? { code: 0, msg: '你已拥有该课程' } : { info }),
}

test('if the app wasn’t told of a payment, the next tap on the pay button opens the success page', async () => {
  const page = await open(checkout, onceOnly)
  await page.tap('立即付款')
  await page.comeBack()
  await page.pass(400_000)
  // From here on, `onceOnly` makes the server refuse to tell the price. The checkout must take
  // that refusal, together with the open payment, as a success and not as an error, and must not
  // order again.
  server = 'knows'
  await page.tap('立即付款')
  expect([page.toast(), page.ordered()]).toEqual(['支付成功', 1])
  await page.pass(700)
  expect(page.stack()).toEqual([success])
})

test.each([
  ['knows of it by then', 'knows'],
  ['hears of it later', "doesn't know"],
] as const)(
  'a checkout that didn’t hear that it was paid is opened again: the success page follows if the server %s',
  async (_, state) => {
    const first = await open(checkout, onceOnly)
    await first.tap('立即付款')
    server = state
    const page = await open(checkout, onceOnly)
    await page.pass(1000)
    expect(page.stack()).toEqual([state === 'knows' ? success : checkout])
    server = 'knows'
    await page.pass(10_000)
    expect([page.stack(), page.ordered()]).toEqual([[success], 0])

    // Once the success page was shown, the payment is settled: the checkout asks for the price as usual.
    const previews = page.sent('course/payment').length
    // The server refuses the price again, but now there is no open payment that would explain it.
    // The checkout leaves the stack, and only the success page from before remains. The one
    // additional request shows that the price was really asked for.
    push(checkout)
    await page.pass(1500)
    expect([page.stack(), page.sent('course/payment').length]).toEqual([[success], previews + 1])
  },
)

test('a payment is confirmed while the user is elsewhere: back at the checkout, the success page opens', async () => {
  const page = await open(checkout, onceOnly)
  await page.tap('立即付款')
  await page.comeBack()
  push('/pages/welfare/welfare')
  server = 'knows'
  await page.pass(10_000)
  // The confirmation mustn't pull the user away from the page they are reading. The success page
  // opens only once `back` has brought them to the checkout again.
  expect(page.top().route).toBe('pages/welfare/welfare')
  back()
  await page.pass(1000)
  expect([page.stack(), page.ordered()]).toEqual([[success], 1])
})

test.each([
  [
    'a course by coins',
    checkout,
    ['医学币支付', '立即付款', '确定'],
    '立即付款',
    '/pages/course_purchase/paySucess',
  ],
  ['a course by points', checkout, ['.points'], '立即付款', '/pages/course_purchase/paySucess'],
  [
    'an article by coins',
    '/pages/point/purchase?id=7',
    ['医学币支付', '去支付', '确定'],
    '去支付',
    undefined,
  ],
])('%s: the order counts as paid, though its answer was lost', async (_, url, taps, button, next) => {
  let isBought = false
  const preview = { info: { ...info, deduction_price: '9.00', integral: 900, yxb_status: 1 } }
  // The first call books the purchase and then loses its answer; any further call would be
  // refused, as the server sells the course once. `pay` has stored such a payment before posting,
  // so `findOut` can ask `course/info` or `material/info` whether it was made.
  const order = () => {
    if (isBought) return { code: 0, msg: '你已拥有该课程' }
    isBought = true
    return 'offline'
  }
  const bought = () => ({ info: { buy_status: isBought ? 1 : 0, forever_status: 1 } })
  const page = await open(url, {
    'course/payment': preview,
    'material/payment': preview,
    'course/payment_action': order,
    'material/payment_action': order,
    'course/info': bought,
    'material/info': bought,
  })
  for (const target of taps) await page.tap(target)
  // In the row for points, the list holds only the choice of points, so the order is sent here. In
  // the other rows the button was already tapped, and a second tap would spoil the count.
  if (!taps.includes(button)) await page.tap(button)
  expect([page.toast(), page.ordered(), handed]).toEqual(['支付成功！', 1, []])
  // The lost answer has caused a network message, which would contradict the success. `oneOrder`
  // withdraws it once the order counts as paid.
  expect(page.dialog(), 'nothing more is said of the network').toBeUndefined()
  if (!next) return
  await page.pass(1000)
  // The address has no `order_id`, because the number was lost along with the answer: `findOut`
  // can only return `inFull`.
  expect(page.stack()).toEqual([next])
})

test.each([
  ['the phone', 0, () => handed[0]!.answer('paid')],
  ['the server', 3000, () => (server = 'knows')],
])('the checkout goes on when %s reports the payment late', async (_, ms, tell) => {
  const here = await open(checkout)
  await here.tap('立即付款')
  await here.comeBack()
  tell()
  await here.pass(10_000)
  expect(here.stack()).toEqual([success])

  // The second half needs a clean start. `tell` answers `handed[0]`, which would otherwise still
  // be the first payment, and the stored payments would otherwise be there when the next page
  // opens.
  handed = []
  server = "doesn't know"
  here.storage.clear()
  const elsewhere = await open(checkout)
  await elsewhere.tap('立即付款')
  await elsewhere.comeBack()
  push('/pages/welfare/welfare')
  tell()
  // The phone's answer reaches the app directly, so no time has to pass. The server never reports
  // by itself: the app has to ask, and gets 3 seconds for that.
  await elsewhere.pass(ms)
  expect(elsewhere.toast()).toBe('支付成功！')
  await elsewhere.pass(10_000)
  expect(elsewhere.top().route).toBe('pages/welfare/welfare')
})

test.each([
  ['but then it is, if its time is limited', 0, 2],
  ['nor after that, if it is owned for good', 1, 1],
])(
  'a paid course isn’t sold again until the server knows of the payment, %s',
  async (_, forever_status, orders) => {
    // The first two requests for the price succeed, the third is refused, and those after that
    // succeed again.
    const previews: object[] = [{ info }, { info }, { code: 0, msg: '你已拥有该课程' }]
    const page = await open(checkout, {
      'course/payment': () => previews.shift() ?? { info },
      'course/info': () => ({ info: { buy_status: server === 'knows' ? 1 : 0, forever_status } }),
    })
    await page.tap('立即付款')
    await page.comeBack('paid')
    await page.pass(5000)
    expect(page.text()).toContain('支付成功！感谢你的购买')

    // This leaves the success page for a fresh checkout, while the server still knows nothing. The
    // payment service has reported the payment, so the app doesn't ask the user, but tells them to
    // wait.
    relaunch(checkout)
    await page.settle()
    await page.tap('立即付款')
    expect([page.toast(), page.ordered()]).toEqual(['已支付，正在确认，请稍候', 1])

    server = 'knows'
    // Now the server knows, which settles the first payment. A course with limited time may be
    // bought once more, which makes 2 orders; a course owned for good may not, so the count stays
    // at 1.
    await page.tap('立即付款')
    expect(page.ordered()).toBe(orders)
  },
)

test.each([
  ['at once', 0, "doesn't know"],
  ['after a long look at its price', 12_000, "doesn't know"],
  ['once the network was back', 0, 'is gone'],
] as const)(
  'a time-limited course was paid for %s, and the phone says nothing: the user isn’t asked and doesn’t pay twice',
  async (_, ms, atFirst) => {
    server = atFirst
    const page = await open(checkout, {
      'course/payment': () => (server === 'is gone' ? 'offline' : { info }),
      // This answer tells whether the user has the course. It comes a second late, and the app has to wait for it.
      'course/info': async () => {
        if (server === 'is gone') return 'offline'
        // The answer is put together before the delay, so it tells what was true when the request
        // arrived. If `server` changes during that second, the late answer still shows the old
        // state, as it could with a real network.
        const course = { buy_status: server === 'knows' ? 1 : 0, forever_status: 0 }
        await new Promise(resolve => setTimeout(resolve, 1000))
        return { info: course }
      },
    })
    server = "doesn't know"
    if (atFirst === 'is gone') await page.tap('加载失败，点击重试')
    await page.pass(ms)
    await page.tap('立即付款')
    // `pay` hands the order to the payment service only when it knows what the user had before, or
    // after 1.5 seconds. Without this second, the user would come back before the payment service
    // was opened.
    await page.pass(1000)
    await page.comeBack()
    await page.pass(12_000)
    server = 'knows'
    await page.tap('立即付款')
    await page.pass(2000)
    expect([page.dialog(), page.ordered(), page.stack()]).toEqual([undefined, 1, [success]])
  },
)

test('the age of a payment follows the server’s time, even if the phone’s clock is changed meanwhile', async () => {
  const page = await open(checkout)
  const begun = Date.now()
  await page.tap('立即付款')
  // The phone's clock jumps ahead by an hour, and the server's time then shows that no time has
  // passed. The payment's age is therefore about 0. Measured by the phone's clock it would be 3600
  // seconds, and the app could take the payment for an old one and sell the course again.
  vi.setSystemTime(begun + 3_600_000)
  learnServerTime(new Date(begun).toUTCString(), Date.now())
  await page.comeBack('paid')
  relaunch(checkout)
  await page.settle()
  await page.tap('立即付款')
  expect([page.toast(), page.ordered()]).toEqual(['已支付，正在确认，请稍候', 1])
  // Sets both the clock and the learned server time back, since `afterEach` doesn't undo what
  // `learnServerTime` was told.
  vi.setSystemTime(begun)
  learnServerTime(new Date(begun).toUTCString(), begun)
})

// The first purchase sends the lesson's number as 5, the first row as '5': both must count as the
// same lesson. Course 71 begins with the digit of course 7, so a comparison of mere beginnings
// would wrongly hold back its sale.
test.each([
  ['it isn’t sold again', '单节支付', { id: 7, chapter_id: '5' }, false],
  ['another lesson can be bought', '单节支付', { id: 7, chapter_id: 6 }, true],
  ['the rest of the course isn’t sold yet', '剩余课程支付', { id: 7, price: '9.00' }, false],
  ['the rest of another course can be bought', '剩余课程支付', { id: 71, price: '9.00' }, true],
])('after a lesson was paid for in a web page, %s', async (_, title, fields, sells) => {
  const page = await open('/pages/webview/index')
  const { act } = useBridge()
  const buy = async (title: string, fields: object) => {
    act({ title, data: JSON.stringify(fields) })
    await page.settle()
  }
  await buy('单节支付', { id: 7, chapter_id: 5 })
  await page.comeBack('paid')
  await page.pass(1500)
  expect(page.stack()).toEqual(['/pages/study/study'])
  await buy(title, fields)
  expect(page.ordered()).toBe(sells ? 2 : 1)
})

/**
 * For each kind of offer: the request that asks whether it is paid (`path`, `asked`), and the answers before and after
 * the server knows of the payment (`told`).
 */
const sold = {
  'a course': {
    offer: ['course', 7],
    path: 'course/info',
    asked: { id: '7' },
    told: [{ info: { buy_status: 0 } }, { info: { buy_status: 1, forever_status: 1 } }],
  },
  'a time-limited course': {
    offer: ['course', 7],
    path: 'course/info',
    asked: { id: '7' },
    told: [{ info: { buy_status: 0 } }, { info: { buy_status: 1, forever_status: 0 } }],
  },
  'more of a time-limited course': {
    offer: ['course', 7],
    path: 'course/info',
    asked: { id: '7' },
    told: [{ info: { buy_status: 1, forever_status: 0 } }, { info: { buy_status: 1, forever_status: 0 } }],
  },
  'a lesson': {
    offer: ['course', 7, 5, 70],
    path: 'course/chapter_video_child',
    asked: { course_id: '7', chapter_id: '70' },
    told: ['0', '1'].map(lock_status => ({ info: { buy_status: 0 }, lists: [{ id: 5, lock_status }] })),
  },
  'a membership': {
    offer: ['membership'],
    path: 'card/vip',
    asked: {},
    told: ['2027-01-01', '2027-02-01'].map(vip_time => ({ info: { vip_status: 1, vip_time } })),
  },
  'an article': {
    offer: ['material', 7],
    path: 'material/info',
    asked: { id: '7' },
    told: [{ info: { buy_status: 0 } }, { info: { buy_status: 1 } }],
  },
  'an order of goods': {
    offer: ['product/order_pay', 7],
    path: 'product/order_pay',
    asked: { order_id: '7' },
    told: [{ info: { pay_status: 0 } }, { info: { pay_status: 1 } }],
  },
  'what a campaign sells': { offer: ['act/spring/buy_action', 7], path: '', asked: {}, told: [] },
}

/**
 * What a second tap on the pay button does: it orders again, has to wait for the server, asks the user whether they
 * have paid, or goes on as after a payment. The columns tell what became of the first payment: the payment service has
 * reported it, has said nothing (unheard), or has said that the user cancelled it. "Known": by now, the server knows of
 * the payment.
 */
test.each`
  kind                               | reported   | aMinuteLater | reportedAndKnown | unheard   | unheardAndKnown | cancelled
  ${'a course'}                      | ${'waits'} | ${'waits'}   | ${'goes on'}     | ${'asks'} | ${'goes on'}    | ${'orders'}
  ${'a time-limited course'}         | ${'waits'} | ${'waits'}   | ${'orders'}      | ${'asks'} | ${'goes on'}    | ${'orders'}
  ${'more of a time-limited course'} | ${'waits'} | ${'orders'}  | ${'waits'}       | ${'asks'} | ${'asks'}       | ${'orders'}
  ${'a lesson'}                      | ${'waits'} | ${'waits'}   | ${'goes on'}     | ${'asks'} | ${'goes on'}    | ${'orders'}
  ${'a membership'}                  | ${'waits'} | ${'waits'}   | ${'orders'}      | ${'asks'} | ${'goes on'}    | ${'orders'}
  ${'an article'}                    | ${'waits'} | ${'waits'}   | ${'goes on'}     | ${'asks'} | ${'goes on'}    | ${'orders'}
  ${'an order of goods'}             | ${'waits'} | ${'waits'}   | ${'goes on'}     | ${'asks'} | ${'goes on'}    | ${'orders'}
  ${'what a campaign sells'}         | ${'waits'} | ${'orders'}  | ${'waits'}       | ${'asks'} | ${'asks'}       | ${'orders'}
`(
  'after a payment for $kind, the next tap on the pay button orders, waits, asks or goes on as it should',
  async ({ kind, ...expected }) => {
    const { offer, path, asked, told }: { offer: Offer; path: string; asked: object; told: object[] } =
      sold[kind as keyof typeof sold]
    // Plays one cell of the table: a first tap, the return with or without an answer, an optional
    // wait, and a second tap. It returns the word that the table uses for what happened.
    const nextTap = async (outcome?: PaymentOutcome, { isKnown = false, wait = 0 } = {}) => {
      let orders = 0
      server = "doesn't know"
      const page = await open('/pages/welfare/welfare', { [path]: () => told[server === 'knows' ? 1 : 0] })
      // The cases of a row run one after the other, so the payment of the previous case may still
      // be stored. Clearing the storage also removes the user, who has to be put back.
      page.storage.clear()
      page.storage.set('user', { id: 10001, token: 'sample-user' })
      const tap = async () => {
        const post = async () => ({ code: 1 as const, msg: '', data: { prepay: `order ${++orders}` } })
        let isPaid = false
        // The promise isn't awaited, because it stays open while the payment service or the
        // question waits for an answer. The test looks at `isPaid` later instead.
        pay({ offer, owned: ownedOf(offer), method: wechatPay, post }).then(paid => {
          isPaid = !!paid
          // After a success, `oneOrder` stays busy until `afterPayment` has run. Without this
          // call, the second tap would be ignored and no case with a reported payment could be
          // told apart.
          if (paid) afterPayment(0, () => {})
        })
        await page.pass(0)
        return () => isPaid
      }
      await tap()
      await page.comeBack(outcome)
      await page.pass(wait)
      if (isKnown) server = 'knows'
      // Otherwise the success message of the first payment could be mistaken for the reaction to
      // the second tap.
      hideToast()
      const isPaid = await tap()
      for (const { fields } of page.sent(path)) expect(fields).toMatchObject(asked)
      // `post` counts only orders that were really sent, so 2 means that the second tap has
      // ordered again. If nothing fits, the last line returns the toast itself, so that a failing
      // test shows what the user saw.
      if (orders === 2) return 'orders'
      if (isPaid()) return 'goes on'
      if (page.dialog()?.text === question) return 'asks'
      return page.toast() === '已支付，正在确认，请稍候' ? 'waits' : page.toast()
    }
    // The six cases run in this order, as they share `server` and `handed`. For more of a
    // time-limited course, both server answers are the same, so the app can't learn from them that
    // the payment was made: it still waits or asks where the other kinds go on or order.
    expect({
      reported: await nextTap('paid'),
      aMinuteLater: await nextTap('paid', { wait: 60_000 }),
      reportedAndKnown: await nextTap('paid', { isKnown: true }),
      unheard: await nextTap(),
      unheardAndKnown: await nextTap(undefined, { isKnown: true }),
      cancelled: await nextTap('cancelled'),
    }).toEqual(expected)
  },
)

test('after a lesson was paid for, the app doesn’t say that the whole course is paid', async () => {
  const page = await open('/pages/webview/index')
  useBridge().act({ title: '单节支付', data: '{"id":7,"chapter_id":5}' })
  await page.settle()
  await page.comeBack('paid')
  await page.pass(1500)
  // Removes the message about the lesson, so that the next check sees only what the checkout
  // itself says. The open payment still holds back the course, but with a text that speaks of the
  // previous payment and doesn't call this order paid.
  hideToast()
  push(checkout)
  await page.settle()
  expect(page.toast()).toBeUndefined()
  await page.tap('立即付款')
  expect([page.toast(), page.ordered()]).toEqual(['上一笔支付正在确认，请稍候', 1])
})

test.each([
  ['was bought elsewhere', false],
  ["couldn't be read", true],
])('an unfinished payment doesn’t count as made if the membership %s before it', async (_, isBusy) => {
  let told: object = { info: { vip_status: 1, vip_time: '2027-01-01' }, lists: [plan] }
  const later = { info: { vip_status: 1, vip_time: '2027-02-01' }, lists: [plan] }
  const page = await open('/pages/tabbar/member/openVip', {
    'card/vip': () => told,
    'card/card_action': () => {
      told = later
      return { order_id: 1, type: 1, prepay: 'order' }
    },
  })
  // The last day changes before the order is sent, or can't be read at that moment. In both rows
  // the date seen afterwards, 2027-02-01, proves nothing about this payment, so the page must stay
  // where it is without a message.
  told = isBusy ? { code: 0, msg: '系统繁忙' } : later
  await page.pass(12_000)
  await page.tap('.van-button--block')
  await page.comeBack()
  await page.pass(2000)
  expect([page.ordered(), page.toast(), page.stack().length]).toEqual([1, undefined, 1])
})

test('a membership can be bought again once the server knows; a lost answer doesn’t spend coins twice', async () => {
  // The page gets a copy of this object with each answer. If it got the object itself, a later
  // change would also alter what the app remembers from before the payment, and no difference
  // would be left to find.
  const member = { vip_status: 0, vip_time: '', yxb_status: 1, member_money: 0 }
  let isLost = false
  const url = '/pages/tabbar/member/openVip'
  const page = await open(url, {
    'card/vip': () => ({ info: { ...member }, lists: [plan] }),
    'card/card_action': () => {
      if (!isLost) return { order_id: 1, type: 1, prepay: 'order' }
      Object.assign(member, { vip_status: 1, vip_time: '2027-01-01' })
      return 'offline'
    },
  })
  const pay = () => page.tap('.van-button--block')
  for (const times of [1, 2]) {
    await pay()
    await page.comeBack('paid')
    await page.pass(2000)
    expect([page.ordered(), page.stack()]).toEqual([times, ['/pages/members/members']])
    push(url)
    await page.settle()
    await pay()
    expect([page.toast(), page.ordered()]).toEqual(['已支付，正在确认，请稍候', times])
    // The new last day, 2026-01-01 and then 2026-02-01, is how the app learns that the server has
    // booked the payment. After that, the next round may buy again.
    Object.assign(member, { vip_status: 1, vip_time: `2026-0${times}-01` })
    await page.pass(10_000)
  }
  // From now on the server books the membership but loses the answer. The last day moves from
  // 2026-02-01 to 2027-01-01, so the app can tell that the coins were spent, and the count stops
  // at 3.
  isLost = true
  await page.tap('医学币支付')
  await pay()
  await page.tap('确定')
  expect(page.toast()).toBe('支付成功')
  expect(page.ordered()).toBe(3)
})

test('the phone reports late that a membership is paid: it isn’t sold again until the server knows, too', async () => {
  const member = { vip_status: 0, vip_time: '', member_money: 0 }
  const url = '/pages/tabbar/member/openVip'
  const page = await open(url, { 'card/vip': () => ({ info: { ...member }, lists: [plan] }) })
  await page.tap('.van-button--block')
  await page.comeBack()
  handed[0]!.answer('paid')
  await page.settle()
  expect(page.toast()).toBe('支付成功！')
  await page.tap('.van-button--block')
  expect([page.toast(), page.ordered()]).toEqual(['已支付，正在确认，请稍候', 1])
})

test('after a payment was made, an earlier try that stayed unclear isn’t reported as a second payment', async () => {
  const member = { vip_status: 0, vip_time: '', member_money: 0 }
  const url = '/pages/tabbar/member/openVip'
  const page = await open(url, { 'card/vip': () => ({ info: { ...member }, lists: [plan] }) })
  const pay = () => page.tap('.van-button--block')
  await pay()
  await page.comeBack()
  await page.pass(70_000)
  for (const times of [2, 3]) {
    await pay()
    if (page.dialog()) await page.tap('没有支付')
    expect(page.ordered()).toBe(times)
    // The first try began when there was no last day at all, so 2027-02-01 and 2027-03-01 both
    // differ from what it remembers. Compared on its own, it would look paid. It must not, since
    // the later payments explain these dates.
    Object.assign(member, { vip_status: 1, vip_time: `2027-0${times}-01` })
    await page.comeBack('paid')
    await page.pass(2000)
    relaunch(url)
    await page.settle()
  }
  hideToast()
  await page.pass(100_000)
  expect(page.toast()).toBeUndefined()
})

test('if the app ends while coins pay for a membership, its next start says that the payment was made', async () => {
  const member = { vip_status: 1, vip_time: '2027-01-01', yxb_status: 1, member_money: 0 }
  const url = '/pages/tabbar/member/openVip'
  const answers = {
    'card/vip': () => ({ info: { ...member }, lists: [plan] }),
    'card/card_action': () => {
      // The server books the month, but its answer never comes. The app has stored the payment
      // with the old day, 2027-01-01, before posting, so its next start can compare and finds
      // 2027-02-01.
      member.vip_time = '2027-02-01'
      return new Promise(() => {})
    },
  }
  const payByCoins = async (page: Awaited<ReturnType<typeof open>>) => {
    await page.tap('医学币支付')
    await page.tap('.van-button--block')
  }
  const first = await open(url, answers)
  await payByCoins(first)
  await first.tap('确定')
  expect(first.ordered()).toBe(1)
  const page = await open(url, answers)
  await vi.dynamicImportSettled()
  await page.settle()
  expect(page.toast()).toBe('支付成功！')
})

test('if a membership turns out to be paid, a tap to buy another plan only reports that payment', async () => {
  const member = { vip_status: 0, vip_time: '', member_money: 0 }
  const url = '/pages/tabbar/member/openVip'
  const lists = [plan, { ...plan, id: 4, name: '季卡' }]
  const page = await open(url, { 'card/vip': () => ({ info: { ...member }, lists }) })
  await page.tap('.van-button--block')
  await page.comeBack()
  server = 'knows'
  Object.assign(member, { vip_status: 1, vip_time: '2027-01-01' })
  relaunch(url)
  await page.settle()
  await page.tap('季卡')
  await page.tap('.van-button--block')
  // `askAboutEarlier` finds the first payment made, and `pay` returns that one before it posts
  // anything. The second plan isn't ordered, so the user can decide anew, knowing that they are
  // already a member.
  expect([page.dialog(), page.toast(), page.ordered()]).toEqual([undefined, '支付成功', 1])
})

test('a user who has closed the question for their phone number isn’t asked again when the page reloads', async () => {
  const page = await open(success, {
    'course/pay_success': { info: { order_no: 'N1', type: 0, mobile: '' } },
  })
  const isAsked = () => !!page.find('并领取粉丝专属福利')
  expect(isAsked()).toBe(true)
  page.top().closeLayer()
  await page.pass(1000)
  expect(isAsked()).toBe(false)
  renewScreen()
  await page.pass(1000)
  // The second request proves that the page has really loaded again. Without it, the question
  // might be missing only because nothing had happened.
  expect([isAsked(), page.sent('pay_success').length]).toEqual([false, 2])
})

test.each([
  ['course', 'phone'],
  ['course', 'server'],
  ['membership', 'phone'],
  ['membership', 'server'],
])(
  'a %s isn’t sold again when the %s tells of its payment while the question stands',
  async (kind, teller) => {
    const member = { vip_status: 0, vip_time: '', member_money: 0 }
    const [url, button] =
      kind === 'course' ? [checkout, '立即付款'] : ['/pages/tabbar/member/openVip', '.van-button--block']
    const page = await open(url, { 'card/vip': () => ({ info: { ...member }, lists: [plan] }) })
    await page.tap(button)
    await page.comeBack()
    await page.tap(button)
    expect(page.dialog()?.text).toBe(question)
    if (teller === 'phone') handed[0]!.answer('paid')
    else {
      // A course is looked up through `server`, a membership through its last day, so both are
      // changed, whichever of them the row sells.
      server = 'knows'
      Object.assign(member, { vip_status: 1, vip_time: '2027-01-24' })
    }
    await page.pass(20_000)
    // The user's “no” comes after the app could learn that the payment was made. It is outdated by
    // then and mustn't lead to a second order or open the payment service again.
    await page.tap('没有支付')
    await page.pass(1000)
    expect([page.ordered(), handed.length]).toEqual([1, 1])
  },
)
