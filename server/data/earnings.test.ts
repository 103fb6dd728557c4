/*
 * Plays purchases through shared links against a sample server and follows the sharer's reward
 * until it is paid, voided or withdrawn. Each test first calls `begin`, which returns the function
 * that sends its requests. The steps build on each other: the expected amounts follow from the
 * purchases, returns and withdrawals before them, so their order matters.
 */
import { expect, test, vi } from 'vitest'
import { createSampleServer } from '../sampleServer'

async function begin() {
  const server = await createSampleServer()
  // Only these two are faked, so promises still settle by themselves, while `advanceTimersByTime`
  // moves the clock and runs the timeouts that fall due.
  vi.useFakeTimers({ toFake: ['setTimeout', 'Date'] })
  return async (path: string, fields?: object, token = 'sample-user') => {
    const response = await server.request(`/mobile/${path}`, {
      method: fields ? 'POST' : 'GET',
      headers: { authorization: token, 'content-type': 'application/json' },
      body: fields && JSON.stringify(fields),
    })
    return response.json()
  }
}

test("a friend's purchase earns the sharer money, and all pages show the same balance", async () => {
  const ask = await begin()
  /** The balance that all pages show. The test fails if they differ. */
  async function balance() {
    const places = await Promise.all(
      ['home/center', 'home/balance', 'commission/index', 'course/payment?id=105'].map(path => ask(path)),
    )
    const { lists } = (await ask('home/amounts?type=0&limit=999')).data
    const sum = lists.reduce(
      (all: number, { type, amount }: { type: number; amount: string }) =>
        all + (type === 1 ? 1 : -1) * Number(amount),
      0,
    )
    // The ledger's sum gets two decimals like the pages' amounts, because the set compares
    // strings. This also hides the tiny errors of adding fractions.
    const told = new Set([
      ...places.map(({ data: { info } }) => info.member_money ?? info.amount),
      sum.toFixed(2),
    ])
    expect(told.size).toBe(1)
    return Number([...told][0])
  }
  const figures = async () => (await ask('commission/index')).data.info

  expect(await balance()).toBe(120.5)
  const bought = { id: 102, mid: 10001, pay_type: 2, coin_num: 10 }
  expect(await ask('course/payment_action', bought, 'third-user')).toMatchObject({ code: 1 })
  expect(await figures()).toMatchObject({ amounting: '19.80', amount: '120.50' })
  // The app has two promoter centres: one counts its tabs from 0, the other from 1. This request for tab 0 tells the
  // server that the first centre is open, where tab 1 lists the orders and tab 2 the friends.
  await ask('commission/listing?type=0&page=1')
  const friend = { nickname: '今年一定要考过护士资格证的大白同学' }
  expect((await ask('commission/listing?type=1&page=1')).data.lists[0]).toMatchObject(friend)
  expect((await ask('commission/listing?type=2&page=1')).data.lists[0]).toMatchObject(friend)
  // One second more than a reward takes to arrive. The balance then becomes 120.50 + 19.80 =
  // 140.30.
  vi.advanceTimersByTime(13_000)
  expect(await figures()).toMatchObject({ amounting: '0.00' })
  expect(await balance()).toBe(140.3)

  // In turn: zero, a fraction, a negative amount, more than the balance of 140.30, and an empty
  // text, which `Number` turns into 0.
  for (const money of ['0', '1.5', '-1', '141', ''])
    expect(await ask('commission/cash_action', { money })).toMatchObject({ code: 0 })
  expect(await ask('commission/cash_action', { money: '140' })).toMatchObject({ code: 1 })
  expect(await balance()).toBe(0.3)
  const newest = async () => (await ask('commission/cash?page=1')).data.lists[0].items[0]
  expect(await newest()).toMatchObject({ money: '140.00', status: 1 })
  vi.advanceTimersByTime(13_000)
  expect(await newest()).toMatchObject({ status: 2 })
})

test('shared goods earn money once the buyer has received them, and nothing when they are returned', async () => {
  const ask = await begin()
  const act = async (path: string, fields: object) => {
    expect(await ask(path, fields), path).toMatchObject({ code: 1 })
    // Longer than the 12 seconds that a confirmed reward needs, so one that is still pending
    // afterwards waits for the buyer's confirmation, not for the clock.
    vi.advanceTimersByTime(30_000)
  }
  async function buy(id: number) {
    const { data } = await ask('product/payment_action', { id, address_id: 1, mid: 10005 })
    await act('product/order_pay', { order_id: data.order_id, pay_type: 2 })
    await act('order/remind_delivery', { id: data.order_id })
    return data.order_id
  }
  /** What the sharer sees: the states of the friends' orders, the money that is still to come, and the balance. */
  async function seen() {
    const { info } = (await ask('commission/index', undefined, 'third-user')).data
    const { lists } = (await ask('commission/listing?type=2&page=1', undefined, 'third-user')).data
    return [lists.map(({ status }: { status: number }) => status), info.amounting, info.amount]
  }
  // Must come before `seen`: it tells the server that the second centre is open, where tab 2 lists
  // the orders and not the friends.
  await ask('commission/listing?type=4&page=1', undefined, 'third-user')

  const [back, kept] = [await buy(503), await buy(512)]
  // The newest order comes first, so the second state belongs to `back`. Its reward is 3.96 and
  // that of `kept` 6.40, together 10.36.
  expect(await seen()).toEqual([[0, 0], '10.36', '102400.50'])
  await act('order/refund_action', { id: back, reason: '不想要了', explain: '买重了' })
  await act('order/refund_no', { id: back, refund_code: 'SF', refund_no: '1' })
  expect(await seen()).toEqual([[0, -1], '6.40', '102400.50'])
  await act('order/order_confirm', { id: kept })
  // Only the confirmed order pays: 102400.50 + 6.40 = 102406.90.
  expect(await seen()).toEqual([[1, -1], '0.00', '102406.90'])
})
