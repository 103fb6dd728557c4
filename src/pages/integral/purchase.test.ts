/*
 * Pays for orders against a sample server and compares the total on screen with what the server
 * then stores. `openAt` starts a new server for each case, so each begins with the same 860
 * points, and its `ask` reads the server directly, past the page. The last two tests use fixed
 * answers instead.
 */
import { expect, test, vi } from 'vitest'
import { createSampleServer } from '../../../server/sampleServer'
import { openPage } from '../../../tests/openPage'

const headers = { authorization: 'sample-user' }

async function openAt(url: string) {
  const server = await createSampleServer()
  const ask = async (path: string) =>
    (await (await server.request(`/mobile/${path}`, { headers })).json()).data
  const page = await openPage(url, { server: server.fetch })
  // Gives undefined until the footer holds both the total and the payment button, which the wait
  // below relies on.
  const total = () => page.root.querySelector('footer')?.textContent?.match(/合计:(.*?)\s*去付款/)?.[1]
  await vi.waitFor(() => expect(total()).toBeTruthy())
  return { page, ask, total }
}

// An undefined `due` marks an order that can't be paid: three pieces cost 900 points, more than
// the 860 there are. In the third case the points leave 3.20 to pay, and in the fourth a balance
// of 3 brings that down to 0.20.
test.each([
  ['integral/purchase?id=821', false, '', '300积分', '0.00', 300],
  ['integral/purchase?id=821&num=3', false, '', '900积分', undefined, 0],
  ['integral/purchase?id=810&num=2', true, '', '860积分+3.20元', '3.20', 860],
  ['integral/purchase?id=810&num=2', true, '3', '860积分+0.20元', '0.20', 860],
  ['integral/purchase?id=822&num=2', true, '', '860积分+7.40元', '7.40', 860],
  ['integral/purchase?id=823&spec_id=8235', false, '', '260积分', '0.00', 260],
  ['integral/purchase?id=805&num=2', false, '72', '10.00元', '10.00', 0],
  ['cart/purchase?ids=6001,6002,6003', true, '', '600积分+84.40元', '84.40', 860],
])('%s with points %j and balance "%s" costs %s', async (url, points, balance, shown, due, spent) => {
  const { page, ask, total } = await openAt(`/pages/${url}`)
  if (points) await page.tap('.points')
  if (balance) {
    await page.tap('.balance')
    await page.type('input.amount', balance)
  }
  expect(total()).toBe(shown)
  await page.tap('去付款')
  if (!due) {
    await vi.waitFor(() => expect(page.toast()).toBe('积分不足'))
    return
  }
  await vi.waitFor(() => expect(page.stack()[0]).toContain(Number(due) ? 'integral/pay' : 'pay_result'))
  const [{ id }] = (await ask('order/index')).lists
  expect((await ask(`order/info?id=${id}`)).info).toMatchObject({ pay_amount: due, deduction_score: spent })

  const { integral } = (await ask('home/center')).info
  // Types 1, 2 and 3 are earned, spent and expired entries. Together they must give the balance,
  // 860 - 300 = 560 after the first case.
  const [earned, paid, expired] = await Promise.all(
    [1, 2, 3].map(async type =>
      (await ask(`sign/details?type=${type}&limit=99`)).lists.reduce(
        (sum: number, { score }: { score: number }) => sum + score,
        0,
      ),
    ),
  )
  expect([integral, (await ask('sign/index')).info.score]).toEqual([860 - spent, 860 - spent])
  expect(earned - paid - expired).toBe(integral)
})

// The number 0 and an empty text rule out payment, but the text '0.00' doesn't, so this check must
// not turn the price into a number first.
test.each([
  [0, false],
  ['', false],
  ['0.00', true],
])('an order with the price %j can be paid: %j', async (price, payable) => {
  const prices = { price, total_price: price, final_price: '0.00', coupon_money: '0.00' }
  const info = { title: '便签', score: 300, final_score: 300, ...prices }
  for (const [url, path] of [
    ['/pages/integral/purchase?id=1', 'integral/direct'],
    ['/pages/cart/purchase?ids=1', 'integral/cart_order'],
  ] as const) {
    const page = await openPage(url, { answers: { [path]: { info, lists: [] } } })
    expect(page.text()).toContain('商品价格')
    expect(page.text().includes('去付款')).toBe(payable)
  }
})

test('points that the server sends as texts, like "300.00", are added up as numbers', async () => {
  const prices = { price: '9.90', total_price: '9.90', final_price: '9.90', coupon_money: '0.00' }
  const points = { final_score: '300.00', deduction_score: '50.00', deduction_price: '0.50', integral: 900 }
  const info = { title: '便签', score: 300, ...prices, ...points }
  const page = await openPage('/pages/integral/purchase?id=1', { answers: { 'integral/direct': { info } } })
  // This gives 300 + 50 points and 9.90 - 0.50 in money. Joined as texts, the points would read
  // 300.0050.00.
  await page.tap('.points')
  expect(page.text()).toContain('350积分+9.40元')
})
