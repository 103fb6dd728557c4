/*
 * Drives the "me" tab through first loads, returns from other pages and taps, with the answer to
 * `home/center` supplying most of what it shows. The shared `info` is spread into each answer and
 * overridden there, so one test can't alter it for the next. Besides the data on screen, the tests
 * follow where taps lead, by reading the page stack, the route on top or the address put into
 * storage.
 */
import { expect, test, vi } from 'vitest'
import { back, relaunch } from '@/runtime/stack'
import { emptyPages, openPage } from '../../../tests/openPage'

const info = {
  vip_level: 2,
  nickname: '小林',
  verify_status: 1,
  mobile: '138****8000',
  mobile_full: '13800138000',
  level_name: '学士',
  level: 3,
  day_num: 42,
}

test('the tab shows a gift or "审核中" only while the server reports it, and can be loaded again', async () => {
  const answers: Record<string, unknown> = { 'home/center': 'offline', 'base/qrcode': { qrcode: '/qr.png' } }
  const page = await openPage('/pages/me/me', { answers })
  expect(page.find('.loading')).toBeUndefined()
  expect(page.text()).not.toContain('审核中')
  await page.tap('加载失败，点击重试')
  expect(page.sent('home/center')).toHaveLength(2)

  // Changing `answers` alone shows nothing. Leaving for the settings and coming back makes the tab
  // ask again, and that request picks up the new answer.
  async function comeBack(answer: unknown) {
    answers['home/center'] = answer
    await page.tap('功能设置')
    back()
    await page.settle()
  }
  await comeBack({ info: { ...info, verify_status: 0 }, welfare: { title: '礼包' } })
  expect(page.text()).toContain('(审核中)')
  expect(page.text()).toContain('礼包')
  // The server may say "no gift" with null, false or an empty string, and each must hide the
  // button that activates it.
  for (const welfare of [null, false, '']) {
    await comeBack({ info, welfare })
    expect(page.text()).not.toContain('立即激活')
  }
  expect(page.text()).not.toContain('审核中')
  // One request for the QR code covers the failed start, the retry and all the returns so far,
  // unlike `home/center`, which is asked anew.
  expect(page.sent('base/qrcode')).toHaveLength(1)
  // A failed reload must leave the data of the last good answer on screen.
  await comeBack('offline')
  expect(page.text()).toContain('小林')

  const banner = (url: string) => ({ image: `${url}.png`, url })
  await comeBack({ info: { ...info, vip_level: null }, lists: [banner('/1'), banner('/2')] })
  expect(page.find('.advert img[src$="/2.png"]')).toBeDefined()
  expect(page.text()).not.toContain('普通用户')
  // Going from two banners to one must not leave an element of the earlier set behind.
  await comeBack({ info, lists: [banner('/3')] })
  expect(page.root.querySelectorAll('.advert')).toHaveLength(1)
})

test('a banner’s link carries the session of the user who is signed in now', async () => {
  const page = await openPage('/pages/me/me', {
    pages: {
      './pages/me/me.vue': () => import('./me.vue'),
      './pages/webview/index.vue': () => import('../webview/index.vue'),
    },
    answers: { 'home/center': { info, lists: [{ image: '/b.png', url: 'https://act.example/?id=1' }] } },
  })
  // The user changes after the page has loaded, so the link has to read the token when the banner
  // is tapped. A token remembered from loading would not end in "other".
  page.storage.set('user', { id: 8, token: 'other' })
  await page.tap('.advert')
  expect(page.storage.get('jump_url')).toBe('https://act.example/?id=1?&code=qaduother')
  expect(page.sent('base/advert_view').map(({ fields }) => fields)).toEqual([{ type: 1 }])
})

test('coins are sold only in the iPhone app; a browser on an iPhone shows the records of past purchases', async () => {
  const agent = vi.spyOn(navigator, 'userAgent', 'get')
  const answers = { 'home/center': { info: { ...info, balance: '30.00' } } }
  // Gives the route that the coins entry leads to, or undefined if the page has no such entry. The
  // user agent is set before the page opens, so that it is in place for whatever the page reads
  // while loading.
  const open = async (edition: 'app' | 'web', system: string) => {
    agent.mockReturnValue(system)
    const page = await openPage('/pages/me/me', { edition, answers })
    if (!page.find('.coins')) return undefined
    expect(page.text()).toContain('我的医学币：30.00充值')
    await page.tap('.coins')
    return page.top().route
  }
  expect(await open('app', 'iPhone')).toBe('pages/recharge/recharge')
  expect(await open('web', 'iPhone')).toBe('pages/rechargeRecord/rechargeRecord')
  expect(await open('web', 'Android')).toBeUndefined()
  agent.mockRestore()
})

test('each figure and entry leads to its own page, and the whole phone number shows only when asked for', async () => {
  const figures = { join_num: 3, course_num: 7, coupon_num: 5, amount: '8.80', integral: 66 }
  // The real tab is named after the spread, so its entry wins over one with the same path in
  // `emptyPages`.
  const page = await openPage('/pages/me/me', {
    pages: { ...emptyPages, './pages/me/me.vue': () => import('./me.vue') },
    answers: { 'home/center': { info: { ...info, ...figures } } },
  })
  expect(page.text()).not.toContain(info.mobile_full)
  expect(page.text()).toMatch(/学士V3\s*臻享会员/)
  // The number is its own switch: a tap on the masked form shows the whole one, and a tap on that
  // masks it again.
  await page.tap(info.mobile)
  expect(page.text()).toContain(info.mobile_full)
  await page.tap(info.mobile_full)
  expect(page.text(), 'hidden again').not.toContain(info.mobile_full)
  for (const [target, url] of [
    ['[aria-label=我的主页]', '/pages/me/personal?id=10001'],
    ['.card', '/pages/members/members'],
    ['42 已学习天数', '/pages/study/study'],
    ['3 获得勋章数', '/pages/me/medal'],
    ['7 获得点赞数', '/pages/me/fork'],
    ['5 获得优惠券', '/pages/coupon/coupon'],
    ['红包: 8.80', '/pages/share/balance'],
    ['积分: 66', '/pages/integral/integralList'],
    ['立即兑换', '/pages/integral/index'],
    ['粉丝专属', '/pages/lesson_get_3/lesson_get_3'],
    ['我的小组', '/pages/group/group'],
    ['我的课程', '/pages/study/studyList'],
    ['我的订单', '/pages/order/order_list?left=1'],
    ['帮助中心', '/pages/me/help_center'],
  ] as const) {
    await page.tap(target)
    expect(page.stack().at(-1), target).toBe(url)
    // Each row starts from a freshly launched tab, because the tap before it has led to another
    // page.
    relaunch('/pages/me/me')
    await page.settle()
  }
})

test('old links to the user’s courses lead to the study tab', async () => {
  const page = await openPage('/pages/me/learn', {
    pages: { ...emptyPages, './pages/me/learn.vue': () => import('./learn.vue') },
  })
  // The stack holds the study tab alone, so going back can't land on the old address and be
  // redirected again.
  expect(page.stack()).toEqual(['/pages/study/study'])
})
