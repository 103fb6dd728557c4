/*
 * Checks the page of an article and the page where it is paid for. A bought article is open from
 * the start; for others, price and sharing decide what a tap on the button does, and the tests
 * follow them through sharing, payment, reading to the end and going on to the next article.
 * `article` makes the server's answer. Where the server's state must change during a test, the
 * answer is a function that reads a variable such as `buy_status`, so the next request sees the
 * change. Several tests fake the timers to pass countdowns and delays at once.
 */
import { expect, test, vi } from 'vitest'
import { studyChanges } from '@/modules/study/studyChanged'
import { back, push } from '@/runtime/stack'
import { emptyPages, openPage, type SentRequest } from '../../../tests/openPage'

/**
 * Without `fields` the article is locked, costs 6.00 and can't be unlocked by sharing. The title
 * and the related article are named after the id, so the text tells which article is on screen: id
 * 2 gives 考点2 and 2的相关考点.
 */
const article = (fields: Record<string, unknown>) => ({
  info: {
    id: '1',
    title: `考点${fields.id ?? 1}`,
    content: '<p>正文</p>',
    read_num: '5',
    price: '9.90',
    real_price: '6.00',
    discount_time: '',
    score: '0',
    mine_score: '86',
    buy_status: '0',
    share_status: '0',
    read_status: '0',
    last_id: '',
    ...fields,
  },
  lists: [{ id: 90, title: `${fields.id ?? 1}的相关考点`, read_num: 3 }],
})

test.each([
  ['bought', { buy_status: '1' }, 'open'],
  ['free', { real_price: '0.00' }, 'cut, then open'],
  ['for sale', {}, 'cut, then checkout'],
  ['unlocked by sharing', { share_status: '1' }, 'cut, then offer'],
  ['offered for sharing, though that won’t unlock it', { share_status: '2' }, 'cut, then offer'],
  ['free and unlocked by sharing', { real_price: '0', share_status: '1' }, 'cut, then open'],
])(
  'an article that is %s is open or cut as it should be, also after a tap on its button',
  async (_, fields, way) => {
    const { find, tap, top } = await openPage('/pages/point/point?id=1', {
      answers: { 'material/info': article(fields) },
    })
    // The checkout is looked for first, then the offer, because the text may still be cut behind
    // either. A tap takes an article for sale from `cut` to `checkout`; a bought one has no
    // button, so `open` stays its single state.
    const state = () => {
      if (top().route === 'pages/point/purchase') return 'checkout'
      if (find('我要分享')) return 'offer'
      return find('.cut') ? 'cut' : 'open'
    }
    const states = [state()]
    if (find('点击查看全文')) {
      await tap('点击查看全文')
      states.push(state())
    }
    expect(states.join(', then ')).toBe(way)
  },
)

test.each([
  [['领取积分'], '/pages/index/signIn'],
  [['点击查看全文', '原价购买'], '/pages/point/purchase?id=1'],
  [['相关22'], '/pages/point/point?id=22'],
  [['每日一练'], '/pages/practice/practice'],
  // The advert's link is a full web address, but names a page of this app. So that page opens, not a web site.
  [['img[src="/advert.png"]'], '/pages/me/medal'],
  [['[aria-label=首页]'], '/pages/index/index'],
])('on the page of an article, a tap on %j leads to %s', async (taps, address) => {
  const related = [21, 22].map(id => ({ id, title: `相关${id}`, read_num: 3 }))
  const { tap, stack } = await openPage('/pages/point/point?id=1', {
    edition: 'web',
    pages: { ...emptyPages, './pages/point/point.vue': () => import('./point.vue') },
    answers: {
      'material/info': { ...article({ share_status: '1' }), lists: related },
      'base/advert': {
        lists: [{ type: '6', image: '/advert.png', url: 'https://web.example/#/pages/me/medal' }],
      },
    },
  })
  for (const target of taps) await tap(target)
  expect(stack().at(-1)).toBe(address)
})

test('reading an open article to its end earns points', async () => {
  // Runs the page's handler for reaching the bottom by hand. `article` has `read_status` 0, so the
  // points are still to be earned, and the request depends on whether the article is bought or
  // free.
  const read = async (fields: object) => {
    const { top, settle, sent, toast } = await openPage('/pages/point/point?id=3', {
      answers: { 'material/info': article({ id: '3', ...fields }), 'material/read_action': { score: '5' } },
    })
    top().run('reachBottom')
    await settle()
    return [sent('read_action').map(({ fields }) => fields), toast()]
  }
  for (const fields of [{ buy_status: '1' }, { real_price: '0.00' }])
    expect(await read(fields)).toEqual([[{ id: 3 }], '阅读完成，获得5积分'])
  expect(await read({}), 'only its beginning').toEqual([[], undefined])
})

test('text, price, countdown and unlocking always belong to the article on screen', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  // 90 seconds from now, in Unix seconds. The countdown then reads 0天00时01分 and about 30 seconds,
  // which the pattern below leaves open.
  const soon = Math.round(Date.now() / 1000) + 90
  // `last_id` links the articles in a ring, from 1 to 2 to 3 and back to 1. Article 3 can't be
  // loaded at first.
  const articles: Record<string, unknown> = {
    1: article({ id: '1', last_id: '2', discount_time: soon, share_status: '1', score: '3' }),
    2: article({ id: '2', last_id: '3', real_price: '0.00' }),
    3: 'offline',
  }
  // While `hold` is true, requests for an article wait here until the test calls their function.
  // The article is looked up at that moment, not when the request arrives.
  const held: (() => void)[] = []
  let hold = false
  const { tap, text, find, sent, settle, top } = await openPage('/pages/point/point?id=1&pid=7', {
    answers: {
      'material/info': ({ fields }: SentRequest) =>
        hold ? new Promise(resolve => held.push(() => resolve(articles[fields.id]))) : articles[fields.id],
      'material/share': {},
    },
  })
  expect(sent('material/info')[0]!.fields).toEqual({ id: '1', sid: '7' })
  expect(text()).toMatch(/阅读：5.*（0天00时01分\d\d秒后恢复原价￥9\.90.*正文/)
  // The current price 6.00, the full price 9.90 and the score 3 follow each other without a space.
  expect(text()).toContain('￥6.00￥9.903')
  expect(text()).toContain('我的积分86')
  expect(find('.van-button--loading'), '"下一篇" is ready').toBeUndefined()

  // The user opens the share menu for this article, and the next article arrives before a friend is chosen. The share
  // must still count for the first article.
  const openMenu = async () => {
    await tap('点击查看全文')
    await tap('我要分享')
    await vi.waitFor(() => expect(find('取消分享')).toBeDefined())
  }
  window.phoneHost = { share: async () => true }
  await openMenu()
  await tap('取消分享')
  vi.advanceTimersByTime(1000)
  await settle()
  expect(sent('material/share')).toEqual([])
  await openMenu()
  top().scroller!.scrollTop = 500
  await tap('下一篇')
  expect(text()).toMatch(/考点2.*相关阅读2的/)
  expect(top().scroller!.scrollTop, 'from its beginning').toBe(0)
  expect(text()).not.toMatch(/限时优惠|9\.90/)
  await tap('微信好友')
  delete window.phoneHost
  await vi.waitFor(() => expect(sent('material/share').map(({ fields }) => fields.id)).toEqual([1]))
  // The share has unlocked article 1, not article 2, which is on screen now. Article 2 is free, so
  // the next tap opens it without a payment.
  expect(find('.cut')).toBeDefined()
  await tap('点击查看全文')
  expect(find('.cut')).toBeUndefined()

  // If the next article can't be loaded, the page stays as it is, and another tap tries again.
  await tap('下一篇')
  expect(text()).toContain('考点2')
  expect(find('.cut')).toBeUndefined()
  // This discount ended about 510 seconds ago (90 less 600), so the time left is negative and is
  // taken as 0.
  articles[3] = article({ id: '3', last_id: '1', discount_time: soon - 600 })
  hold = true
  await tap('下一篇')
  await tap('下一篇')
  expect(held).toHaveLength(1)
  held.pop()!()
  await settle()
  expect(text()).toContain('考点3')
  // Article 2 was opened by a tap, but that doesn't carry over to article 3.
  expect(find('.cut')).toBeDefined()
  expect(text()).not.toContain('限时优惠')

  // The user goes to buy this article while the next one is loading. After the payment, the bought one must be on
  // screen.
  await tap('下一篇')
  await tap('点击查看全文')
  expect(sent('material/payment').map(({ fields }) => fields.id)).toEqual(['3'])
  // This is the answer for article 1, asked for before the user went to the payment. It must not
  // replace article 3, which the user is about to buy.
  held.pop()!()
  hold = false
  articles[3] = article({ id: '3', buy_status: '1' })
  back()
  await settle()
  expect(text()).toContain('考点3')
  expect(find('.cut')).toBeUndefined()
})

test.each([{}, 'offline'])(
  'an article opened by a share is known to the lists of study, after %j',
  async answer => {
    const share = vi.fn(async () => true)
    window.phoneHost = { share }
    // The server marks the article as bought before it answers. So even if the answer is lost,
    // loading the article again shows that the share has counted, and no error dialog is needed.
    let buy_status = '0'
    const page = await openPage('/pages/point/point?id=1', {
      answers: {
        'material/info': () => article({ share_status: '1', buy_status }),
        'material/share': () => {
          buy_status = '1'
          return answer
        },
      },
    })
    const before = studyChanges.value
    await page.tap('点击查看全文')
    await page.tap('我要分享')
    await vi.waitFor(() => expect(page.find('取消分享')).toBeDefined())
    await page.tap('微信好友')
    await vi.waitFor(() => expect(studyChanges.value).toBeGreaterThan(before))
    expect([page.find('.cut'), page.dialog()]).toEqual([undefined, undefined])
    const href = `${location.origin}/#/pages/point/point?id=1`
    expect(share).toHaveBeenCalledWith('friend', expect.objectContaining({ summary: '考点1', href }))
    delete window.phoneHost
  },
)

test('an article opens by itself after the payment, and two taps order it once', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  let preview: unknown = 'offline'
  let buy_status = '0'
  const { tap, type, text, sent, stack, settle, find } = await openPage('/pages/point/point?id=1', {
    answers: {
      'material/info': () => article({ buy_status }),
      'material/payment': () => preview,
      'material/payment_action': () => {
        buy_status = '1'
        return { order_id: '5', type: '2' }
      },
    },
  })
  await tap('点击查看全文')
  expect(text()).not.toContain('去支付')
  preview = {
    info: {
      total_price: '30.00',
      deduction_price: '5.00',
      deduction_score: '500',
      integral: '860',
      member_money: '100',
    },
    material: { title: '考点1' },
  }
  await tap('加载失败，点击重试')
  expect(text()).toMatch(/你选择的资料：考点1.*当前有860积分/)
  await tap('.deduction .points')
  expect(text()).toContain('当前有860积分，使用了500积分')
  await tap('.balance')
  await type('.amount', '10')
  expect(text()).toContain('应付：￥30.00')
  // 30.00 less 5.00 for the 500 points and 10 from the balance leaves 15.00.
  expect(text()).toContain('合计￥15.00')
  await tap('支付宝支付')
  await tap('去支付')
  await tap('去支付')
  expect(sent('payment_action').map(({ fields }) => fields)).toEqual([
    { id: '1', pay_type: 3, type: 1, coin_num: 10 },
  ])
  // The purchase page closes on a timer after the payment, and the article below it is then loaded
  // again as bought.
  vi.advanceTimersByTime(1500)
  await settle()
  expect(stack()).toEqual(['/pages/point/point?id=1'])
  expect(text()).toContain('5人·已阅读')
  expect(find('.cut')).toBeUndefined()
})

test.each([0, 1])('on iPhones the balance pays for articles, coins if accepted: %i', async yxb_status => {
  window.phoneHost = { system: 'ios' }
  const { text, find } = await openPage('/pages/point/purchase?id=1', {
    answers: { 'material/payment': { info: { total_price: '30.00', member_money: '5', yxb_status } } },
  })
  // Removed before the checks, so that a failed check doesn't leave later tests on an iPhone.
  delete window.phoneHost
  expect(find('.balance')).toBeDefined()
  expect(text().includes('医学币支付')).toBe(!!yxb_status)
})

test('the hint about sharing disappears once the article is open', async () => {
  let buy_status = '0'
  const { tap, text, find, settle } = await openPage('/pages/point/point?id=1', {
    edition: 'web',
    answers: { 'material/info': () => article({ share_status: '2', buy_status }) },
  })
  await tap('点击查看全文')
  expect(text()).toContain('原价6.00元')
  await tap('我要分享')
  expect(find('点击右上角，把考点分享给微信好友')).toBeDefined()
  // The page learns of this when the user comes back from another page, because the article is
  // then loaded again.
  buy_status = '1'
  push('/pages/me/medal')
  await settle()
  back()
  await settle()
  await vi.waitFor(() => expect(find('点击右上角，把考点分享给微信好友')).toBeUndefined())
})

test('when a discount ends, the article shows its new price', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
  const discount_time = Math.round(Date.now() / 1000) + 20
  let real_price = '19.90'
  const { text, tap, find, settle } = await openPage('/pages/point/point?id=1', {
    answers: {
      'material/info': () => ({
        ...article({ discount_time, real_price, image: '/head.png' }),
        rule: '<p>每日签到得积分</p>',
      }),
    },
  })
  expect(find('img[src$="/head.png"]')).toBeDefined()
  expect(text()).toMatch(/限时优惠.*19.90/)
  real_price = '30.00'
  // One second past the end of the 20-second discount its label is gone. The new price is checked
  // a second later, to give the page time to load the article again; until then 19.90 may still be
  // on screen.
  vi.advanceTimersByTime(21_000)
  await settle()
  expect(text()).not.toContain('限时优惠')
  vi.advanceTimersByTime(1000)
  await settle()
  expect(text()).toContain('30.00')
  await tap('[aria-label=积分说明]')
  expect(find('每日签到得积分')).toBeDefined()
})
