/*
 * Opens the gift list page of a campaign against canned server answers, taps its buttons and
 * reports shares as WeChat would. `openList` mounts one page and returns the helpers with which
 * the tests act on it and read the requests it sent. For gifts that need a share, a tap only
 * remembers the gift, and the claim goes out as a POST once a share succeeds. The later tests
 * cover what can come in between: another exam, another page, an address, a payment or a lost
 * answer. The tests share the state in `wechat`, and time moves only when they advance the fake
 * timers.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { emptyPages, openPage } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

/**
 * Each value is a function, so a page is loaded only when a test opens it. The keys must equal the
 * folder names, because `openList` builds both the route and the page's key from the same word.
 */
const lists = {
  activity: () => import('../../pages/activity/activity/get.vue'),
  christmas: () => import('../../pages/activity/christmas/get.vue'),
  double11: () => import('../../pages/activity/double11/get.vue'),
  fall: () => import('../../pages/activity/fall/get.vue'),
  free: () => import('../../pages/activity/free/get.vue'),
  lantern: () => import('../../pages/activity/lantern/get.vue'),
  seckill: () => import('../../pages/activity/seckill/get.vue'),
  spring: () => import('../../pages/activity/spring/get.vue'),
  summer: () => import('../../pages/activity/summer/get.vue'),
  thanks: () => import('../../pages/activity/thanks/get.vue'),
  welfare: () => import('../../pages/activity/welfare/get.vue'),
  woman: () => import('../../pages/activity/woman/get.vue'),
}

const wechat = insideWechat()
// This must happen before a page is opened, or the page would start real timeouts that
// `advanceTimersByTimeAsync` cannot move.
beforeEach(() => {
  vi.useFakeTimers()
})

const share = { title: '领', subtitle: '', share_img: '' }

/** Opens a campaign's list of gifts. All other pages are empty, because only their routes matter here. */
async function openList(campaign: string, answers: Record<string, unknown>) {
  // The tested page comes after `emptyPages` in the spread, so it replaces the empty page for its
  // route. The `sce=7` shows whether a page passes the value on, as the seckill row with
  // `course?id=5&sce=7` expects.
  const page = await openPage(`/pages/activity/${campaign}/get?sce=7`, {
    edition: 'web',
    pages: { ...emptyPages, [`./pages/activity/${campaign}/get.vue`]: lists[campaign as keyof typeof lists] },
    answers,
  })
  return {
    ...page,
    // Leaves out the GET requests that load the list, and shortens the path to its last part:
    // `act/women/receive_action` becomes `receive_action`. The order is that of sending.
    posts: () =>
      page.requests
        .filter(({ method }) => method === 'POST')
        .map(({ path, fields }) => [path.split('/').at(-1), fields]),
    async share() {
      // `wechat.offered` is read at the time of the share, so the callback is the one that the
      // page has offered last.
      wechat.offered.success()
      await page.settle()
    },
    // The waits of 500 ms let the sheet open and close. The check at the end makes sure that a
    // sheet left open cannot catch the taps that follow.
    async choose(title: string) {
      await page.tap('button:has(.van-icon-arrow-down)')
      await vi.advanceTimersByTimeAsync(500)
      await page.tap(title)
      await page.tap('确认')
      await vi.advanceTimersByTimeAsync(500)
      expect(page.find('确认'), 'closed').toBeUndefined()
    },
  }
}

const study = '/pages/study/study'
/**
 * Double eleven nests its gifts: each entry of `lists` is an exam with its own `items`.
 */
const group = (item: object) => ({
  lists: [{ type: '2', title: '护士', items: items(item).lists }],
  share,
})
/** Two gifts whose buttons have the same text. `tap` finds the last button with a text, so the second gift. */
const items = (item: object) => ({
  lists: [
    { ...item, id: 4, cid: 7, course_id: 7 },
    { id: 5, ...item },
  ],
  share,
})
/**
 * `cid` is 8 for the second gift and 7 for the first, so a claim with `cid: 8` proves that the
 * tapped gift was sent. An `act_status` of 1 marks the user's own exam, whose type "2" is expected
 * as the number 2 in the claim.
 */
const exams = (item: object) => ({
  ...items({ cid: 8, ...item }),
  types: [{ type: '2', title: '护士', act_status: '1' }],
})
/**
 * The first gift keeps `course_id` 7, because `items` sets it after the spread. Only the second
 * one has 8.
 */
const trial = (buy_status: string) => items({ course_id: 8, buy_status })

// The last column is the page that a tap on the button opens, or the request that the next share sends. It is missing
// if neither happens.
test.each<[string, string, object, string, (string | [string, object])?]>([
  [
    'double11',
    'eleven/receive',
    group({ type: '1', status: '0' }),
    '立即领取',
    ['receive_action', { id: 5 }],
  ],
  ['double11', 'eleven/receive', group({ type: '1', status: '1' }), '立即学习', study],
  ['double11', 'eleven/receive', group({ type: '2', status: '0' }), '立即领取', '/pages/setting/address'],
  ['double11', 'eleven/receive', group({ type: '2', status: '1' }), '查看订单', '/pages/me/me'],
  ['double11', 'eleven/receive', group({ type: '2', status: '2' }), '立即领取'],
  ['christmas', 'year/receive', items({ receive_status: '0' }), '立即领取', ['receive_action', { id: 5 }]],
  ['christmas', 'year/receive', items({ receive_status: '1' }), '立即学习', '/pages/members/members'],
  ['activity', 'year/books_receive', items({ status: '0' }), '立即领取', ['books_action', { id: 5 }]],
  ['activity', 'year/books_receive', items({ status: '1' }), '立即学习', study],
  ['woman', 'women/receive', items({ status: '0' }), '立即领取', ['receive_action', { id: 5 }]],
  ['spring', 'dragon/receive', items({ status: '0' }), '立即领取', ['receive_action', { id: 5 }]],
  ['spring', 'dragon/receive', items({ status: '1' }), '立即学习', study],
  ['fall', 'fall/receive', items({ status: '1' }), '立即领取', ['receive_action', { id: 5 }]],
  ['fall', 'fall/receive', items({ status: '2' }), '去学习', '/pages/members/members'],
  ['summer', 'summer/dough', items({ type: '4' }), '立即领取', '/pages/activity/summer/group?id=5&type=4'],
  ['welfare', 'moon/welfare', items({ type: '2' }), '立即领取', '/pages/activity/welfare/group?id=5&type=2'],
  ['lantern', 'year/lantern_receive', items({ status: '0' }), '立即领取', ['lantern_action', { id: 5 }]],
  ['thanks', 'thanks/receive', exams({ status: '0', btn: '未解锁' }), '未解锁'],
  ['thanks', 'thanks/receive', exams({ btn: '未解锁' }), '未解锁'],
  [
    'thanks',
    'thanks/receive',
    exams({ status: '1', btn: '领' }),
    '领',
    ['receive_action', { cid: 8, type: 2 }],
  ],
  ['thanks', 'thanks/receive', exams({ status: '2', btn: '学' }), '学', study],
  ['free', 'normal/try', trial('0'), '立即领取', ['try_receive', { id: 5, course_id: 8 }]],
  ['free', 'normal/try', trial('1'), '立即学习', '/pages/books_index/books_index?id=8'],
  ['seckill', 'wed/courses', items({ buy_status: '1' }), '立即学习', study],
  ['seckill', 'wed/courses', items({ buy_status: '0' }), '立即抢购', ['buy_action', { id: 5 }]],
  [
    'seckill',
    'wed/courses',
    items({ buy_status: '0' }),
    '查看商品详情',
    '/pages/course_purchase/course?id=5&sce=7',
  ],
])(
  'in the campaign %s, if %s sends %j, a tap on "%s" claims, opens or refuses what it should',
  async (campaign, path, answer, button, outcome) => {
    const list = await openList(campaign, { [`act/${path}`]: answer })
    const start = list.opened()
    // A share before any tap must claim nothing, since no gift has been chosen yet.
    await list.share()
    expect(list.posts()).toEqual([])
    await list.tap(button)
    // If the outcome is a request or is missing, the tap must leave the user on the list.
    expect(list.opened()).toBe(typeof outcome === 'string' ? outcome : start)
    // The second share checks that a claim uses up the remembered gift: two shares after one tap
    // may send only one request. If the tap opened a page instead, neither share may send any.
    await list.share()
    await list.share()
    expect(list.posts()).toEqual(typeof outcome === 'object' ? [outcome] : [])
  },
)

// In the Christmas campaign the type decides about the note in brackets: type 2 has it, type 1
// goes straight from the name to the count.
test.each([
  [
    'christmas',
    'year/receive',
    { name: '书', type: 2, receive_num: 3 },
    '书(购买任意资料领取)已有 3 人 领取',
  ],
  ['christmas', 'year/receive', { name: '课', type: 1, receive_num: 3 }, '课已有 3 人 领取'],
  ['fall', 'fall/receive', { name: '课', receive_num: 3 }, '课已有 3 人 领取'],
  ['spring', 'dragon/receive', { name: '课', receive_num: 3 }, '课已有 3 人 领取'],
  [
    'seckill',
    'wed/courses',
    { title: '课', price: '9.90', original_price: '19.90', buy_num: 3 },
    '课¥9.90 ¥19.90已有 3 人 抢购成功',
  ],
])('in the campaign %s, if %s lists %j, its row says "%s"', async (campaign, path, item, text) => {
  const list = await openList(campaign, { [`act/${path}`]: items(item) })
  expect(list.text()).toContain(text)
})

test('a gift is claimed for the exam in whose list it was tapped, even if another exam is on screen by now', async () => {
  // The server's answer reads both flags anew for each request, so the test can make the server
  // slow or unreachable halfway. `isOffline` is read after the wait, `isSlow` before it.
  let isSlow = false
  let isOffline = false
  const late = held()
  const list = await openList('thanks', {
    'act/thanks/receive': async ({ fields: { type = '2' } }: any) => {
      if (isSlow) await late.answer()
      if (isOffline) return 'offline'
      return {
        lists: [{ id: 5, cid: `${type}0`, title: `礼物${type}`, status: 1, btn: '领' }],
        types: ['2', '3', '4'].map(one => ({
          type: one,
          title: `考试${one}`,
          act_status: one === type ? 1 : 0,
        })),
        share,
      }
    },
    'act/thanks/receive_action': { code: 1, msg: '领取成功' },
  })
  // The name on the exam button and the title of the first gift. They are read together because
  // they differ while a list is loading.
  const head = () =>
    ['button:has(.van-icon-arrow-down)', 'article h2'].map(part => list.root.querySelector(part)?.textContent)
  // From here on the requests for exams 3 and 4 hang, as `waiting[0]` and `waiting[1]`. The button
  // names exam 3 at once, but the gift tapped next still belongs to exam 2.
  isSlow = true
  await list.choose('考试3')
  expect(head()).toEqual(['考试3', '礼物2'])
  await list.tap('领')
  await list.choose('考试4')
  // The answers arrive in the wrong order. Still, the list of the exam that was chosen last must be shown.
  late.waiting[1]!(null)
  await list.settle()
  late.waiting[0]!(null)
  await list.settle()
  expect(head()).toEqual(['考试4', '礼物4'])
  isSlow = false
  await list.share()
  // The `cid` was built as "2" + "0" for exam 2. Sending 40 here would mean that the page took the
  // gift or exam from the screen at the time of the share.
  expect(list.posts().at(-1)![1]).toEqual({ cid: 20, type: 2 })
  expect(list.toast()).toBe('领取成功')
  await vi.advanceTimersByTimeAsync(1500)
  await list.settle()
  // The reload that follows a claim after 1500 ms asks for the exam on screen, type 4, not for the
  // exam of the claimed gift.
  expect(list.sent('thanks/receive').at(-1)!.fields).toEqual({ type: '4' })

  isOffline = true
  await list.choose('考试2')
  await list.settle()
  // A failed load must undo the choice as well. Otherwise the button would name exam 2 above the
  // gifts of exam 4.
  expect(head()).toEqual(['考试4', '礼物4'])
})

test('if the server marks no exam as the user’s own, the user can choose one', async () => {
  const list = await openList('thanks', {
    'act/thanks/receive': { ...items({}), types: [{ type: 3, title: '考试3', act_status: '0' }] },
  })
  // No exam is tapped here, because `choose` gets the placeholder instead of a title. The
  // confirmation alone must pick the only exam, and its numeric type 3 is sent as the text "3".
  await list.choose('请选择')
  expect(list.sent('thanks/receive').at(-1)!.fields).toEqual({ type: '3' })
  expect(list.find('button:has(.van-icon-arrow-down)')!.textContent).toBe('考试3')
})

test('double eleven: after a claim, the list of the user’s own exam is shown, unless they have chosen another exam since', async () => {
  // One answer holds the gifts of both exams, so choosing an exam needs no request. `share.type`
  // names the user's own exam, here 2.
  const list = await openList('double11', {
    'act/eleven/receive': {
      lists: [2, 4].map(type => ({
        type,
        title: `考试${type}`,
        items: [{ id: type, name: `课${type}`, status: 0 }],
      })),
      share: { ...share, type: '2' },
    },
    'act/eleven/receive_action': {},
  })
  const exam = () => list.root.querySelector('button:has(.van-icon-arrow-down)')?.textContent
  await list.choose('考试4')
  expect(list.text()).toContain('课4')
  // The event makes the page load its list again. Without a claim before it, such a reload must
  // keep the chosen exam.
  dispatchEvent(new Event('online'))
  await list.settle()
  expect(exam()).toBe('考试4')
  const claim = async () => {
    await list.tap('立即领取')
    await list.share()
  }
  // The list is loaded again 1500 ms after a claim. The test keeps this wait apart from `claim`,
  // so that it can choose an exam in between.
  const reload = async () => {
    await vi.advanceTimersByTimeAsync(1500)
    await list.settle()
  }
  await claim()
  expect(list.posts()).toEqual([['receive_action', { id: 4 }]])
  await reload()
  expect(exam()).toBe('考试2')

  // This time the user chooses exam 4 between the claim and its reload, and that newer choice must
  // win over the return to exam 2.
  await claim()
  await list.choose('考试4')
  await reload()
  // The four loads are the first one, the one after `online` and one after each of the two claims.
  // The three choices of an exam add none.
  expect(list.sent('eleven/receive')).toHaveLength(4)
  expect(exam()).toBe('考试4')
})

test('a book is claimed only once the user has picked an address for it', async () => {
  const list = await openList('double11', {
    'act/eleven/receive': {
      lists: [
        { type: 4, title: '主管', items: [] },
        { type: 2, title: '护士', items: [{ id: 5, type: 2, status: 0 }] },
      ],
      share: { ...share, type: '2' },
    },
  })
  const comeBack = async () => {
    back()
    await list.settle()
  }
  // Opens the list of exams and confirms the current one, which must change nothing.
  await list.tap('护士')
  await vi.advanceTimersByTimeAsync(500)
  await list.tap('确认')
  // An address that is already stored before the tap does not count as picked. Coming back without
  // a new choice must therefore send nothing, neither with address 1 nor with address 2.
  list.storage.set('app_select_address', { id: 1 })
  await list.tap('立即领取')
  await comeBack()
  list.storage.set('app_select_address', { id: 2 })
  await list.tap('立即领取')
  await comeBack()
  expect(list.posts()).toEqual([])
  await list.tap('立即领取')
  // Only this address is stored while the address page is open, so the return sends the claim at
  // once, without a share.
  list.storage.set('app_select_address', { id: 3 })
  await comeBack()
  expect(list.posts()).toEqual([['receive_action', { id: 5, address_id: 3 }]])
})

test('after the purchase that a gift requires, a tap can claim it, but a share claims no gift tapped before the purchase', async () => {
  // The answer copies `book` at each load, so a later change of its status reaches the page only
  // through a new request.
  const book = { id: 6, name: '掌中宝', type: 2, status: '2' }
  const list = await openList('double11', {
    'act/eleven/receive': () => ({
      lists: [{ type: 2, title: '护士', items: [{ id: 5, name: '课', type: 1, status: 0 }, { ...book }] }],
      share: { ...share, type: 2 },
    }),
  })
  // Taps the course with id 5, which then waits for a share. The next tap hits the book, whose
  // status 2 means that a purchase must come first.
  await list.tap('button.open')
  await list.tap('立即领取')
  await list.tap('前往购买')
  expect(list.stack().at(-1)).toBe('/pages/activity/double11/index')
  book.status = '0'
  back()
  await list.settle()
  // Course 5 was still waiting when the user left for the shop. The return must have dropped it,
  // so this share sends nothing.
  await list.share()
  expect(list.posts()).toEqual([])
  await list.tap('立即领取')
  expect(list.stack().at(-1)).toBe('/pages/setting/address')
})

test('after the user has paid for a course in the seckill, the list offers to study it', async () => {
  wechat.payments = ['ok']
  const course = { id: 5, buy_status: 0 }
  const list = await openList('seckill', {
    'act/wed/courses': () => ({ lists: [{ ...course }], share }),
    'act/wed/buy_action': { prepay: { package: 'p' } },
  })
  await list.tap('立即抢购')
  // The status changes after the first load, so the button can only change if the page loads the
  // list again after the payment.
  course.buy_status = 1
  await vi.advanceTimersByTimeAsync(2100)
  await list.settle()
  expect(list.find('立即学习')).toBeDefined()
})

test('the free trials in the list are numbered 01, 02 and so on, and show no pictures from the server', async () => {
  // Both trials come with an `icon`, so the missing picture is the page's own doing and not a gap
  // in the data.
  const lists = [5, 6].map(id => ({ id, icon: '/book.png' }))
  const { root } = await openList('free', { 'act/normal/try': { lists, share } })
  expect([...root.querySelectorAll('article')].map(row => row.textContent!.slice(0, 2))).toEqual(['01', '02'])
  expect(root.querySelector('article img')).toBeNull()
})

test('a user who comes back from another page must tap a gift again before a share claims it, except for free trials', async () => {
  // The last value is the number of claims expected from the share after the return: 0 if the tap
  // is forgotten, 1 if it is kept.
  for (const [campaign, path, claims] of [
    ['woman', 'women/receive', 0],
    ['free', 'normal/try', 1],
  ] as const) {
    const list = await openList(campaign, { [`act/${path}`]: items({ status: 0, course_id: 8 }) })
    await list.tap('立即领取')
    push('/pages/setting/address')
    await list.settle()
    back()
    await list.settle()
    await list.share()
    expect(list.posts()).toHaveLength(claims)
    // For the free trial the claim has already gone out. For the other campaign, a new tap and
    // share must show that the gift can still be claimed.
    if (claims) continue
    await list.tap('立即领取')
    await list.share()
    expect(list.posts()).toHaveLength(1)
  }
})

test('if a claim got no answer, the same gift can be claimed again without another share, but no other gift can', async () => {
  let isOffline = true
  // The counter gives both gifts new numbers at each load: 0 and 1, then 2 and 3. After a reload,
  // the same gift can thus be recognized by its `id` but not by comparing all its fields.
  let receive_num = 0
  const list = await openList('woman', {
    'act/women/receive': () => ({
      lists: [5, 6].map(id => ({ id, status: 0, receive_num: receive_num++ })),
      share,
    }),
    'act/women/receive_action': () => (isOffline ? 'offline' : {}),
  })
  // Both buttons have the same text, so they are told apart by their place: 0 is gift 5 and 1 is
  // gift 6.
  const take = async (place: number) => {
    list.root.querySelectorAll<HTMLElement>('button.open')[place]!.click()
    await list.settle()
  }
  const claimed = () => list.posts().map(([, fields]) => (fields as { id: number }).id)
  await take(0)
  await list.share()
  // The share before this tap was spent on a claim without an answer, so it still counts for gift
  // 5, and the tap alone sends the second request.
  await take(0)
  expect(claimed()).toEqual([5, 5])
  isOffline = false
  // Gift 6 was not shared for. Even two taps with a working connection must not use the share that
  // belongs to gift 5.
  await take(1)
  await take(1)
  expect(claimed()).toEqual([5, 5])
})
