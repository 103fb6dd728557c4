/*
 * Opens both promoter centres, `share` and `share2`, with faked answers and checks what they show,
 * what they request and which links they offer for sharing. `open` supplies default answers that a
 * test can override, and `insideWechat` captures the offered link, so that a test can play the
 * user's success or cancelling through its callbacks. Where an answer is a function, it can read
 * variables that the test changes between two steps, and so tells whether a page has loaded its
 * data again.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { productRoute } from '@/modules/sale/products'
import { back, push } from '@/runtime/stack'
import { createSampleServer } from '../../../server/sampleServer'
import { openPage, type SentRequest } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'
import { withdraw } from './withdrawals'

const product = {
  id: 9,
  title: '题库',
  subtitle: '含解析',
  cover_img: '/c.png',
  price: '9.90',
  money: '1.98',
}
/**
 * The second product has no `object_type` and no subtitle, so it opens in the points mall and is
 * shared with its title as the text. The first sends its counts as texts: '8' and '200' must add
 * up to 208, not to '8200'.
 */
const products = [
  { ...product, object_type: '2', object_id: 7, share_num: '8', virtual_share_num: '200' },
  { ...product, id: 10, subtitle: null, object_id: 8, share_num: 1, virtual_share_num: 2 },
]
const info = {
  amount: '120.50',
  amounting: '0.00',
  total_amount: '130.00',
  avatar: '/lin.png',
  nickname: '小林',
  cash_rule: '<p>次日到账</p>',
}

const wechat = insideWechat()
beforeEach(() => {
  vi.useFakeTimers()
})

/**
 * Answers given by a test are merged into the defaults and win where both have the same key.
 */
const open = (url: string, options: Parameters<typeof openPage>[1] = {}) =>
  openPage(url, {
    edition: 'web',
    ...options,
    answers: {
      'commission/index': { info, welfare: [] },
      'commission/listing': { lists: products, total_page: 1, total_num: 3, num: 0 },
      ...options.answers,
    },
  })

/**
 * The offered link carries the encoded address of the app after `app3Redirect=`. What follows `#/`
 * in it is the route that the share leads to, such as `pages/share/share`.
 */
const target = () => decodeURIComponent(wechat.offered.link.split('app3Redirect=')[1]!).split('#/')[1]

test('a product that is neither a course nor goods opens in the points mall', () => {
  expect(productRoute({ object_type: 1, object_id: 5 })).toBe('pages/course_purchase/course?id=5')
  expect(productRoute({ object_type: 3, object_id: 5 }, 15)).toBe('pages/integral/detail?id=5&pid=15')
  expect(productRoute({ object_id: 5 }, '')).toBe('pages/integral/detail?id=5&pid=')
})

test.each([
  ['/pages/share/share', 'app', [0, 1, 2, 3], '推广商品'],
  ['/pages/share/share', 'web', [0, 1, 2, 3], '推广商品'],
  ['/pages/share2/share', 'web', [1, 2, 3, 4], '商品推广'],
] as const)('%s (%s) requests its four tabs by the types %j', async (url, edition, types, first) => {
  const page = await open(url, { edition })
  // The first tab loads its list when the page opens, so three taps make up the four expected
  // requests.
  for (const tab of ['订单记录', '推广好友', '收益排行']) await page.tap(tab)
  expect(page.sent('listing').map(({ fields }) => Number(fields.type))).toEqual(types)
  expect(page.text()).toContain(first)
  expect(page.sent('base/qrcode')).toHaveLength(0)
})

test('the sample server tells the two promoter centres apart, whichever was opened before', async () => {
  const server = (await createSampleServer()).fetch
  const page = await openPage('/pages/share2/share', { edition: 'web', server })
  await vi.waitFor(() => expect(page.text()).toContain('立即赚￥'))
  push('/pages/share/share')
  await vi.waitFor(() => expect(page.text()).toContain('分享赚39.80红包'))
  await page.tap('订单记录')
  await vi.waitFor(() => expect(page.text()).toContain('购买了该商品'))
  // Going back shows the `share2` page again. Its friends must still come from its own centre,
  // though the last requests were those of `share`.
  back()
  await page.settle()
  await page.tap('推广好友')
  await vi.waitFor(() => expect(page.text()).toContain('已邀请好友22'))
})

test('opening the list of orders also loads the earnings above it again', async () => {
  let amounting = '0.00'
  const page = await open('/pages/share/share', {
    answers: { 'commission/index': () => ({ info: { ...info, amounting }, welfare: { title: '口诀手册' } }) },
  })
  expect(page.find('口诀手册'), 'a gift that waits').toBeDefined()
  // The sum changes only on the server, so it can appear only if the tap requests
  // `commission/index` again.
  amounting = '39.80'
  await page.tap('订单记录')
  expect(page.text()).toContain('39.80')
})

test('the ranking shows the user’s earnings as they were sent, and keeps them if an answer has none', async () => {
  let money: unknown = '0.00'
  const lists = [{ nickname: '王晴', money: '5.00', create_time: '2027-01-05', level_name: '护师', level: 3 }]
  const page = await open('/pages/share2/share', {
    answers: { 'commission/listing': () => ({ lists, total_page: 1, money, num: 4 }) },
  })
  // The text '0.00' is a real amount and gets shown, while the number 0 and the empty text count
  // as none, so 3.50 stays on the page in the last two rounds.
  for (const [sent, shown] of [
    ['0.00', '0.00元'],
    ['3.50', '3.50元'],
    [0, '3.50元'],
    ['', '3.50元'],
  ]) {
    money = sent
    await page.tap('推广好友')
    expect(page.text()).toContain('王晴护师Lv.3 2027-01-05')
    await page.tap('收益排行')
    expect(page.root.querySelector('.mine')!.textContent).toContain(`4小林同学${shown}`)
  }
})

test.each([
  ['share', /护理题库.*王晴购买了.*￥39.80.*3.98红包.*X7.*1月5日/, '王晴5.00红包'],
  ['share2', /护理题库.*王晴购买了.*X7.*1月5日.*￥39.80.*￥3.98/, '王晴5.00元'],
])('%s shows the orders, the friends and the ranking', async (folder, order, earner) => {
  const row = {
    title: '护理题库',
    nickname: '王晴',
    order_no: 'X7',
    arrival_time: '1月5日',
    create_time: '6日',
    cover_img: '/nursing.png',
  }
  // One row has the fields of an order, a friend and an earner at once, so the same answer serves
  // these three tabs.
  const lists = [{ ...row, product_price: '39.80', amount_money: '3.98', money: '5.00' }]
  const page = await open(`/pages/${folder}/share`, {
    answers: { 'commission/listing': { lists, total_page: 1 } },
  })
  expect(page.text()).toContain('小林同学')
  await page.tap('订单记录')
  expect(page.text()).toMatch(order)
  expect(page.find('[src="/nursing.png"]')).toBeDefined()
  await page.tap('推广好友')
  expect(page.text()).toMatch(/王晴.*6日/)
  await page.tap('收益排行')
  expect(page.text()).toContain(earner)
})

test('the server is told once that a tapped product was shared, and not if the user cancels', async () => {
  const page = await open('/pages/share2/share', { answers: { 'commission/share_action': {} } })
  expect(page.text()).toContain('已有208人赚钱')
  const reported = () => page.sent('share_action').map(({ fields }) => fields.id)
  // Until a product is tapped, the link leads to the centre itself, and sharing it reports
  // nothing.
  expect(target()).toBe('pages/share/share')
  wechat.offered.success()
  expect(reported()).toEqual([])

  const [first, second] = [...page.root.querySelectorAll<HTMLElement>('article footer button')]
  first!.click()
  expect(wechat.offered).toMatchObject({
    title: '小林同学种草了一个学习资料',
    img_url: expect.stringMatching(/c.png$/),
  })
  // The link is built from `object_id` 7 and the type 2, goods, whereas the report below names the
  // promotion's own id 9.
  expect(target()).toBe('pages/goods/detail?id=7&pid=10001')
  wechat.offered.cancel()
  expect(reported()).toEqual([])
  wechat.offered.success()
  // From the browser's menu, the user can share the same product a second time. The server isn't told again.
  wechat.offered.success()
  second!.click()
  expect(wechat.offered.desc).toBe('题库')
  await page.settle()
  const hint = () => page.find('好友购买成功赚收益')
  expect(hint()).toBeDefined()
  wechat.offered.success()
  await page.settle()
  // Sharing product 9 succeeded twice and was cancelled once, yet it is reported a single time.
  expect(reported()).toEqual([9, 10])
  await vi.waitFor(() => expect(hint()).toBeUndefined())
})

test('the promoter centre shows products, balance, ranking, friends and rules, and opens what is tapped', async () => {
  const page = await open('/pages/share/share', {
    answers: {
      'commission/listing': ({ fields: { page } }: SentRequest) => ({
        lists: [products[page - 1]],
        total_page: 2,
        other: { person_num: 22, num: 5 },
      }),
    },
  })
  // The list has two pages of one product each, so two pictures mean that the second page was
  // loaded too.
  expect(page.root.querySelectorAll('[src="/c.png"]')).toHaveLength(2)
  expect(page.text()).toMatch(/剩余120.50红包.*题库.*含解析.*￥9.90.*已有200人/)
  await page.tap('[role=group] article:last-of-type footer button')
  expect(target()).toBe('pages/integral/detail?id=8&pid=10001')
  for (const [button, opened] of [
    ['[role=group] article:last-of-type .product', '/pages/integral/detail?id=8'],
    ['120.50当前剩余红包', '/pages/share/balance_details'],
  ] as const) {
    await page.tap(button)
    // The address that the user's own tap opens has no `pid`, unlike the shared link above.
    expect(page.opened()).toBe(opened)
    back()
    await page.settle()
  }
  await page.tap('收益排行')
  expect(page.find('[aria-label=第2名]')).toBeDefined()
  for (const own of ['我的排名：5', '小林', '[src="/lin.png"]']) expect(page.find(own), own).toBeDefined()
  await page.tap('推广好友')
  expect(page.find('已邀请好友：22')).toBeDefined()
  await page.tap('立即邀请')
  expect(target()).toBe('pages/share/share')
  // When the user scrolls down, the compact head replaces the first one.
  for (const head of ['.top', '.compact']) {
    await page.tap(`${head} .rules`)
    expect(page.find('次日到账'), head).toBeDefined()
    await page.tap('我知道了')
    // The closed popup has to be gone first, or its text could still be found when the second head
    // is checked.
    await vi.waitFor(() => expect(page.find('次日到账')).toBeUndefined())
    await page.tap(`${head} .guide`)
    expect(page.find('2. 分享给好友'), head).toBeDefined()
    await page.tap('.van-popup [aria-label=关闭]')
    await vi.waitFor(() => expect(page.find('2. 分享给好友')).toBeUndefined())
  }
  await page.tap('[aria-label=回到首页]')
  expect(page.stack()).toEqual(['/pages/index/index'])
})

test('inside the app, the server is told of a share only when the app says that it has succeeded', async () => {
  const page = await open('/pages/share2/share', { insideApp: true })
  await page.tap('立即赚￥1.98')
  // The tap alone reports nothing; the report waits for the `shared` signal with result 1.
  expect(page.sent('share_action')).toHaveLength(0)
  await page.hearApp({ signal: 'shared', result: 1 })
  expect(page.sent('share_action')).toHaveLength(1)
})

test.each([
  ['share', '分享赚1.98红包'],
  ['share2', '立即赚￥1.98'],
])('a guest, whose link would earn nothing, signs in first: %s', async (folder, button) => {
  const page = await open(`/pages/${folder}/share`, { user: null })
  await page.tap(button)
  expect(page.stack().at(-1)).toBe('/pages/login/login')
})

test('after a withdrawal, the page loads the balance again, but not the lists', async () => {
  let amount = '120.50'
  let answer: object | 'offline' = {}
  const page = await open('/pages/share2/share', {
    answers: {
      'commission/index': () => ({ info: { ...info, amount } }),
      'commission/cash_action': () => answer,
    },
  })
  await page.tap('推广好友')
  const lists = page.sent('listing').length
  // Opens the withdrawal page above the centre, does `act` there and goes back, which is when the
  // centre can refresh its balance.
  const visit = async (act = async () => {}) => {
    push('/pages/share/withdrawal')
    await page.settle()
    await act()
    back()
    await page.settle()
  }
  await visit()
  expect(page.sent('commission/index')).toHaveLength(2)
  amount = '20.50'
  await visit(async () => void (await withdraw('100', 120.5)))
  expect(page.text()).toContain('20.50')
  await visit()
  // A plain visit adds one request and a visit with a withdrawal two: 2 + 2 + 1 = 5. The second
  // visit without a withdrawal thus causes no further reload.
  expect(page.sent('commission/index')).toHaveLength(5)
  // The balance has fallen though the answer gets lost: the withdrawal may have gone through, so
  // the page must load the balance in this case too.
  amount = '0.50'
  answer = 'offline'
  await visit(async () => void (await withdraw('20', 20.5)))
  expect(page.text()).toContain('0.50')
  expect(page.sent('listing')).toHaveLength(lists)
})
