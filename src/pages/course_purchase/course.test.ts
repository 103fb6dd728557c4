/*
 * Drives the sale page of a course with prepared server answers, and checks what it shows, where a
 * tap leads and which ids end up in the order link. Several tests hold an answer back in a promise
 * and keep its resolve function, so that a tap can fall before or after the arrival; `settle()`
 * then lets the page take the answer in. Others run one course through a table of links and
 * fields. `course` is shared, so tests that need other fields spread it into a new object.
 */
import { expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { emptyPages, openPage } from '../../../tests/openPage'

/**
 * `sale_num` and `virtual_sale_num` are added up on the page although one is text: '1' and 2 must
 * show as 3, not as 12.
 */
const course = {
  id: 1,
  title: '题库',
  label: ['新大纲'],
  cover_img: '/a.png',
  type: 1,
  temp_type: 2,
  buy_status: 0,
  combo_status: 0,
  collocation_status: 1,
  forever_status: 1,
  price: '100.00',
  original_price: '150.00',
  common_price: '100.00',
  vip_price: '0.00',
  sale_num: '1',
  virtual_sale_num: 2,
  feature: '含密卷',
  su_type: 1,
  su_desc: '7天内可退',
  content: '<p>含历年真题</p>',
}
const addOn = (id: number, price: string) => ({
  id,
  title: `搭配${id}`,
  label: ['热卖'],
  price,
  original_price: price,
})
const spec = (id: number, price: string, collocation_status: number) => ({
  id,
  title: `规格${id}`,
  price,
  original_price: price,
  collocation_status,
})

test('when the user chooses another spec, add-ons of the previous one are no longer bought', async () => {
  // Add-ons by the id of their spec. Spec 12 needs no entry: its `collocation_status` is 0, so
  // `chooseSpec` asks for none.
  const lists: Record<string, unknown[]> = {
    11: [addOn(1, '9.90'), addOn(2, '5.00')],
    13: [addOn(3, '1.10')],
  }
  const waiting: (() => void)[] = []
  const { tap, text, stack, settle, find } = await openPage('/pages/course_purchase/course?id=1&pid=5', {
    answers: {
      'course/info': {
        info: course,
        composes: [spec(11, '100.00', 1), spec(12, '80.00', 0), spec(13, '90.00', 1)],
      },
      'course/binding': async ({ fields }: { fields: { id: string } }) => {
        // Holds back the first two requests, both for spec 11: one from opening the page, one from
        // choosing that spec. The third, for spec 13, is answered at once.
        if (waiting.length < 2) await new Promise<void>(arrive => waiting.push(arrive))
        return { lists: lists[fields.id] }
      },
      'course/payment': 'offline',
    },
  })
  waiting[0]!()
  await settle()
  expect(text()).toMatch(/题库新大纲.*含密卷已售3件\s*服务承诺：7天内可退.*搭配1热卖￥9\.90.*含历年真题/)
  expect(text()).toContain('共3件商品 合计:¥114.90')
  // Unticks the first add-on: 114.90 - 9.90 = 105.00.
  await tap('.tick')
  expect(text()).toContain('共2件商品 合计:¥105.00')

  await tap('立即抢')
  // Spec 11 is only the default so far and `specChosen` is false, so 确定 must not leave the page
  // yet.
  await tap('确定')
  expect(stack()).toHaveLength(1)
  await tap('规格11')
  await tap('规格12')
  // The add-ons of spec 11 arrive when spec 12 is already chosen. `chooseSpec` has called
  // `bundle.load(undefined)` by then, and the late answer must not bring them back.
  waiting[1]!()
  await settle()
  expect(text()).toContain('共1件商品 合计:¥80.00')
  await tap('规格13')
  expect(find('.chips [aria-pressed=true]')?.textContent?.trim()).toBe('规格13')
  await tap('确定')
  // `id` is that of the spec rather than the course, and `ids` has just the add-on of spec 13.
  expect(stack().at(-1)).toBe('/pages/course_purchase/purchase?id=13&type=1&ids=3&pid=5&sce=')
})

test('reloading the page keeps a spec that was chosen and a coupon that was claimed in the meantime', async () => {
  const late: (() => void)[] = []
  let slow = false
  // Each reload brings `got_status` '0' again, even after the claim, so the page itself has to
  // remember that the coupon was claimed.
  const coupon = { id: 5, name: '券', type: '2', money: '20.00', full_money: '150', got_status: '0' }
  const { tap, text, stack, settle } = await openPage('/pages/course_purchase/course?id=1', {
    answers: {
      'course/info': async () => {
        if (slow) await new Promise<void>(arrive => late.push(arrive))
        return {
          info: { ...course, collocation_status: 0 },
          composes: [spec(11, '100.00', 0), spec(12, '80.00', 0)],
          coupons: [coupon],
        }
      },
      'coupon/receive_action': null,
      'course/payment': 'offline',
      'talk/evaluation': { lists: [], total_page: 0 },
    },
  })
  // Returning from another page makes the sale page ask for the course again. With `slow` set,
  // that answer waits in `late`.
  const comeBack = async () => {
    push('/pages/comment/comment')
    await settle()
    back()
    await settle()
  }
  expect(text()).toContain('满150减20.00')
  slow = true

  await comeBack()
  await tap('.claim')
  await tap('.coupon')
  expect(text()).toContain('已领取')
  late.shift()!()
  await settle()
  expect(text()).toContain('已领取')

  await comeBack()
  await tap('立即抢')
  await tap('规格12')
  // This answer was asked for before the tap on 规格12, the next one after it. Neither may put the
  // default, spec 11, back: a renewal looks the chosen spec up by its id in the new list.
  late.shift()!()
  await settle()
  renewScreen()
  await settle()
  late.shift()!()
  await settle()
  await tap('确定')
  expect(stack().at(-1)).toContain('purchase?id=12&')
})

test.each(['before', 'after'])('if combos fail to load %s the tap, it still opens them', async end => {
  // A promise runs its function at once, so `fail` is the real resolve function before the page
  // opens.
  let fail = (_: object) => {}
  const answers: object[] = [
    new Promise(resolve => {
      fail = resolve
    }),
    {
      lists: [
        { id: 4, name: '套餐', sale_price: '60.00', origin_price: '0.00' },
        { id: 6, name: '双人套餐', desc: '同学同价', sale_price: '99.00', origin_price: '198.00', limit: 1 },
      ],
    },
  ]
  const { tap, stack, toast, settle, text, sent, find } = await openPage(
    '/pages/course_purchase/course?id=1&sce=s',
    {
      answers: {
        'course/info': { info: { ...course, combo_status: 1 } },
        'course/combos': () => answers.shift(),
        'course/combo': 'offline',
      },
    },
  )
  // With 'before', the tap finds the first request failed; with 'after', it comes while that
  // request is pending. Calling `fail` a second time does nothing, as a promise resolves only
  // once.
  if (end === 'before') fail({ code: 0 })
  await settle()
  await tap('立即抢')
  fail({ code: 0 })
  await settle()
  await tap('立即抢购')
  expect(toast()).toBe('请先选择套餐！')
  expect(text()).toContain('限时双人套餐同学同价￥99.00原价：198.00')
  expect(text().match(/原价/g), 'an old price of 0 is none').toHaveLength(1)
  await tap('双人套餐')
  await tap('立即抢购')
  // Without specs, `id` falls back to the one in the link, hence the text '1' and not the number
  // in `course`.
  expect(sent('course/combos').at(-1)!.fields).toEqual({ id: '1' })
  expect(stack().at(-1)).toBe('/pages/course_purchase/purchase?id=1&combo_id=6&sce=s')
  back()
  await settle()
  await vi.waitFor(() => expect(find('请选择套餐')).toBeUndefined())
})

// An owned course with `forever_status` 0 can be bought again, so 立即抢 stands beside 去学习. A `left`
// in the link takes away the buy button and the home link.
test.each([
  ['', 0, 1, '去试做立即抢'],
  ['', 1, 0, '去学习立即抢'],
  ['', 1, 1, '去学习'],
  ['&left=', 0, 1, '联系客服'],
  ['&left=', 1, 0, '去学习'],
])('iPhone, link %j, owned %i, for good %i: shows %s', async (left, buy_status, forever_status, buttons) => {
  window.phoneHost = { system: 'ios' }
  const { root, find } = await openPage(`/pages/course_purchase/course?id=1${left}`, {
    answers: { 'course/info': { info: { ...course, buy_status, forever_status } } },
  })
  // Removed before the checks, so that a failing check doesn't leave the iPhone to later tests.
  delete window.phoneHost
  expect([...root.querySelectorAll('footer button')].map(button => button.textContent).join('')).toBe(buttons)
  expect(!!find('[aria-label=首页]')).toBe(!left)
})

// The data is compared as JSON text, so the order of its keys counts too.
test.each([
  ['', '购买课程', { id: '1' }],
  ['&sce=s', '活动内跳转购买', { type: 1, id: '1', sce: 's' }],
])(
  'inside the app, a course is bought on the app’s page, for the campaign in its link: "%s"',
  async (link, title, data) => {
    const { tap, posted } = await openPage(`/pages/course_purchase/course?id=1${link}`, {
      edition: 'web',
      insideApp: true,
      answers: { 'course/info': { info: course } },
    })
    await tap('立即抢')
    expect(posted()).toEqual([{ title, data: JSON.stringify(data) }])
  },
)

// Both groups get the same two prices in a different order. Only non-members are told of the
// saving: 100.00 - 80.00 = 20.00.
test.each([
  ['users without membership', 0, '¥100.00会员价:¥80.00', true],
  ['members', 1, '¥80.00会员专享价非会员¥100.00', false],
])('%s see their own price first', async (_, vip_status, prices, isOffered) => {
  const { root, text } = await openPage('/pages/course_purchase/course?id=1', {
    answers: { 'course/info': { info: { ...course, vip_price: '80.00', vip_status } } },
  })
  expect(root.querySelector('.prices')!.textContent).toBe(prices)
  expect(text().includes('开通会员此单额外可省 20.00元')).toBe(isOffered)
})

test.each<[string, object, string | RegExp]>([
  ['立即开通', {}, '/pages/tabbar/member/openVip'],
  ['img[src="/b.png"]', {}, '/pages/activity/woman/index'],
  ['已购评价(3)', {}, '/pages/comment/comment?id=7&type=1'],
  ['去试做', {}, /^\/#\/pages\/vip-subject\/try\?id=7&/],
  ['去试看', { type: 3 }, /^\/#\/pages\/video_class\/video_class\?id=7&/],
  ['去学习', { buy_status: 1 }, '/pages/vip-subject/course?id=7'],
  ['[aria-label=学习]', {}, '/pages/study/study'],
  ['[aria-label=首页]', {}, '/pages/index/index'],
])('%s, of a course with %j, leads to %s', async (button, rest, target) => {
  const info = {
    ...course,
    id: 7,
    vip_price: '80.00',
    icon2: '/b.png',
    icon_url: '/pages/activity/woman/index',
    evaluation_num: 3,
    ...rest,
  }
  // Spec 71 is the one that would be ordered, yet the links must carry 7, the id of the course.
  const page = await openPage('/pages/course_purchase/course?id=7&pid=5&cid=3', {
    answers: {
      'course/info': {
        info,
        composes: [spec(71, '90.00', 0)],
        labels: [{ label_name: '实用', num: 12 }],
        evaluations: [{ nickname: '小雨点', content: '好' }],
      },
    },
    pages: { ...emptyPages, './pages/course_purchase/course.vue': () => import('./course.vue') },
  })
  expect(page.sent('course/info')[0]!.fields).toEqual({ id: '7', sid: '5', cid: '3' })
  expect(page.text()).toContain('实用(12)小雨点好')
  await page.tap(button)
  expect(page.opened()).toEqual(typeof target === 'string' ? target : expect.stringMatching(target))
})

test('a guest who wants to try a course has to sign in first', async () => {
  const page = await openPage('/pages/course_purchase/course?id=1', {
    user: null,
    answers: { 'course/info': { info: course } },
  })
  await page.tap('去试做')
  expect(page.top().route).toBe('pages/login/login')
})

test('the pictures of a course can be swiped both ways; before the first one comes the last', async () => {
  // Faked before the page opens, so that timers started by the page can be moved on by hand.
  vi.useFakeTimers()
  const banner = ['/1.png', '/2.png', '/3.png']
  const { root, settle, text } = await openPage('/pages/course_purchase/course?id=1', {
    answers: { 'course/info': { info: { ...course, banner, newest: ['小雨点购买了题库'] } } },
  })
  await vi.advanceTimersByTimeAsync(2000)
  expect(text()).toContain('小雨点购买了题库')
  expect([...root.querySelectorAll('.slide img')].map(picture => picture.getAttribute('src'))).toEqual(banner)
  // The touchend event reports position 0. If that counted, a swipe to the right would look like
  // one of 200 to the left.
  const swipe = async (by: number) => {
    for (const [type, clientX] of [
      ['touchstart', 200],
      ['touchmove', 200 + by],
      ['touchend', 0],
    ] as const)
      root
        .querySelector('.carousel')!
        .dispatchEvent(Object.assign(new Event(type), { touches: [{ clientX }] }))
    await settle()
    return [...root.querySelectorAll('.dots i')].findIndex(dot => dot.className === 'current')
  }
  // The swipes run in order, each from where the last one ended: 90 to the left leads to index 1,
  // 20 is too short, 90 to the right returns to 0, and another goes round to 2.
  expect([await swipe(-90), await swipe(-20), await swipe(90), await swipe(90)]).toEqual([1, 1, 0, 2])
})
