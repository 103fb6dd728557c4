/*
 * Tests the two pages that present the membership, mostly with the same `centre` data and a
 * different `info` about the user. The tests tap through what each kind of user sees and compare
 * the address that opens. They cover paying members, people without membership, and the change
 * from no membership to a trial.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage } from '../../../tests/openPage'

/**
 * Makes two rows with the ids `first + 1` and `first + 2`: `rows(20, '题库')` gives 题库1 with id 21
 * and 题库2 with id 22. The addresses expected below rely on these ids.
 */
const rows = (first: number, name: string, more = {}) =>
  [1, 2].map(n => ({ id: first + n, title: `${name}${n}`, ...more }))
const centre = {
  banner: [{ image: '/b.png', url: '/pages/me/medal' }],
  videos: rows(10, '课程', { label: ['高频'], sale_num: 5, video_num: 12 }),
  exams: rows(20, '题库'),
  lists: rows(30, '教材', { vip_price: '9.90', discount_price: '5.00', sale_num: 3, cover_img: '/book.png' }),
  welfare: { title: '新人礼包' },
  rights: ['客服', '答疑群'].map((title, i) => ({ title, subtitle: `加${title}`, wx_path: `/qr${i}.png` })),
}
const openVip = '/pages/tabbar/member/openVip'
/**
 * The two pages under test come after the spread, so that they replace any entries of `emptyPages`
 * with the same path.
 */
const pagesHere = {
  ...emptyPages,
  './pages/members/members.vue': () => import('@/pages/members/members.vue'),
  './pages/tabbar/member/member.vue': () => import('@/pages/tabbar/member/member.vue'),
}

// Each case names the page, then what 在线模考 and 题库2 open there, since the two pages lead to
// different places.
test.each([
  [
    '/pages/members/members',
    '/pages/examination_mock/month',
    '/#/pages/tabbar/member/goodsDetails?id=22&code=qadusample-user',
  ],
  [
    '/pages/tabbar/member/member',
    '/pages/tabbar/member/vipExclusive?type=1',
    '/pages/tabbar/member/goodsDetails?id=22',
  ],
])('on %s, members can open all their services and courses', async (url, mock, bank) => {
  // Both offer pictures are set although this user is a paying member, so the check that neither
  // is shown means something. A `vip_discount` of 88 must read as 8.8折.
  const info = {
    vip_level: 3,
    vip_status: 1,
    vip_text: '2027-01-31到期',
    guide_status: 1,
    video_num: 8,
    exam_num: 200,
    vip_discount: 88,
    trial_status: 1,
    first_icon: '/offer1.png',
    bottom_icon: '/offer2.png',
  }
  const page = await openPage(url, { answers: { 'card/index': { ...centre, info } }, pages: pagesHere })
  expect(page.text()).toMatch(/臻享会员\s*2027-01-31到期\s*续费/)
  expect(page.find('img[src*="/offer"]'), 'nothing more to buy').toBeUndefined()
  expect(page.text()).toMatch(/VIP视频共8课时VIP题库共200/)
  expect(page.text()).toContain('课程2高频5人学习12课时')
  expect(page.text()).toContain('优选商品8.8折')
  expect(page.text()).toContain('教材2¥9.90已优惠5.00元3人已购买')
  expect(page.find('img[src$="/book.png"]')).toBeDefined()
  for (const [target, opened] of [
    ['续费', openVip],
    ['随身笔记', '/pages/tabbar/member/vipExclusive?type=0'],
    ['在线模考', mock],
    ['常见问题', '/pages/tabbar/member/commonProblem'],
    ['题库2', bank],
    ['教材2', '/pages/course_purchase/course?id=32'],
    ['VIP反馈专区专属通道快速反馈', '/pages/setting/opinion'],
    ['VIP常见问题常见问题一页通', '/pages/tabbar/member/commonProblem'],
  ] as const) {
    // The tap must find its target on the page under test, so each round goes back and waits
    // before the next one begins.
    await page.tap(target)
    expect(page.opened(), target).toBe(opened)
    back()
    await page.settle()
  }
  // These services open a QR code on the page itself. The texts join a right's title and subtitle:
  // 客服 and 加客服 give 客服加客服.
  for (const [target, code, text] of [
    ['专属辅导', '/qr0.png', '客服加客服'],
    ['VIP专属答疑群群聊答疑氛围好', '/qr1.png', '答疑群加答疑群'],
  ] as const) {
    await page.tap(target)
    expect(page.find(`img[src$="${code}"]`), target).toBeDefined()
    expect(page.text()).toContain(text)
  }
  expect(!!page.find('img.savable'), 'by a long press').toBe(url === '/pages/members/members')
})

// `null` opens the page without a user, while `undefined` leaves the choice to `openPage`. Only
// the guest is sent to the login page when opening a course.
test.each([
  ['a guest', null, '/pages/login/login'],
  ['a user', undefined, '/#/pages/tabbar/member/goodsDetails?id=12&code=qadusample-user'],
])('%s without membership can open no service, but is offered a membership', async (_, user, course) => {
  const info = {
    vip_level: 0,
    trial_status: -1,
    guide_status: 1,
    first_icon: '/first.png',
    bottom_icon: '/bottom.png',
  }
  const page = await openPage('/pages/members/members?sid=9', {
    user,
    answers: { 'card/index': { ...centre, info } },
    pages: pagesHere,
  })
  expect(page.text()).toContain('免费体验已过期')
  expect(page.text()).toContain('新人礼包')
  expect(page.sent('card/index')[0]!.fields, 'who has sent the link').toEqual({ sid: '9' })
  // A refused service must leave the page stack at one page and show the offer instead. The offer
  // has to be gone before the next service is tapped, hence the wait.
  for (const service of ['随身笔记', '群聊答疑氛围好', '常见问题一页通']) {
    await page.tap(service)
    expect(page.stack(), service).toHaveLength(1)
    await page.tap('我再想想')
    await vi.waitFor(() => expect(page.find('我再想想')).toBeUndefined())
  }
  // Brings the offer back, because 立即开通 in the first round below is a button in it.
  await page.tap('随身笔记')
  for (const [target, opened] of [
    ['立即开通', openVip],
    ['开通会员', openVip],
    ['img[src$="/first.png"]', openVip],
    ['img[src$="/bottom.png"]', openVip],
    ['img[src$="/b.png"]', '/pages/me/medal'],
    ['课程2', course],
  ] as const) {
    await page.tap(target)
    expect(page.opened(), target).toBe(opened)
    back()
    await page.settle()
  }
  // The second round shows that the guide has closed after six taps on its picture, and that it
  // can be opened again.
  for (const time of ['first', 'second']) {
    expect(page.find('.guide img'), time).toBeUndefined()
    await page.tap('会员使用攻略')
    for (let step = 1; step <= 6; step++) await page.tap('.guide img')
  }
})

test('the free trial is claimed only after "确定", and trial members are still offered the paid membership', async () => {
  vi.useFakeTimers()
  // `info` and `isOpen` are read at each request, so changing them changes what the server answers
  // from then on. A successful claim raises `vip_level` to 4, which the next `card/index` answer
  // carries.
  let info = { vip_level: 0, trial_status: 1, guide_status: 1, bottom_icon: '/bottom.png' }
  let isOpen = false
  const page = await openPage('/pages/members/members', {
    answers: {
      'card/index': () => ({ info }),
      'card/trial_action': () => {
        if (!isOpen) return { code: 0, msg: '请稍后再试' }
        info = { ...info, vip_level: 4, trial_status: 0 }
      },
    },
  })
  // Answers the dialog and returns the number of claims sent so far, not just by this call, with
  // the toast. So the count stays 0 after a cancel, is 1 after the refused claim and 2 after the
  // successful one.
  async function claim(answer: 'cancel' | 'ok') {
    await page.tap('可免费体验VIP')
    page.dialog()!.answer(answer)
    await page.settle()
    return [page.sent('trial_action').length, page.toast()]
  }
  expect(await claim('cancel')).toEqual([0, undefined])
  expect(await claim('ok')).toEqual([1, '请稍后再试'])
  isOpen = true
  expect(await claim('ok')).toEqual([2, '领取成功'])
  // With fake timers, time passes only here. The page gets 1500 ms after the success message to
  // show the new membership.
  await vi.advanceTimersByTimeAsync(1500)
  await page.settle()
  expect(page.text()).toMatch(/体验会员\s*开通会员/)
  expect(page.find('img[src$="/bottom.png"]')).toBeDefined()
})
