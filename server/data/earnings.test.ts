import { expect, test, vi } from 'vitest'
import { createSampleServer } from '../sampleServer'

test("a friend's purchase earns the sharer money, and one balance tells it everywhere", async () => {
  const server = await createSampleServer()
  vi.useFakeTimers({ toFake: ['setTimeout', 'Date'] })
  const ask = async (path: string, fields?: object, token = 'sample-user') => {
    const response = await server.request(`/mobile/${path}`, {
      method: fields ? 'POST' : 'GET',
      headers: { authorization: token, 'content-type': 'application/json' },
      body: fields && JSON.stringify(fields),
    })
    return response.json()
  }
  /** What every place says, once they agree. */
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
  // The products come first; the number of the next tab depends on the page that asks.
  await ask('commission/listing?type=0&page=1')
  const friend = { nickname: '今年一定要考过护士资格证的大白同学' }
  expect((await ask('commission/listing?type=1&page=1')).data.lists[0]).toMatchObject(friend)
  expect((await ask('commission/listing?type=2&page=1')).data.lists[0]).toMatchObject(friend)
  vi.advanceTimersByTime(13_000)
  expect(await figures()).toMatchObject({ amounting: '0.00' })
  expect(await balance()).toBe(140.3)

  for (const money of ['0', '1.5', '-1', '141', ''])
    expect(await ask('commission/cash_action', { money })).toMatchObject({ code: 0 })
  expect(await ask('commission/cash_action', { money: '140' })).toMatchObject({ code: 1 })
  expect(await balance()).toBe(0.3)
  const newest = async () => (await ask('commission/cash?page=1')).data.lists[0].items[0]
  expect(await newest()).toMatchObject({ money: '140.00', status: 1 })
  vi.advanceTimersByTime(13_000)
  expect(await newest()).toMatchObject({ status: 2 })
})
