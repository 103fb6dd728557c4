/*
 * Opens campaign pages against scripted server answers and checks what they send, show and offer
 * for sharing. Many tests go through `openOffer`, which lays a test's own data over a common
 * answer. They then tap, or report the outcome of a share through `wechat.offered`, and call
 * `settle` before they look at requests or text. As the timers are fake, a delayed reload or a
 * countdown moves on only when a test advances the clock. Answers given as functions or as objects
 * that a test changes later let the server's state change between two loads.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { studyChanges } from '@/modules/study/studyChanged'
import { back, push, replace } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { emptyPages, openPage } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'
import { useCampaign } from './useCampaign'

/**
 * The time is in seconds, and 4e9 lies in the year 2096, so this group doesn't run out during a
 * test. The empty `dough_nickname` means that no friend has joined yet.
 */
const group = { nickname: '小林', avatar: '', dough_nickname: '', dough_avatar: '', finish_time: 4e9 }
const claim = 'act/summer/free_action'

const wechat = insideWechat()
beforeEach(() => {
  vi.useFakeTimers()
})

/**
 * Three product fields hold picture addresses, all different, so that a test can tell which
 * picture is on screen. `mid` 7 must turn up as `sid=7` in the shared link, although the page
 * itself is opened with `sid=3`.
 */
const offerAnswer = {
  product: {
    id: 6,
    title: '/head',
    icon: '/product',
    content: '/more',
    name: '商品',
    subtitle: '含讲义',
    price: '9.90',
    money: '19.90',
    buy_status: '0',
  },
  info: { type: '2', view_num: 30, me_num: 12 },
  frees: ['阿美领取了'],
  share: { title: '一起领', subtitle: '', share_img: '', mid: 7 },
}

/**
 * The merge is shallow: a test that passes `info` replaces the whole `info` object, including
 * `view_num` and `me_num`. Entries in `options.answers` come last, so one for `act/summer/info`
 * wins, and `data` then has no effect.
 */
function openOffer(type: number, data: object = {}, options: Parameters<typeof openPage>[1] = {}) {
  return openPage(`/pages/activity/summer/group?id=5&type=${type}&sid=3`, {
    edition: 'web',
    ...options,
    answers: {
      'act/summer/info': { ...offerAnswer, ...data },
      [claim]: {},
      'act/summer/dough_action': {},
      ...options.answers,
    },
  })
}

// Each row holds the product type, how many claims the first share sends, the button that asks for
// a share, and extra data. Type 1 needs a group that is still open, as its button invites a friend
// to that group.
test.each([
  [1, 0, '邀请好友参团', { dough: group }],
  [2, 1, '分享免费领', {}],
  [3, 1, '分享免费领', {}],
  [4, 0, undefined, {}],
])('on a page of type %i, sharing claims the product %i times', async (type, times, control, data) => {
  const page = await openOffer(type, data)
  expect(page.sent('summer/info')[0]!.fields).toEqual({ id: '5', type: `${type}`, sid: '3' })
  expect(wechat.offered.link).toMatch(`#/pages/activity/summer/group?id=5&type=${type}&sid=7`)
  wechat.offered.cancel()
  await page.settle()
  expect(page.sent(claim), 'nothing was shared').toHaveLength(0)
  // Some products are free for users who share them. The first share claims such a product, even without a tap on the
  // page. The second share claims nothing.
  wechat.offered.success()
  wechat.offered.success()
  await page.settle()
  expect(page.sent(claim).map(({ fields }) => fields)).toEqual(times ? [{ id: '5' }] : [])
  // A claim is followed by one more load within 1.5 seconds, which fetches the new state. Types 1
  // and 4 claim nothing, so their count must stay the same.
  const loads = page.sent('summer/info').length
  await vi.advanceTimersByTimeAsync(1500)
  expect(page.sent('summer/info')).toHaveLength(loads + times)
  if (!control) return

  await page.tap(control)
  expect(page.text()).toContain('点击右上角分享到朋友圈')
  wechat.offered.success()
  await page.settle()
  // The tap makes the next share count again. For types 2 and 3 that gives one claim from the menu
  // and one after the tap, so 2 * 1 = 2; for type 1 it stays 2 * 0 = 0.
  expect(page.sent(claim)).toHaveLength(2 * times)
})

test.each([
  ['pages/activity/welfare/group?id=5&type=1', 'pages/activity/welfare/group?id=5&type=1&sid=7'],
  ['pages/activity/free/group?id=5&type=1', 'pages/activity/free/group?id=5&type=1&sid=7'],
  ['pages/activity/free/group?id=5&type=2', 'pages/activity/welfare/index'],
])('double festival: the link shared from %s leads to %s', async (url, link) => {
  const page = await openPage(`/${url}`, {
    edition: 'web',
    answers: { 'act/moon/info': offerAnswer },
  })
  expect(wechat.offered.link).toMatch(`#/${link}`)
  // The stored address is the page's own, without the `sid` that the shared link carries. In the
  // third row the two differ even more: the link leads to the welfare index, but the guest returns
  // to the gift.
  expect(page.storage.get('page'), 'where a guest comes back to').toBe(`/${url}`)
})

// The ids differ in source and kind: the free claim sends "5", the text from the page's address,
// while the seckill sends 6, the number from the loaded product. Type 2 names no button, because
// sharing from the menu is enough to claim it.
test.each([
  [1, '一键开团', 'summer/dough_action', {}],
  [2, undefined, 'moon/free_action', { id: '5' }],
  [4, '9.90元立即秒杀', 'summer/ms_action', { id: 6 }],
])('double festival, product type %i (%s): what is sent to %s is %j', async (type, button, path, fields) => {
  const page = await openPage(`/pages/activity/welfare/group?id=5&type=${type}`, {
    edition: 'web',
    answers: { 'act/moon/info': offerAnswer },
  })
  if (button) await page.tap(button)
  else wechat.offered.success()
  await page.settle()
  expect(page.sent(path).map(request => request.fields)).toEqual([fields])
})

test('a share that the user cancels claims nothing, neither in the app nor on a web page inside the app', async () => {
  const shared = vi.fn(async () => false)
  window.phoneHost = { share: shared }
  const page = await openOffer(2, {}, { edition: 'app' })
  await page.tap('分享免费领')
  // The choice of where to share isn't there at once after the tap, so `waitFor` repeats this tap
  // until it succeeds.
  await vi.waitFor(() => page.tap('微信好友'))
  await page.settle()
  expect(page.sent(claim)).toHaveLength(0)
  expect(shared).toHaveBeenCalledWith(
    'friend',
    expect.objectContaining({
      title: '一起领',
      href: expect.stringContaining('#/pages/activity/summer/group?id=5&type=2&sid=7'),
    }),
  )
  // `phoneHost` hangs on the global window. Without this line it would still be there for the
  // second half, which plays a web page inside the app, and for the tests after it.
  delete window.phoneHost

  const inside = await openOffer(2, {}, { insideApp: true })
  await inside.tap('分享免费领')
  expect(inside.posted().map(({ title }) => title)).toEqual(['分享参数'])
  // The app reports the end of a share in both cases, and only the result tells them apart: 2 must
  // not claim the product, 1 must.
  await inside.hearApp({ signal: 'shared', result: 2 })
  expect(inside.sent(claim)).toHaveLength(0)
  await inside.hearApp({ signal: 'shared', result: 1 })
  expect(inside.sent(claim)).toHaveLength(1)
})

test('the browser’s menu shares the page on screen, even if the page behind it finishes loading later', async () => {
  const late = held()
  const page = await openOffer(1, {}, { answers: { 'act/summer/info': late.answer } })
  push('/pages/activity/summer/group?id=8&type=2')
  await page.settle()
  const data = { product: {}, info: { type: 2 }, share: { title: '一起领', mid: 7 } }
  // The answers are released in reverse order: first the one for the page on top (id 8), then the
  // one for the page behind it (id 5). The late answer must not replace the link on offer, but its
  // own link has to appear once the user goes back.
  late.waiting[1]!(data)
  await page.settle()
  late.waiting[0]!(data)
  await page.settle()
  expect(wechat.offered.link).toContain('id=8')
  back()
  await page.settle()
  expect(wechat.offered.link).toContain('id=5')
})

test('a user who comes back to their buying group sees the friend who joined meanwhile', async () => {
  const dough = { ...group, avatar: '/lin', dough_avatar: '/mei' }
  const page = await openOffer(1, { dough })
  const loads = () => page.sent('summer/info').length
  await page.tap('邀请好友')
  expect(page.text()).toContain('点击右上角分享到朋友圈')
  // The server's answer holds this same object, so the change is what the next load returns. The
  // page learns of it only when it becomes visible again.
  dough.dough_nickname = '阿美'
  document.dispatchEvent(new Event('visibilitychange'))
  await page.settle()
  expect(page.text()).toContain('团长团员拼团成功')
  expect([...page.root.querySelectorAll('li img')].map(face => face.getAttribute('src'))).toEqual([
    '/lin',
    '/mei',
  ])
  // Now that the group is complete, another return to the page loads nothing. The two loads are
  // the one at the start and the one at the first return.
  document.dispatchEvent(new Event('visibilitychange'))
  expect(loads()).toBe(2)

  dough.dough_nickname = ''
  const second = await openOffer(1, { dough })
  // This time the friend joins while another page covers the group. No visibility event is fired
  // here, so going back must be enough to load the page again.
  push('/pages/welfare/welfare')
  dough.dough_nickname = '阿美'
  await second.settle()
  back()
  await second.settle()
  expect(second.text()).toContain('拼团成功')
  await second.tap('前往会员中心学习')
  expect(second.opened()).toBe('/pages/members/members')
})

// An empty object is truthy in JavaScript, so checking merely whether `dough` exists would take it
// for an open group and hide the button that opens one.
test('if the server sends an empty object as the buying group, the user can open a group', async () => {
  const dough = {}
  const page = await openOffer(1, { dough })
  expect(page.text()).toContain('2人成团 限时12小时一键开团')
  const gift = await openPage('/pages/free/group?id=5', {
    edition: 'web',
    answers: { 'free/info': { info: { id: 5, type: 3, object_title: '周卡' }, dough, share: {} } },
  })
  expect(gift.text()).toContain('一键开团')
})

test('a buying group whose time is up stays on screen until the server says that it has ended', async () => {
  const data: { dough?: typeof group } = {
    dough: { ...group, finish_time: Math.floor(Date.now() / 1000) + 60 },
  }
  const page = await openOffer(1, {}, { answers: { 'act/summer/info': () => ({ ...offerAnswer, ...data }) } })
  // The group ends on the server before its 60 seconds are over. After 90 seconds the page still
  // shows it, with the countdown at 00:00:00, as nothing has told the page yet. Only the load on
  // the return to the page brings the button for a new group.
  delete data.dough
  await vi.advanceTimersByTimeAsync(90_000)
  await page.settle()
  expect(page.text()).toMatch(/00:00:00.*邀请好友参团/)
  document.dispatchEvent(new Event('visibilitychange'))
  await page.settle()
  expect(page.text()).toContain('一键开团')
})

test('a seckill shows how each payment ended, and after a success it can’t be ordered until the page has loaded again', async () => {
  let orders = 0
  const page = await openOffer(
    4,
    {
      ms: [
        { id: 90, title: '甲' },
        { id: 91, title: '乙' },
      ],
    },
    { answers: { 'act/summer/ms_action': () => ({ order_id: ++orders, prepay: { package: 'p' } }) } },
  )
  // Plays one order from the tap to the closed dialog, with `outcome` as the result of the
  // payment. The message is read before the last 500 ms pass, because the dialog needs that time
  // to close.
  async function buy(outcome: string) {
    wechat.payments = [outcome]
    await page.tap('9.90元立即秒杀')
    await vi.advanceTimersByTimeAsync(500)
    await page.tap('乙')
    await page.tap('确认')
    const said = page.toast()
    await vi.advanceTimersByTimeAsync(500)
    expect(page.find('确认'), 'closed').toBeUndefined()
    return said
  }
  expect(page.text()).toContain('30:00:00')
  expect(await buy('fail')).toBe('支付失败！')
  expect(await buy('cancel')).toBe('取消支付！')
  expect(await buy('ok')).toBe('支付成功！')
  // Failed and cancelled payments leave the button usable, so three orders are sent. Each one
  // carries 91, the id of the chosen entry, and not 90, the first in the list.
  expect(page.sent('ms_action').map(({ fields }) => fields)).toEqual(Array(3).fill({ id: 6, ms_id: 91 }))
  expect(page.find('button[disabled]')).toBeTruthy()
  const loads = page.sent('summer/info').length
  await vi.advanceTimersByTimeAsync(2100)
  await page.settle()
  expect(page.sent('summer/info')).toHaveLength(loads + 1)
  expect(page.find('button[disabled]')).toBeFalsy()
})

test('a paid seckill is not ordered again, even if the server hears late of the payment', async () => {
  const product = { id: 6, name: '商品', price: '9.90', buy_status: 0 }
  const answers = { 'act/summer/ms_action': { prepay: { package: 'p' } } }
  // 3630 seconds are one hour and 30 seconds, so the countdown starts at about 01:00:30. The check
  // below looks only for "01:00:", which leaves room for some seconds to pass.
  const info = { type: 2, ms_time: Math.floor(Date.now() / 1000) + 3630 }
  const page = await openOffer(4, { product, info }, { answers })
  expect(page.text()).toContain('01:00:')
  const buy = () => page.tap('9.90元立即秒杀')
  // Two successful payments are prepared although only one may be used. A second order would
  // therefore go through as well, and the count of requests at the end would show it.
  wechat.payments = ['ok', 'ok']
  await buy()
  await vi.advanceTimersByTimeAsync(2500)
  await buy()
  // This opens the same product as a new page, so the knowledge that it is paid must outlive the
  // page that took the payment. `buy_status` is still 0 here, which means that the server hasn't
  // heard of the payment.
  replace('/pages/activity/summer/group?id=5&type=4')
  await page.settle()
  await buy()
  expect(page.toast()).toBe('已支付，正在确认，请稍候')
  product.buy_status = 1
  await buy()
  expect(page.text()).toContain('立即学习')
  expect(page.sent('ms_action')).toHaveLength(1)
})

test('a web page inside the app hands an order over to the app', async () => {
  const page = await openOffer(4, {}, { insideApp: true })
  await page.tap('9.90元立即秒杀')
  const [message] = page.posted()
  expect(message!.title).toBe('活动内购买')
  // The app gets the request path and the product's id as JSON text, so that it can place the
  // order itself. The id is the product's 6, not the 5 from the page's address.
  expect(JSON.parse(message!.data)).toEqual({ api: 'act/summer/ms_action', root: true, id: 6 })
})

test('a user who hasn’t chosen an exam is asked for it, and then a cover hides the page until it has loaded again', async () => {
  let type: unknown = '0'
  const page = await openOffer(
    1,
    {},
    {
      answers: {
        'act/summer/info': () => ({ product: { id: 6, name: '商品' }, info: { type }, share: {} }),
        'act/summer/type_action': ({ fields }: any) => ({ code: fields.type === 3 && type === '0' ? 1 : 0 }),
      },
    },
  )
  await vi.advanceTimersByTimeAsync(500)
  await page.tap('初级护师')
  await page.tap('确认')
  type = 3
  expect(page.sent('type_action')[0]!.fields).toEqual({ type: 3 })
  expect(page.find('.page-cover')).toBeTruthy()
  await vi.advanceTimersByTimeAsync(1500)
  await page.settle()
  expect(page.find('.page-cover')).toBeFalsy()
})

test('if the network fails during or after a claim, the page shows the claim as soon as the server can be reached', async () => {
  let isLost = true
  const answers = {
    [claim]: () => (isLost ? 'offline' : { code: 0, msg: '您已领取过了' }),
  }
  const page = await openOffer(2, {}, { answers })
  wechat.offered.success()
  await page.settle()
  const loads = () => page.sent('summer/info').length
  // The page loads again even though the claim got no answer, because the server may have carried
  // it out all the same.
  expect(loads()).toBe(2)
  isLost = false
  await page.tap('分享免费领')
  wechat.offered.success()
  await page.settle()
  await vi.advanceTimersByTimeAsync(0)
  // The server now refuses with the message that the product was claimed already. That also means
  // that the user has it, so the page loads a third time.
  expect(loads()).toBe(3)

  let isOffline = false
  const code = { password: '007', url: 'https://code.example/' }
  const info = {
    product: { id: 6, name: '商品', buy_status: 0, ...code },
    info: { type: 2 },
    share: { title: '领' },
  }
  const second = await openOffer(
    2,
    {},
    { answers: { 'act/summer/info': () => (isOffline ? 'offline' : info) } },
  )
  wechat.offered.success()
  await second.settle()
  // Here the claim itself succeeds, and the connection breaks only before the reload that follows
  // it. The button stays disabled until a retry has loaded the new state, so the user can't claim
  // twice meanwhile.
  isOffline = true
  await vi.advanceTimersByTimeAsync(1500)
  await second.settle()
  expect(second.find('button[disabled]')).toBeTruthy()
  isOffline = false
  info.product.buy_status = 1
  await second.tap('加载失败，点击重试')
  await second.settle()
  expect(second.find('.code')!.textContent).toContain('007')
  const copy = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  await second.tap('.code')
  expect([copy.mock.calls, second.toast()]).toEqual([[['007']], '复制成功'])
  const left = vi.spyOn(location, 'assign').mockImplementation(() => {})
  await second.tap('前往领取')
  expect(left).toHaveBeenCalledWith(code.url)
})

test('if a claim gets no answer, the next tap sends it again without another share', async () => {
  // Each claim takes the next outcome: two without an answer, then a refusal. The fourth claim
  // finds the list empty and gets undefined, which doesn't matter, as only its request is counted.
  const outcomes: unknown[] = ['offline', 'offline', { code: 0, msg: '稍后再试' }]
  const page = await openOffer(3, {}, { answers: { [claim]: () => outcomes.shift() } })
  expect(page.text()).toMatch(/^.*阿美领取了含讲义.*商品含讲义30人已成功领取.*剩余名额12人.*¥19.90/)
  for (const picture of ['/head', '/product', '/more'])
    expect(page.find(`img[src="${picture}"]`), picture).toBeDefined()
  const claims = () => page.sent(claim).length
  const share = async () => {
    wechat.offered.success()
    await page.settle()
  }
  await share()
  await share()
  expect(claims(), 'by the menu alone').toBe(2)
  // The user has already shared, and only the claim is still open. So this tap sends it by itself,
  // as the third request, and doesn't ask for another share.
  await page.tap('分享免费领')
  expect(claims()).toBe(3)
  expect(page.text()).not.toContain('点击右上角分享到朋友圈')
  // A refusal is an answer, so no claim is open any more. The tap now sends nothing and asks for a
  // share again; only that share leads to the fourth request.
  await page.tap('分享免费领')
  expect(page.text(), 'refused').toContain('点击右上角分享到朋友圈')
  expect(claims()).toBe(3)
  await share()
  expect(claims()).toBe(4)
})

test('a buying group that the user has opened is shown, even if the server’s answer was lost', async () => {
  let dough: typeof group | undefined
  // The server carries out the request, but its answer gets lost. The page can learn of the new
  // group only by loading again, which must happen without an error dialog.
  const openGroup = () => {
    dough = group
    return 'offline'
  }
  const page = await openOffer(
    1,
    {},
    {
      answers: {
        'act/summer/info': () => ({ ...offerAnswer, dough }),
        'act/summer/dough_action': openGroup,
      },
    },
  )
  // Earlier tests may have raised this counter, so the check at the end compares it with its value
  // here and not with a fixed number.
  const before = studyChanges.value
  await page.tap('一键开团')
  expect(page.dialog()).toBeUndefined()
  expect(page.find('邀请成功等待好友入团')).toBeTruthy()
  await page.tap('确定')
  await vi.advanceTimersByTimeAsync(500)
  expect(page.find('邀请成功等待好友入团'), 'closed').toBeUndefined()
  expect(studyChanges.value, 'the lists of study read it').toBeGreaterThan(before)
})

// The `mid` in the address marks a visitor who came through a friend's link. The gift has status
// 1, which can be claimed in the test below, where the address has no `mid`. Here the tap shows
// the group's picture code, and the share after it claims nothing.
test('friends who open a shared gift for the chat group are asked to join the group first', async () => {
  const page = await openPage('/pages/activity/groupWelfare/index?mid=7', {
    edition: 'web',
    answers: {
      'act/wed/halloween': {
        lists: [{ id: 9, receive_status: 1 }],
        share: { title: '福利', er_code: '/qr' },
      },
    },
  })
  await page.tap('立即领取')
  expect(page.find('img[src="/qr"]')).toBeTruthy()
  wechat.offered.success()
  await page.settle()
  expect(page.sent('halloween_action')).toHaveLength(0)
})

test('after a tap on a gift for the chat group, the next share claims it, even if another page was open meanwhile', async () => {
  const page = await openPage('/pages/activity/groupWelfare/index', {
    edition: 'web',
    answers: {
      'act/wed/halloween': {
        lists: [
          { id: 7, title: '丙', receive_status: '0' },
          { id: 8, title: '甲', receive_status: '2' },
          { id: 9, title: '乙', receive_num: 3, receive_status: '1' },
        ],
        share: { title: '本群福利', mid: 7 },
      },
      'act/wed/halloween_action': {},
    },
  })
  expect(wechat.offered.link).toMatch('#/pages/activity/groupWelfare/index?mid=7')
  await page.tap('.offer button')
  expect(page.toast()).toBe('暂无资格领取')
  wechat.offered.success()
  expect(page.text()).toMatch(/已领取.*乙已有 3 人 领取/)
  await page.tap('立即领取')
  push('/pages/activity/national/index')
  await page.settle()
  back()
  await page.settle()
  expect(page.sent('halloween_action')).toHaveLength(0)
  // Coming back to the page claims nothing by itself, but the tap is still remembered. The first
  // share uses it up, so the second one sends no further claim.
  wechat.offered.success()
  wechat.offered.success()
  await page.settle()
  expect(page.sent('halloween_action').map(({ fields }) => fields)).toEqual([{ id: 9 }])
})

// Types 1 and 2 are handed over for a share alone. Type 3 is the gift for a buying group, where
// sharing only invites friends, so no code may appear.
test.each([
  [1, true],
  [2, true],
  [3, false],
])('after sharing, a free gift of type %i shows the code that activates it: %s', async (type, isHanded) => {
  const page = await openPage('/pages/free/group?id=5', {
    edition: 'web',
    answers: {
      'free/info': { info: { id: 5, type: String(type), object_title: '周卡' }, share: { title: '领' } },
    },
  })
  expect(page.text()).not.toContain('恭喜你已')
  expect(wechat.offered.link).toMatch('#/pages/free/group?id=5&dough_id=')
  wechat.offered.success()
  await page.settle()
  expect(page.text().includes('恭喜你已')).toBe(isHanded)
})

test('when the countdown of a group ends, the page loads once more, not again and again', async () => {
  let left = 2000
  const page = await openPage('/pages/free/group?id=5', {
    edition: 'app',
    answers: {
      'free/info': () => ({
        info: { id: 5, type: 3, object_title: '周卡' },
        dough: { id: 1, status: '0', people_num: 2, expire_milliseconds: left },
        members: [{ avatar: '' }],
        share: { title: '领' },
      }),
    },
  })
  // From now on, each load returns a countdown that is already over. If the page took that as a
  // reason to load again, it would never stop. So only two loads are allowed: the one at the start
  // and the one when the 2000 ms run out.
  left = 0
  await vi.advanceTimersByTimeAsync(10_000)
  await page.settle()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(page.sent('free/info')).toHaveLength(2)
})

test('a campaign page is told to open no pop-up only when it has loaded again in the background', async () => {
  const quiet: boolean[] = []
  let isOffline = true
  const Shown = defineComponent(() => {
    useCampaign({
      load: request => request('act/summer/info'),
      apply: (_, isQuiet) => quiet.push(isQuiet),
      once: false,
    })
    return () => null
  })
  const { settle } = await openPage('/pages/me/medal', {
    pages: { ...emptyPages, './pages/me/medal.vue': async () => ({ default: Shown }) },
    answers: { 'act/summer/info': () => (isOffline ? 'offline' : { info: {} }) },
  })
  isOffline = false
  dispatchEvent(new Event('online'))
  await settle()
  push('/pages/me/help_center')
  await settle()
  back()
  await settle()
  dispatchEvent(new Event('online'))
  await settle()
  // The first value comes from the load that succeeds after the failed start, when the user hasn't
  // seen the page yet. The second belongs to the return from another page. Only the third load
  // replaces content already on screen without any action by the user, so only that one is quiet.
  expect(quiet).toEqual([false, false, true])
})
