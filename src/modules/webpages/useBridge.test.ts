/*
 * Checks what the app does with messages from a web page in its frame. A test opens the frame's
 * page, hands messages to `act`, lets the work settle and then looks at the requests, the toasts
 * and the page stack. The mock `pay` and the fake clock are set up anew before each test, so
 * neither payment outcomes nor running timers pass from one test to the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { replace } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'
import { useBridge } from './useBridge'

const pay = vi.fn()
beforeEach(() => {
  vi.useFakeTimers()
  pay.mockReset()
  window.phoneHost = { pay }
})
afterEach(() => {
  delete window.phoneHost
})

const host = '/pages/webview/index'
const lesson = { title: '单节支付', data: '{"id":202,"chapter_id":5}' }
const prepay = { package: 'prepay_id=1' }

test('a second tap doesn’t start a second payment; after a payment the study tab opens, even if the user has left the web page', async () => {
  const loading: unknown[] = []
  const order = () => {
    // This runs when the request arrives, so `loading` gets one entry per order and shows that the
    // loading sign is already up by then.
    loading.push(page.loading())
    return { prepay }
  }
  const page = await openPage(host, { answers: { 'course/single_action': order } })
  const { act } = useBridge()
  const outcomes = ['failed', 'paid']
  pay.mockImplementation(async () => outcomes.shift())

  act(lesson)
  // This tap comes before the first one has settled and must be dropped. Otherwise `loading` would
  // hold two entries.
  act(lesson)
  await page.settle()
  expect(loading).toEqual([''])
  expect(page.sent('course/single_action')[0]!.fields).toEqual({ id: 202, chapter_id: 5 })
  expect(pay).toHaveBeenCalledWith('wxpay', prepay)
  expect([page.toast(), page.loading()]).toEqual(['支付失败！', undefined])

  act(lesson)
  await page.settle()
  expect(page.toast()).toBe('支付成功！')
  // This tap falls into the 1500 ms between the payment and the change of tab. It must send
  // nothing: the count below stays at 2, one request for the failed payment and one for the
  // successful one.
  act(lesson)
  replace(host)
  await vi.advanceTimersByTimeAsync(1500)
  expect(page.sent('course/single_action')).toHaveLength(2)
  expect(page.stack()).toEqual(['/pages/study/study'])
})

test('if the server sends no payment data, nothing is paid, and the next tap asks the server again', async () => {
  const answers: unknown[] = [{}, 'offline', { code: 0, msg: '本节课程不单独出售' }]
  const page = await openPage(host, { answers: { 'course/single_action': () => answers.shift() } })
  const { act } = useBridge()
  for (let i = 1; i <= 3; i++) {
    act(lesson)
    await page.settle()
    // The count grows with every tap, so an attempt without payment data doesn't block the next
    // one.
    expect(page.sent('course/single_action')).toHaveLength(i)
    expect(page.loading()).toBeUndefined()
    if (i === 1) expect(page.toast(), 'nothing may be due').toBeUndefined()
  }
  expect(page.toast()).toBe('本节课程不单独出售')
  expect(pay).not.toHaveBeenCalled()
})

test('a user who buys the remaining lessons of a course pays the price that the web page has shown', async () => {
  const page = await openPage(host)
  useBridge().act({ title: '剩余课程支付', data: '{"id":202,"price":"59.00"}' })
  await page.settle()
  expect(page.sent('course/remaining_action')[0]!.fields).toEqual({ id: 202, price: '59.00' })
})

test.each([
  [true, '保存成功'],
  [false, '图片保存失败'],
])('the phone saves a web page’s poster, and a toast tells if that worked: %s', async (isSaved, toast) => {
  const savePicture = vi.fn(async () => isSaved)
  window.phoneHost = { savePicture }
  const page = await openPage(host)
  useBridge().act({ title: '保存相册', data: '/poster.png' })
  await page.settle()
  expect(savePicture).toHaveBeenCalledWith(`${location.origin}/poster.png`)
  expect(page.toast()).toBe(toast)
})

test('a campaign page can buy something at the server, but can’t call any other of the server’s endpoints', async () => {
  const page = await openPage(host)
  const { act } = useBridge()
  const buy = async (fields: object) => {
    act({ title: '活动内购买', data: JSON.stringify({ id: 1, sce: 's', sid: 7, val_id: 3, ...fields }) })
    await page.settle()
    return page.requests.at(-1)
  }
  // `buy` returns the latest request. Getting this same object back means that nothing was sent.
  const last = page.requests.at(-1)
  // The pattern for paths must match from start to end, so "..", a query, a line break or a host
  // in front makes it fail. The array needs the check for a string: as text, it would read
  // "act/camp/buy_action" and match.
  for (const api of [
    'setting/address_del',
    'order/order_cancel',
    'act/vip/choose',
    'act/../order/buy_action',
    'act/camp/buy_action?c=1',
    'act/camp/buy_action\n',
    'https://x/act/camp/buy_action',
    ['act/camp/buy_action'],
    null,
  ])
    expect(await buy({ api }), String(api)).toBe(last)
  expect(await buy({ api: 'act/camp/buy_action' })).toMatchObject({
    path: 'mobile/act/camp/buy_action',
    fields: { id: 1, sce: 's', sid: 7, val_id: 3 },
  })
  // This path doesn't end in "buy_action", so it is allowed by the fixed list. With `root`, the
  // prefix "mobile/" is left out.
  expect(await buy({ api: 'act/summer/ms_action', root: true, id: 6, ms_id: 91 })).toMatchObject({
    path: 'act/summer/ms_action',
    fields: { id: 6, ms_id: 91 },
  })
})

test('messages from a web page open the app’s pages; unknown and most damaged ones do nothing', async () => {
  // Where `host` is expected, the app must stay on the page. Membership is the one purchase that
  // needs no fields, so it opens even with damaged data.
  const table: [string, string, string][] = [
    ['购买课程', '{"id":5}', '/pages/course_purchase/course?id=5'],
    ['购买会员', 'damaged', '/pages/tabbar/member/openVip'],
    ['购买会员', '{"sce":"s"}', '/pages/tabbar/member/openVip?sce=s'],
    ['每日一练结果页', '{"id":5,"date":"2024-05-01"}', '/pages/practice/practice_end?id=5&date=2024-05-01'],
    ['活动内跳转购买', '{"type":2,"id":5}', '/pages/goods/detail?id=5'],
    ['活动内跳转购买', '{"type":"1","id":5,"sce":"a&b"}', '/pages/course_purchase/course?id=5&sce=a%26b'],
    ['购买课程', 'damaged', host],
    ['购买课程', 'null', host],
    ['constructor', '{}', host],
  ]
  for (const [title, data, url] of table) {
    const page = await openPage(host)
    useBridge().act({ title, data })
    expect(page.stack().at(-1), title).toBe(url)
  }
})
