import { afterEach, expect, test, vi } from 'vitest'
import type { CoinStore, StoreTransaction } from '@/platform/host'
import { endSession, forgetOthers } from '@/request/session'
import { back, push } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { openPage, type SentRequest } from '../../../tests/openPage'

// The store hangs on the global `window`, so without this step a test would inherit the store of
// the one before it.
afterEach(() => {
  window.phoneHost = undefined
})

const purchase = (transactionState: string | number = '1'): StoreTransaction => ({
  payment: { productid: 'coins.30' },
  transactionReceipt: 'receipt',
  transactionState,
})

/** A stand-in for the phone's app store. It keeps each paid transaction open until the app finishes it. */
function openStore(paid: StoreTransaction[] = [], changed: Partial<CoinStore> = {}) {
  // `open` holds the transactions that aren't finished, `bought` counts the calls of `buy`, and
  // `order` is the latest order. A method passed in `changed` replaces the one below, so a
  // replaced `buy` leaves these records untouched.
  const store = { open: [...paid], bought: 0, order: {} }
  window.phoneHost = {
    inAppPurchase: {
      channels: async () => [{ id: 'appleiap' }],
      products: async ids => ids.map(productid => ({ productid })),
      buy: async order => {
        store.bought++
        store.order = order
        const { productid, username } = order
        const bought = { ...purchase(), payment: { productid, username } }
        store.open.push(bought)
        return bought
      },
      restore: async () => [...store.open],
      // Transactions are compared by identity. The app has to hand back the very object that it
      // got from `buy` or `restore`; an equal copy would stay open.
      finish: async transaction => {
        store.open = store.open.filter(left => left !== transaction)
      },
      ...changed,
    },
  }
  return store
}

/**
 * There are two packs, `coins.6` and `coins.30`, so `.packs button` takes the first and
 * `:last-child` the second. Entries in `answers` replace the default answers of the same name.
 */
const open = (answers: Record<string, unknown> = {}, options = {}) =>
  openPage('/pages/recharge/recharge', {
    answers: {
      'recharge/index': {
        lists: [6, 30].map(money => ({ pack_id: `coins.${money}`, money })),
        balance: '8.00',
      },
      'recharge/pay_action': {},
      'recharge/recovery_action': {},
      ...answers,
    },
    ...options,
  })

test.each([
  ['credited', {}, 0],
  ['refused', { code: 0, msg: '稍后再试' }, 1],
  ['lost', 'offline', 1],
])('a receipt that is %s (answer: %j) leaves %i transactions open', async (_, answer, left) => {
  const store = openStore()
  const page = await open({ 'recharge/pay_action': answer })
  await page.tap('充值')
  expect(page.toast()).toBe('请选择您要购买的商品')
  await page.tap('.packs button:last-child')
  await page.tap('充值')
  const payment = { productid: 'coins.30', username: expect.stringMatching(/^ORDERID\d+$/) }
  expect(store.order).toEqual({ ...payment, manualFinishTransaction: true })
  expect(page.sent('pay_action').map(({ fields }) => fields)).toEqual([{ ...purchase(), payment }])
  expect(store.open).toHaveLength(left)
  // A credited receipt makes the page load its data a second time, as the balance has changed.
  // After a refusal or a lost answer there is only the request from opening the page.
  expect(page.sent('recharge/index')).toHaveLength(left ? 1 : 2)
  expect(page.loading()).toBeUndefined()
})

// The state may be the text '1' or the number 1. Here a refusal with code 0 closes the
// transaction, unlike a refusal by `pay_action`, while a lost answer or code 203 keeps it open for
// another attempt. State '2' is finished without asking the server, so being offline makes no
// difference.
test.each([
  ['1', {}, 0],
  [1, { code: 0, msg: '凭证已使用' }, 0],
  [1, 'offline', 1],
  ['1', { code: 203 }, 1],
  ['2', 'offline', 0],
])(
  'an open transaction of state %j, its recovery answered by %j: %i stay open',
  async (state, answer, left) => {
    const store = openStore([purchase(state)])
    const page = await open({ 'recharge/recovery_action': answer })
    expect(page.sent('recovery_action').map(({ fields }) => fields)).toEqual(
      state === '2' ? [] : [{ trans_data: [purchase(state)] }],
    )
    expect(store.open).toHaveLength(left)
  },
)

test('several taps buy once, and the receipt reaches the server even if the user has left the page', async () => {
  let paid = (_: StoreTransaction) => {}
  let asked = 0
  openStore([], {
    buy: () => {
      asked++
      return new Promise(resolve => (paid = resolve))
    },
  })
  // The recharge page is opened on top of another one, so that `back` has a page to return to
  // while the store is still busy.
  const page = await openPage('/pages/me/me', {
    answers: {
      'recharge/index': { lists: [{ pack_id: '30', money: 30 }] },
      'recharge/pay_action': {},
      'home/center': { info: {} },
    },
  })
  push('/pages/recharge/recharge')
  await page.settle()
  await page.tap('.packs button')
  await page.tap('充值')
  await page.tap('充值')
  expect([asked, page.loading()]).toEqual([1, '正在支付...'])
  back()
  await page.settle()
  expect(page.loading()).toBeUndefined()
  // The count is taken after the return, so the one extra request below can only come from the
  // late payment.
  const looks = page.sent('home/center').length
  paid(purchase())
  await page.settle()
  expect(page.sent('pay_action')).toHaveLength(1)
  expect(page.sent('home/center')).toHaveLength(looks + 1)
})

test('the user is told when the store has taken the money but our server doesn’t answer', async () => {
  vi.useFakeTimers()
  openStore()
  // This promise never settles, so only the page's own timer can end the loading message.
  const page = await open({ 'recharge/pay_action': () => new Promise(() => {}) })
  await page.tap('.packs button')
  await page.tap('充值')
  await vi.advanceTimersByTimeAsync(5000)
  expect([page.toast(), page.loading()]).toEqual(['已支付，正在确认，请稍候', undefined])
  vi.useRealTimers()
})

test('an earlier payment is credited before the user can buy again', async () => {
  vi.useFakeTimers()
  const store = openStore()
  const answers: Record<string, unknown> = { 'recharge/pay_action': 'offline' }
  // The answers are functions that look into `answers` at each request, so the test can change
  // them while the page stays open.
  const page = await open({
    'recharge/pay_action': () => answers['recharge/pay_action'],
    'recharge/recovery_action': () => answers['recharge/recovery_action'],
  })
  await page.tap('.packs button')
  await page.tap('充值')
  page.dialog()!.answer('ok')

  const recovery = held()
  // `answer()` is called once here, so the request gets a promise that stays pending until
  // `recovery.next` settles it.
  answers['recharge/recovery_action'] = recovery.answer()
  await page.tap('充值')
  await vi.advanceTimersByTimeAsync(5000)
  expect([page.dialog()?.title, store.bought]).toEqual(['上次充值还未到账', 1])
  page.dialog()!.answer('cancel')
  recovery.next('offline')
  await page.settle()
  expect([store.bought, store.open.length]).toEqual([1, 1])

  answers['recharge/recovery_action'] = {}
  // This tap only recovers the earlier payment: `bought` stays at 1 while the open transaction
  // disappears. Buying again takes a further tap.
  await page.tap('充值')
  expect([page.toast(), store.bought, store.open.length]).toEqual(['上次充值已到账', 1, 0])
  expect(page.sent('recharge/index')).toHaveLength(2)
  answers['recharge/pay_action'] = {}
  await page.tap('充值')
  expect([store.bought, store.open.length]).toEqual([2, 0])
  await vi.advanceTimersByTimeAsync(5000)
  expect(page.toast(), 'nothing is left to be confirmed').toBeUndefined()
  vi.useRealTimers()
})

test('a payment that isn’t credited yet is kept for the user who made it, even if others sign in meanwhile', async () => {
  const store = openStore()
  const service = window.phoneHost!.inAppPurchase!
  const { buy, restore } = service
  // The ID is passed once as the number 1 and later as the text '1'. Both have to count as the
  // same user.
  const openAs = (id: number | string, answer?: unknown) => {
    endSession()
    forgetOthers(Number(id))
    return open({ 'recharge/pay_action': answer }, { user: { id, token: `of ${id}` } })
  }
  const first = await openAs(1, 'offline')
  await first.tap('.packs button')
  await first.tap('充值')
  expect(first.sent('pay_action')).toHaveLength(1)

  let sell = () => {}
  // The original `buy` runs only when `sell` is called. The second user's transaction therefore
  // enters the store after the first user has signed in again.
  service.buy = order => new Promise(resolve => (sell = () => resolve(buy(order))))
  vi.spyOn(console, 'error').mockReturnValue()
  // While `restore` fails, the second user's page can't learn from the store that the first user's
  // transaction is open.
  service.restore = () => Promise.reject(new Error('busy'))
  const second = await openAs(2)
  await second.tap('.packs button')
  await second.tap('充值')
  expect([second.dialog(), second.loading()], 'nothing is said of the first').toEqual([
    undefined,
    '正在支付...',
  ])

  service.restore = restore
  const again = await openAs('1')
  sell()
  await again.settle()
  // The second user's receipt must not be sent in the first user's session. Both transactions wait
  // in the store until each user opens the page again, which sends one recovery request per user.
  expect([again.sent('pay_action'), store.open.length], 'paid for by the second').toEqual([[], 2])
  for (const id of ['1', 2]) expect((await openAs(id)).sent('recovery_action')).toHaveLength(1)
  expect(store.open).toEqual([])
  expect(Object.keys(localStorage).filter(name => name.includes('ORDERID'))).toEqual([])
})

test('guests can’t buy coins, and a missing app store is reported only when the user tries to buy', async () => {
  const store = openStore()
  const guest = await open({}, { user: null })
  // No pack has been chosen, yet the guest gets the dialog about the failed purchase.
  await guest.tap('充值')
  expect([guest.dialog()?.title, store.bought]).toEqual(['购买失败', 0])

  window.phoneHost = {}
  const page = await open()
  expect([page.toast(), page.dialog()]).toEqual([undefined, undefined])
  await page.tap('.packs button')
  await page.tap('充值')
  expect(page.toast()).toBe('支付环境异常，请稍后再试！')

  // The page is still the one opened without a store. It gets as far as the failing `channels`, so
  // it looks for the store at the time of the tap.
  openStore([], { channels: () => Promise.reject(new Error('busy')) })
  await page.tap('充值')
  expect(page.dialog()?.title).toBe('支付错误')
})

test('if the app store doesn’t answer, the user can buy again, and the late purchase is still credited', async () => {
  vi.useFakeTimers()
  const { answer: buy, waiting } = held<StoreTransaction>()
  openStore([], { buy })
  const page = await open()
  await page.tap('.packs button')
  await page.tap('充值')
  await page.tap('充值')
  // The event stands for a return to the app. One second later the page gives up waiting, which
  // unlocks the button; the second tap above was still ignored.
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.advanceTimersByTimeAsync(1000)
  await page.settle()
  expect([waiting.length, page.loading()]).toEqual([1, undefined])
  await page.tap('充值')
  // Both purchases are completed, the abandoned one and the new one, and each must send its
  // receipt.
  for (const sell of waiting) sell(purchase())
  await page.settle()
  expect(page.sent('pay_action')).toHaveLength(2)
  vi.useRealTimers()
})

test('the page shows the balance, and leads to the list of top-ups', async () => {
  const page = await open({
    'recharge/logs': ({ fields }: SentRequest) => ({
      list: [{ money: 5 + Number(fields.page), create_time: `06-0${fields.page}` }],
      more: fields.page === '1',
    }),
  })
  expect(page.text()).toContain('我的医学币: 8.00')
  expect(page.text()).toContain('30 ￥30')
  await page.tap('充值记录')
  expect(page.stack().at(-1)).toBe('/pages/rechargeRecord/rechargeRecord')
  expect(page.text()).toMatch(/06-01\+6.*06-02\+7/)
})
