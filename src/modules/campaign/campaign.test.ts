import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

const group = { nickname: '小林', avatar: '', dough_nickname: '', dough_avatar: '', finish_time: 4e9 }
const claim = 'act/summer/free_action'

const sdk = window.wx
/** What the browser's menu sends now. */
let offered: { link: string; success(): void; cancel(): void }
let payments: string[]

beforeEach(() => {
  vi.useFakeTimers()
  payments = []
  window.wx = {
    ready: fn => fn(),
    updateAppMessageShareData: shared => {
      offered = shared
    },
    updateTimelineShareData() {},
    chooseWXPay: ({ complete }) => complete({ errMsg: `chooseWXPay:${payments.shift()}` }),
  }
})
afterEach(() => {
  window.wx = sdk
})

function openOffer(type: number, data: object = {}, options: Parameters<typeof openPage>[1] = {}) {
  return openPage(`/pages/activity/summer/group?id=5&type=${type}&sid=3`, {
    edition: 'web',
    ...options,
    answers: {
      'act/summer/info': {
        product: { id: 6, name: '商品', price: '9.90', buy_status: '0' },
        info: { type: '2' },
        share: { title: '一起领', subtitle: '', share_img: '', mid: 7 },
        ...data,
      },
      [claim]: {},
      'act/summer/dough_action': {},
      ...options.answers,
    },
  })
}

test.each([
  [1, 0, '邀请好友参团', { dough: group }],
  [2, 1, '分享免费领', {}],
  [3, 1, '分享免费领', {}],
  [4, 0, undefined, {}],
])('mechanic %i: a share claims %i times', async (type, times, control, data) => {
  const page = await openOffer(type, data)
  expect(offered.link).toMatch(`#/pages/activity/summer/group?id=5&type=${type}&sid=7`)
  // The first share claims without the page's own button, the second doesn't.
  offered.cancel()
  offered.success()
  await page.settle()
  expect(page.sent(claim).map(({ fields }) => fields)).toEqual(times ? [{ id: '5' }] : [])
  const loads = page.sent('summer/info').length
  await vi.advanceTimersByTimeAsync(1500)
  expect(page.sent('summer/info')).toHaveLength(loads + times)
  if (!control) return

  await page.tap(control)
  expect(page.text()).toContain('点击右上角分享到朋友圈')
  offered.success()
  await page.settle()
  expect(page.sent(claim)).toHaveLength(2 * times)
})

test('in the app the menu tells whether something was shared; inside it the tap claims', async () => {
  window.phoneHost = { share: async () => false }
  const page = await openOffer(2, {}, { edition: 'app' })
  await page.tap('分享免费领')
  await vi.waitFor(() => page.tap('微信好友'))
  await page.settle()
  expect(page.sent(claim)).toHaveLength(0)
  delete window.phoneHost

  const inside = await openOffer(2, {}, { insideApp: true })
  await inside.tap('分享免费领')
  expect(inside.posted().map(({ title }) => title)).toEqual(['分享参数'])
  expect(inside.sent(claim)).toHaveLength(1)
})

test('an answer that comes late shares nothing over another page, but on the way back', async () => {
  const answers: ((data: object) => void)[] = []
  const page = await openOffer(
    1,
    {},
    { answers: { 'act/summer/info': () => new Promise(resolve => answers.push(resolve)) } },
  )
  push('/pages/activity/summer/group?id=8&type=2')
  await page.settle()
  const data = { product: {}, info: { type: 2 }, share: { title: '一起领', mid: 7 } }
  answers[1]!(data)
  await page.settle()
  answers[0]!(data)
  await page.settle()
  expect(offered.link).toContain('id=8')
  back()
  await page.settle()
  expect(offered.link).toContain('id=5')
})

test('a seckill is ordered once, and each outcome of its payment is told', async () => {
  let orders = 0
  const page = await openOffer(
    4,
    { ms: [{ id: 91, title: '甲' }] },
    { answers: { 'act/summer/ms_action': () => ({ order_id: ++orders, prepay: { package: 'p' } }) } },
  )
  async function buy(outcome: string) {
    payments = [outcome]
    await page.tap('9.90元立即秒杀')
    await vi.advanceTimersByTimeAsync(500)
    await page.tap('确认')
    await page.settle()
    return page.toast()
  }
  expect(await buy('fail')).toBe('支付失败！')
  expect(await buy('cancel')).toBe('取消支付！')
  expect(await buy('ok')).toBe('支付成功！')
  expect(page.sent('ms_action').map(({ fields }) => fields)).toEqual(Array(3).fill({ id: 6, ms_id: 91 }))
  expect(page.find('button[disabled]')).toBeTruthy()
  const loads = page.sent('summer/info').length
  await vi.advanceTimersByTimeAsync(2000)
  await page.settle()
  expect(page.sent('summer/info')).toHaveLength(loads + 1)
  expect(page.find('button[disabled]')).toBeFalsy()
})

test('who has no exam yet is asked for it, and the page loads anew behind its cover', async () => {
  let type: unknown = '0'
  const page = await openOffer(
    1,
    {},
    {
      answers: {
        'act/summer/info': () => ({ product: { id: 6, name: '商品' }, info: { type }, share: {} }),
        'act/summer/type_action': ({ fields }: any) => ({ code: fields.type === 2 && type === '0' ? 1 : 0 }),
      },
    },
  )
  await vi.advanceTimersByTimeAsync(500)
  await page.tap('确认')
  type = 2
  expect(page.sent('type_action')[0]!.fields).toEqual({ type: 2 })
  expect(page.find('.page-cover')).toBeTruthy()
  await vi.advanceTimersByTimeAsync(1500)
  await page.settle()
  expect(page.find('.page-cover')).toBeFalsy()
})
