/*
 * Opens the payment page of an order with prepared answers and a faked clock, and checks whether
 * it stays open, leads to the success page or goes to the home page. `open` describes an order
 * that was created one second before `start`; the tests vary its details, its status and the
 * server's reply to the payment. An order can be paid for half an hour, but the phone's clock may
 * be wrong, so the order's status decides until the server's time is known.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { learnServerTime } from '@/utils/clock'
import { openPage, type SentRequest } from '../../../tests/openPage'
import { paidPage } from './goodsPayment'

const start = 1_790_000_000_000

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: start })
})

/**
 * The order's details are put together again for each request, and `order` is passed on as it is,
 * so a test can change these objects while the page is open. `answer` is the reply to the payment
 * itself: `undefined` selects the default, but `null` is kept.
 */
const open = (
  info: object,
  answer: unknown = { prepay: { nonceStr: 'n' } },
  edition: 'app' | 'web' = 'app',
  order = { status: '0' },
) =>
  openPage('/pages/integral/pay?order_id=90', {
    edition,
    answers: {
      'base/customer': { info: { customer_wx: '/wx.png' } },
      'order/info': ({ fields }: SentRequest) => ({ info: fields.id === '90' ? order : {} }),
      'integral/order_pay': ({ method }: SentRequest) =>
        method === 'POST'
          ? answer
          : {
              info: {
                order_no: 'N1',
                pay_amount: '30.00',
                create_time: String(start / 1000 - 1),
                pay_status: '0',
                yxb_status: '1',
                ...info,
              },
            },
    },
  })

/**
 * Reading the order and paying for it share one endpoint, so only POST requests count as payments.
 */
const posted = ({ requests }: Awaited<ReturnType<typeof open>>) =>
  requests.filter(({ method, path }) => method === 'POST' && path.endsWith('order_pay'))

test('the countdown is right after the phone slept; at 0, the server decides if the order can be paid', async () => {
  const order = { status: '0' }
  const page = await open({}, { code: 0, msg: '订单已超时' }, 'app', order)
  const { text, tap, toast, settle } = page
  const pass = async (ms: number) => {
    vi.advanceTimersByTime(ms)
    await settle()
    return text()
  }
  expect(text()).toContain('支付剩余时间：00:29:59')
  expect(await pass(1000)).toContain('00:29:58')
  // The clock jumps without running a timer. One second later, the order is 1002 seconds old, and
  // 1800 - 1002 = 798 seconds are 13:18. A countdown that only counted its ticks would show 29:57.
  vi.setSystemTime(start + 1000 * 1000)
  expect(await pass(1000)).toContain('00:13:18')
  // The clock goes on, but no timer runs, as on a sleeping phone.
  vi.setSystemTime(start + 1799 * 1000)
  expect(await pass(1000)).toContain('00:00:00')
  await tap('确认支付')
  expect([posted(page).length, toast(), page.top().route]).toEqual([1, '订单已超时', 'pages/integral/pay'])
  order.status = '4'
  await tap('确认支付')
  expect([toast(), page.top().route]).toEqual(['已超过剩余支付时间！', 'pages/index/index'])
})

test.each([
  ['app', '查看订单', '/pages/order/order_list'],
  ['web', '返回首页', '/pages/index/index'],
] as const)('in the %s edition, many taps pay once; then "%s" works', async (edition, button, opened) => {
  const page = await open({}, undefined, edition)
  const { tap, toast, stack, settle } = page
  expect(page.sent('order_pay')[0]!.fields).toEqual({ order_id: '90' })
  await tap('确认支付')
  await tap('确认支付')
  expect(posted(page).map(({ fields }) => fields)).toEqual([{ order_id: '90', pay_type: 1 }])
  await tap('取消支付')
  expect(toast()).toBe('支付失败！')
  await tap('确认支付')
  await tap('支付成功')
  vi.advanceTimersByTime(0)
  await settle()
  expect(posted(page)).toHaveLength(2)
  // The success page is the only one on the stack, so the user can't go back from it to the
  // payment page.
  expect(stack()).toEqual([`${paidPage}?order_id=90&order_no=N1&price=30.00`])
  expect(page.text()).toContain('支付金额：￥30.00支付单号：N1')
  expect(page.sent('product/pay_success').map(({ fields }) => fields)).toEqual([{ order_id: '90' }])
  expect(page.find('img[src="/wx.png"]')).toBeDefined()
  await page.tap(button)
  expect(stack()).toEqual([opened])
})

test('a payment was made, but the phone calls it cancelled: the success page opens without an error', async () => {
  const info = { pay_status: 0 }
  const page = await open(info)
  await page.tap('确认支付')
  // From now on, the order's details say that it is paid, and this outweighs the cancelled
  // payment.
  info.pay_status = 1
  await page.tap('取消支付')
  expect([page.top().route, page.toast()]).toEqual(['pages/pay_result/pay_result', undefined])
})

test.each([
  ['a success without details', null, true],
  ['a refusal', { code: 0, msg: '医学币不足' }, false],
])('an order counts as paid by coins only if the server says so: %s', async (_, answer, paid) => {
  window.phoneHost = { system: 'ios' }
  const page = await open({}, answer)
  await page.tap('医学币支付')
  await page.tap('确认支付')
  // The setting is global, so it has to go before another test opens a page.
  delete window.phoneHost
  vi.advanceTimersByTime(0)
  await page.settle()
  expect(posted(page).map(({ fields }) => fields.pay_type)).toEqual([2])
  expect(page.stack()[0]).toContain(paid ? 'pay_result' : 'integral/pay')
})

const result = `${paidPage}?order_id=90&order_no=N1&price=30.00`
const shop = '/pages/integral/pay?order_id=90'
/**
 * Sets when the order was created, `n` minutes from the phone's time. -31 puts it one minute past
 * the half hour.
 */
const minutes = (n: number) => ({ create_time: start / 1000 + 60 * n })

test.each([
  ['paid already', { pay_status: 1 }, '0', result, undefined],
  ['paid, and the time to pay is over', { pay_status: 1, ...minutes(-31) }, '1', result, undefined],
  ['cancelled by now', minutes(-31), '4', '/pages/index/index', '已超过剩余支付时间！'],
  ['new, but the phone’s clock is 35 minutes fast', minutes(-35), '0', shop, undefined],
  ['new, but the phone’s clock is 35 minutes slow', minutes(35), '0', shop, undefined, '00:30:00'],
])(
  'the payment page stays open only if the order can still be paid; it is %s',
  async (_, info, status, shown, said, time = undefined as string | undefined) => {
    const page = await open(info, undefined, 'app', { status })
    expect([page.stack(), page.toast()]).toEqual([[shown], said])
    if (shown !== shop) return
    // On a phone that is 35 minutes slow, the order seems to come from the future. That would
    // leave 30 + 35 = 65 minutes, but the page shows no more than 30:00. On the fast phone, the
    // time seems to be over, and none is shown.
    expect(page.text().match(/剩余时间：(.*?)需/)?.[1]).toBe(time)
    await page.tap('确认支付')
    expect(posted(page)).toHaveLength(1)
  },
)

test('by the server’s time, an order can be paid for half an hour; after that, no payment is sent', async () => {
  learnServerTime(new Date(start).toUTCString(), start)
  const late = await open(minutes(-31))
  expect([late.stack(), late.toast()]).toEqual([['/pages/index/index'], '已超过剩余支付时间！'])

  const page = await open({})
  // The order is now 1801 seconds old. In the first test, the page still sent a payment at this
  // age; here the server's time is known, so the page refuses by itself.
  vi.setSystemTime(start + 1800 * 1000)
  await page.tap('确认支付')
  expect([posted(page).length, page.toast(), page.stack()]).toEqual([0, '已超过剩余支付时间！', [shop]])
})
