/*
 * Opens the live lesson page as different visitors and checks how they are identified, how a
 * lesson is booked and what is shared. Identification comes first: a code is exchanged for an
 * openid at `live/authorize`, and the booking then sends that openid with the password. The tests
 * steer this through the browser's address, the stored `live_openid` and the global settings,
 * which are reset after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { settings } from '@/config/settings'
import { back } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { emptyPages, openPage, type PageOptions } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

const route = '/pages/live/index'
const card = { icon: '', name: '会员卡', label: [], first_price: '58.00', sale_num: 3 }

/**
 * The openid is built from the code, so `of-w1` proves that `w1` was exchanged. `live/index` has
 * cards only while no lesson id is sent. Answers given by a test come last and replace these.
 */
const open = (url: string, { answers, ...options }: PageOptions = {}) =>
  openPage(url, {
    edition: 'web',
    user: null,
    answers: {
      'live/authorize': ({ fields }: any) => ({ openid: `of-${fields.code}` }),
      'live/index': ({ fields }: any) => ({ cards: fields.id ? [] : [card] }),
      'live/subscribe': { id: 9, er_code: '/room.svg' },
      ...answers,
    },
    ...options,
  })

type Opened = Awaited<ReturnType<typeof open>>
const codes = (page: Opened) => page.sent('live/authorize').map(({ fields }) => fields.code)

// The address, the account and the phone host are global, so a value left behind would change how
// the next visitor is identified.
afterEach(() => {
  history.replaceState(null, '', '/')
  settings.wechatAccount = ''
  window.phoneHost = undefined
})

const book = '[type=submit]'
const stored = { live_openid: 'known' }

// `asks` lists the codes sent to the server. With `?state=5` alone, WeChat has sent the visitor
// back without a code: `recognise` then neither identifies them nor asks again, which would send
// them round in circles. With a stored openid and no code, it has nothing to ask.
test.each([
  { way: 'back from WeChat', search: '?code=w1&state=5', url: route, asks: ['w1'], openid: 'of-w1' },
  { way: 'with a code in the link', url: `${route}?code=w2`, asks: ['w2'], openid: 'of-w2' },
  { way: 'already known', url: route, storage: stored, asks: [], openid: 'known' },
  { way: 'from the app', url: `${route}?code=qadusample-user`, storage: stored, asks: [], openid: 'known' },
  { way: 'in a web view of the app', url: route, insideApp: true as const, asks: [], openid: undefined },
  { way: 'refused by WeChat', search: '?state=5', url: route, asks: [], openid: undefined },
])(
  'every visitor sees the materials: $way',
  async ({ search = '', url, asks, openid, storage, insideApp }) => {
    history.replaceState(null, '', `/${search}`)
    const page = await open(url, { storage, insideApp })
    expect(codes(page)).toEqual(asks)
    expect(page.storage.get('live_openid')).toBe(openid)
    expect(page.find('会员卡')).toBeDefined()
    // The code works only once, so it must not stay in the address for a reload to send again.
    expect(location.search).toBe('')
  },
)

test('a visitor whom the page can’t identify is sent to WeChat first, before anything is loaded from the server', async () => {
  settings.wechatAccount = 'wx-account'
  window.phoneHost = {}
  // Mocked so that the test stays on the page and can read the address it would have left for.
  const leave = vi.spyOn(location, 'replace').mockImplementation(() => {})
  const page = await open(route)
  const address = new URL(leave.mock.calls[0]![0] as string)
  expect(Object.fromEntries(address.searchParams)).toMatchObject({
    appid: 'wx-account',
    redirect_uri: `${location.origin}/#${route}`,
    scope: 'snsapi_base',
  })
  // While the browser is leaving, `askWechat` returns a promise that never resolves, so the
  // loading that waits for it never starts.
  expect(page.requests.filter(({ path }) => path.startsWith('api/live'))).toEqual([])
})

test.each(['input', book])(
  'if WeChat’s code was refused, a tap on %s asks WeChat for a new one and books nothing',
  async target => {
    const page = await open(`${route}?code=used`, {
      answers: { 'live/authorize': { code: 0, msg: '授权已失效' } },
    })
    expect(page.storage.get('live_openid')).toBeUndefined()
    expect(page.find('会员卡')).toBeDefined()
    expect((page.find('input') as HTMLInputElement).readOnly, 'nothing typed is lost on the way').toBe(true)
    await page.tap(target)
    await page.tap('允许')
    // `used` came from the link and `sample-user` from the consent just given. The server refuses
    // both here, so there is still no openid to book with.
    expect(codes(page)).toEqual(['used', 'sample-user'])
    expect(page.sent('live/subscribe')).toEqual([])
  },
)

test('a double tap books the lesson only once, and the page then shows the QR code to scan', async () => {
  const booking = held()
  const page = await open(route, {
    storage: stored,
    answers: {
      'live/subscribe': booking.answer,
    },
  })
  await page.tap(book)
  expect(page.toast()).toBe('请输入密码')
  await page.type('input', '2027')
  await page.tap(book)
  // The first booking is still held back at this point, so this tap must not send a second
  // request.
  await page.tap(book)
  expect(page.sent('live/subscribe').map(({ fields }) => fields)).toEqual([
    { password: '2027', openid: 'known' },
  ])
  booking.next({ code: 0, msg: '密码错误' })
  await page.settle()
  // After a refusal the password stays in the input, and the form can be sent again.
  expect((page.find('input') as HTMLInputElement).value).toBe('2027')

  await page.tap(book)
  booking.next({ id: 9, er_code: '/room.svg' })
  await page.settle()
  expect(page.find('长按扫码预约')).toBeDefined()
  expect(page.find('img[src="/room.svg"]')).toBeDefined()
  // The page loads its materials twice: first without an id, then with the 9 that the booking
  // returned. The second answer has no cards, yet the card must stay.
  expect(page.sent('live/index').map(({ fields }) => fields.id)).toEqual(['', 9])
  expect(page.find('会员卡'), 'an empty list takes nothing away').toBeDefined()
})

test('the shared link has the server’s title, and each offer beside the lesson leads to its own page', async () => {
  const product = (id: number, title: string) => ({ id, title, price: '9.00', type: 1, buy_status: 0 })
  const { tap, text, stack, settle } = await open(route, {
    user: undefined,
    storage: stored,
    pages: { ...emptyPages, './pages/live/index.vue': () => import('./index.vue') },
    answers: {
      'live/index': {
        share: { title: '直播课', subtitle: '', share_img: '' },
        cards: [card],
        courses: [product(5, '题库甲'), product(6, '题库乙')],
        goods: [product(8, '图书甲'), product(9, '图书乙')],
      },
    },
  })
  const { title, link } = wechat.offered
  expect([title, link.split('#')[1]]).toEqual(['直播课', route])
  expect(text()).toMatch(/会员卡.*58\.00.*3人已购买/)
  // Where there are two products, the second is tapped, so a link that took the id of the first, 5
  // instead of 6, would be noticed.
  for (const [title, address] of [
    ['会员卡', '/pages/tabbar/member/openVip'],
    ['题库乙', '/pages/course_purchase/course?id=6'],
    ['图书乙', '/pages/goods/detail?id=9'],
  ] as const) {
    await tap(title)
    expect(stack().at(-1)).toBe(address)
    back()
    await settle()
  }
})
