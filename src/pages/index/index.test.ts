/*
 * Tests the home page from the user's side: a test opens the page with prepared server answers,
 * taps on texts or selectors, and checks the address that opens, the requests sent or what is
 * shown. Answers are keyed by request path. Where an answer is a function, it is worked out at
 * each request, so a test can change the server's state halfway by changing a variable. Tests that
 * depend on the date or on timeouts fake just the clock functions they name, and then move the
 * time on themselves.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { studyChanges } from '@/modules/study/studyChanged'
import { back, push, switchTab } from '@/runtime/stack'
import { formatDate } from '@/utils/time'
import { emptyPages, openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'

// The page loads the code of a section when the section is first opened. On a busy machine that could take longer than
// a test may last, so the code is loaded here in advance.
beforeAll(
  () =>
    Promise.all([import('./DailySection.vue'), import('./PointsSection.vue'), import('./FreeSection.vue')]),
  60_000,
)
// Puts the real clock back even after a failed test, so that a faked date can't reach the next
// one.
afterEach(() => vi.useRealTimers())

/**
 * `guide_status` 1 counts the guide as seen, which keeps it away in the tests that aren't about
 * it.
 */
const header = { basic_title: '护士资格', guide_status: 1, activity_icon: '' }

/**
 * Spread first wherever it is used, so that the keys written after it, such as `title`, win.
 */
const product = { title: '', cover_img: '', price: '1', original_price: '2', sale_num: 3 }

/**
 * Opens the home page with a default header. Answers are merged by path and not in depth: a test
 * that gives its own `home/other` replaces the whole answer and has to spread `header` itself. The
 * other options come last, so `pages` replaces the whole table, and a test that adds a page must
 * list the home page again.
 */
const openHome = (query = '', { answers, ...options }: PageOptions = {}) =>
  openPage(`/pages/index/index${query}`, {
    pages: { ...emptyPages, './pages/index/index.vue': () => import('./index.vue') },
    answers: { 'home/other': { info: header }, ...answers },
    ...options,
  })

// Type 0 shows although its picture was seen before, and the stored entry is then removed. Type 1
// shows once for each new picture: `/b.png` after `/a.png` shows and takes its place in the
// storage, `/a.png` after `/a.png` doesn't show. Without a picture nothing shows, and the entry
// stays as it was.
test.each([
  // In each row: the picture of the advert seen before, the new advert's picture and type, whether the new advert
  // shows, and the picture that is stored as seen afterwards
  ['/a.png', '', 0, false, '/a.png'],
  ['/a.png', '/a.png', 0, true, undefined],
  ['/a.png', '/a.png', 1, false, '/a.png'],
  ['/a.png', '/b.png', 1, true, '/b.png'],
  [undefined, '/a.png', 1, true, '/a.png'],
])(
  'if the advert "%s" was seen before, the advert "%s" of type %s shows: %s',
  async (seen, index_img, index_type, shown, seenThen) => {
    const { find, storage } = await openHome('', {
      storage: seen ? { index_nav: seen } : {},
      answers: { 'index/index': { info: { id: 1, index_img, index_type } } },
    })
    expect(!!find('.van-popup img')).toBe(shown)
    expect(storage.get('index_nav')).toBe(seenThen)
  },
)

// Addresses that begin with `/pages` open without the user's code, those with `/#/` or `https`
// have it appended. An outside address without a query gets `?&code=`. The tap on `.banner` must
// lead to the banner of type 5, although one of type 1 comes before it in the list. A video opens
// from its title, its picture and its number of views, but the teacher's name leads to the
// teacher, by `user_id` 9.
test.each([
  ['未买的题库', '/pages/course_purchase/course?id=1'],
  ['买了的题库', '/#/pages/vip-subject/list?id=2&code=qadusample-user'],
  ['买了的书', '/#/pages/books_index/books_index?id=3&code=qadusample-user'],
  ['掌中宝', '/pages/goods/detail?id=1'],
  ['更多', '/pages/short_video/index_list'],
  ['陈老师', '/pages/short_video/teacherinfo?id=9'],
  ['心电图', '/pages/short_video/short_video?id=7&type=1'],
  ['1 次学习', '/pages/short_video/short_video?id=7&type=1'],
  ['[src="/heart.png"]', '/pages/short_video/short_video?id=7&type=1'],
  ['错题笔记', '/#/pages/record/record?type=0&code=qadusample-user&avatar=/a.png'],
  ['.banner', 'https://act.example/camp?&code=qadusample-user'],
  ['每月模考', '/pages/examination_mock/month'],
  ['拍照搜题', '/pages/serch2/serch2'],
  ['学习小组', '/pages/group/group'],
  ['[alt=我的学习]', '/pages/study/study'],
  ['.home header:has(h2) button', '/pages/goodsmore/goodsmore'],
  ['待签到', '/pages/index/signIn'],
  ['.van-badge', '/pages/message_center/index'],
  ['[src="/act.png"]', '/pages/activity/lottery'],
  ['.van-popup img', '/pages/short_video/index_list'],
])('on the home page, a tap on "%s" opens %s', async (target, address) => {
  // `sign_status` 0 and `mail_num` 3 are needed by the rows that tap on 待签到 and on the badge.
  const activity = { activity_icon: '/act.png', activity_type: 1, activity_path: '/pages/activity/lottery' }
  const { tap, opened } = await openHome('', {
    answers: {
      'home/other': { info: { ...header, ...activity, sign_status: 0, mail_num: 3 } },
      'index/index': {
        info: { id: 1, index_img: '/ad.png', index_type: 0, index_url: '/pages/short_video/index_list' },
        banner: [
          { type: 1, image: '', url: '/pages/free/free' },
          { type: 5, image: '', url: 'https://act.example/camp' },
        ],
        courses: [
          { ...product, id: 1, type: 1, temp_type: 1, buy_status: 0, title: '未买的题库' },
          { ...product, id: 2, type: 6, temp_type: 1, buy_status: 1, title: '买了的题库' },
          { ...product, id: 3, type: 7, buy_status: 1, title: '买了的书' },
        ],
        goods: [
          { ...product, id: 2, type: 1, title: '教材' },
          { ...product, id: 1, type: 1, buy_status: 1, title: '掌中宝' },
        ],
        videos: [
          {
            ...{ id: 7, user_id: 9, nickname: '陈老师' },
            ...{ description: '心电图', cover_url: '/heart.png', view_num: 1 },
          },
        ],
      },
    },
  })
  await tap(target)
  expect(opened()).toBe(address)
})

test.each([0, 1])('the guide shows only until it was seen: guide_status %i', async guide_status => {
  const { find } = await openHome('', { answers: { 'home/other': { info: { ...header, guide_status } } } })
  expect(!!find('.guide')).toBe(!guide_status)
})

// Type 1 is a page of the app and opens as it is. Type 0 is an outside address, which gets the
// user's code.
test.each([
  ['web', 1, '/pages/activity/lottery', '/pages/activity/lottery'],
  ['app', 0, 'https://act.example/lottery', 'https://act.example/lottery?&code=qadusample-user'],
] as const)(
  'in the %s edition, a tap on the picture of an activity (type %i) opens it',
  async (edition, activity_type, activity_path, address) => {
    const activity = { activity_icon: '/act.png', activity_type, activity_path }
    const { tap, opened } = await openHome('', {
      edition,
      answers: { 'home/other': { info: { ...header, ...activity } } },
    })
    await tap('[src="/act.png"]')
    expect(opened()).toBe(address)
  },
)

// Each row has a section, the request that fills it, and an answer that contains 急救课, so that
// finding this text proves that the second attempt was shown.
test.each([
  ['推荐', 'index/index', { info: { id: 1 }, courses: [{ ...product, id: 1, type: 1, title: '急救课' }] }],
  ['每日一练', 'home/every', { info: {}, vip: { ...product, id: 1, title: '急救课' } }],
  ['免费专区', 'free/index', { info: {}, lists: [{ id: 1, basic_type: 0, object_title: '急救课' }] }],
])('a tap loads the section "%s" again after a failure', async (section, path, answer) => {
  // `vi.waitFor` moves faked timers on with each attempt, so whatever the page delays by a timeout
  // still happens while the test waits.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Read at each request: the first load gets `{ code: 0 }`, which counts as a failure, and the
  // retry gets the real answer.
  let isLost = true
  const { tap, find } = await openHome(`?navName=${section}`, {
    answers: { [path]: () => (isLost ? { code: 0 } : answer) },
  })
  isLost = false
  await vi.waitFor(() => tap('加载失败，点击重试'))
  await vi.waitFor(() => expect(find('急救课')).toBeDefined())
  expect(find('.home :is(.loading, .empty)')).toBeUndefined()
})

const practice = (query: string) => `/#/pages/practice/practice?${query}&code=qadusample-user&avatar=/a.png`

// The targets of a row are tapped one after the other, and only the address open after the last
// tap counts. This way a row can switch to another tab or exam type first.
test.each([
  ['每日一练', ['.start'], practice('type=0')],
  ['每日一练', ['[aria-label="2 已打卡"]'], practice('date=2024-03-02')],
  ['每日一练', ['笔记'], '/#/pages/record/record?type=1&code=qadusample-user&avatar=/a.png'],
  ['每日一练', ['人机模拟'], '/#/pages/examination_mock/examination_mock?code=qadusample-user&avatar=/a.png'],
  ['每日一练', ['我的小组'], '/pages/group/group'],
  ['每日一练', ['搜索考点'], '/pages/serch/serch'],
  ['每日一练', ['题数：90道'], '/#/pages/vip-subject/list?id=41&code=qadusample-user'],
  ['精选考点', ['考点二'], '/pages/point/point?id=22'],
  ['免费专区', ['我的已领取', '期期有好物', '立即领取'], '/pages/free/group?id=32'],
  ['免费专区', ['已领取'], '/pages/index/index?navName=免费专区'],
  ['免费专区', ['初级护师', '主管护师', '确认', '立即领取'], '/pages/free/group?id=33'],
  ['免费专区', ['[alt=免费题库]'], '/pages/free/free'],
  ['免费专区', ['[alt=解锁攻略]'], '/pages/invite/index'],
  ['免费专区', ['我的已领取', '查看订单'], '/pages/order/order_list'],
  ['免费专区', ['我的已领取', '.home article:nth-of-type(2) button'], '/pages/members/members'],
  ['免费专区', ['我的已领取', '立即学习'], '/pages/study/study'],
])('in "%s", %j opens %s', async (section, targets, address) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 2, 4, 9) })
  const gift = (id: number, basic_type: number, receive_status = 0) => ({ id, basic_type, receive_status })
  // `basic_type` 3 in `info` selects 初级护师, so 立即领取 belongs to gift 32. Once 主管护师, type 4, is
  // confirmed, it belongs to gift 33. Gift 31 is already claimed and has 已领取 instead. 考点二 comes
  // only with the second page of articles, which the section has to ask for because the first
  // answer has `more` 1.
  const page = await openHome(`?navName=${section}`, {
    answers: {
      'every/basic': { status: 1 },
      'every/calendar': { info: {}, lists: ['2024-03-02'] },
      'home/every': {
        info: {},
        vip: { ...product, id: 41, type: 1, temp_type: 1, buy_status: 1, exam_num: 90 },
      },
      'home/material': ({ fields }: SentRequest) => ({
        lists: [fields.page === '1' ? { id: 21, title: '考点一' } : { id: 22, title: '考点二' }],
        more: Number(fields.page === '1'),
      }),
      'free/index': {
        info: { basic_type: 3, left_url: '/pages/free/free', right_url: '/pages/invite/index' },
        types: ['初级护师', '主管护师'].map((title, i) => ({ title, type: 3 + i })),
        lists: [gift(31, 0, 1), { ...gift(32, 3), max_time: 90_061_000, receive_num: 7 }, gift(33, 4)],
        logs: [{ nickname: '阿宁', object_title: '急救课' }],
      },
      'free/haves': { lists: [2, 3, 1].map(object_type => ({ object_type })) },
    },
  })
  await vi.waitFor(() => expect(page.find(targets[0]!)).toBeDefined())
  expect(page.find('未购买')).toBeUndefined()
  // 90,061,000 ms are 86,400 + 3600 + 60 + 1 seconds, that is 1 day and 01:01:01.
  const ofGifts = ['阿宁领取了【急救课】', '1天 01:01:01', '7 人已领取']
  // Outside the free section none of these texts may be found, so the same check also proves that
  // the sections don't mix.
  expect(ofGifts.filter(text => page.find(text))).toEqual(section === '免费专区' ? ofGifts : [])
  for (const target of targets) await page.tap(target)
  // The opened address can hold Chinese letters in encoded form, as with `navName=免费专区`.
  expect(decodeURI(page.opened()!)).toBe(address)
})

// Status 1 starts at once, without a dialog. Status 2 asks first: "ok" and "cancel" both open the
// practice, with different types, and only dismissing the dialog stays on the page. Status 0 opens
// the practice by its id; the other rows get the same id, but must not use it.
test.each([
  [1, undefined, 'type=0'],
  [2, 'ok', 'type=0'],
  [2, 'cancel', 'type=1'],
  [2, 'dismissed', undefined],
  [0, undefined, 'id=15'],
] as const)('a practice of status %s, its dialog answered "%s", opens %s', async (status, reply, query) => {
  const { find, settle, dialog, sent, opened } = await openHome('', {
    answers: { 'every/basic': { status, id: 15 } },
  })
  // Three clicks without waiting in between, so the second and third come before the server has
  // answered the first. They must not send requests of their own.
  for (let taps = 0; taps < 3; taps++) find('.start')!.click()
  await settle()
  if (reply) dialog()!.answer(reply)
  await settle()
  expect(sent('every/basic')).toHaveLength(1)
  expect(opened()).toBe(query ? practice(query) : '/pages/index/index')
})

test('the calendar marks the practised days of each month, and offers to make up missed days only once these marks have loaded', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 2, 4, 9) })
  // Holds the `resolve` of each month's request, so that the test decides when and in which order
  // the lists arrive. A new request for the same month replaces the old entry.
  const arrive: Record<string, (answer: unknown) => void> = {}
  const { root, tap, settle, sent } = await openHome('?navName=每日一练', {
    answers: {
      'home/every': { info: { continua_day: 1 } },
      'every/calendar': ({ fields }: SentRequest) =>
        new Promise(resolve => (arrive[`${fields.year}-${fields.month}`] = resolve)),
    },
  })
  await vi.waitFor(() => expect(root.querySelector('.number')).toBeTruthy())
  const numbers = (selector: string) => [...root.querySelectorAll(selector)].map(cell => cell.textContent)
  const days = () => [numbers('.done').join(' '), numbers('.make-up').length]
  // Without `lists` the request fails.
  const answer = async (month: string, lists?: string[]) => {
    arrive[month]!(lists ? { info: {}, lists } : { code: 0 })
    await settle()
  }

  expect(sent('every/calendar')).toHaveLength(1)
  expect(days()).toEqual(['', 0])
  // Today is 4 March. With only the 2nd done, the 1st and 3rd are missed; today itself isn't
  // missed yet.
  await answer('2024-03', ['2024-03-02'])
  expect(days()).toEqual(['2', 2])

  await tap('[aria-label=上个月]')
  await tap('[aria-label=上个月]')
  // January is answered while February is still open. Its 31 days less the 5th and 6th leave 29
  // missed. The last row also holds 1 to 3 February, but they stay unmarked until February's own
  // list comes: the 2024-02-01 in January's list changes nothing.
  await answer('2024-01', ['2024-01-05', '2024-01-06', '2024-02-01'])
  expect(days(), 'February in the last row').toEqual(['5 6', 29])
  // Now the 2nd is done in the last row, and 1 and 3 February raise the missed days from 29 to 31.
  await answer('2024-02', ['2024-02-02'])
  expect(days()).toEqual(['5 6 2', 31])

  // Unfolding returns to the current month. The marks known from before show at once, until the
  // new list replaces them.
  await tap('折叠日历')
  await tap('展开日历')
  expect(days()).toEqual(['2', 2])
  await answer('2024-03', ['2024-03-01', '2024-03-02'])
  expect(days()).toEqual(['1 2', 1])

  for (let months = 0; months < 3; months++) await tap('[aria-label=上个月]')
  // December's list fails, so its own days get no marks. Its last row runs from 31 December to 6
  // January, and the list of January that came earlier still marks 5 and 6 as done and 1 to 4 as
  // missed.
  await answer('2023-12')
  expect(days(), 'of January alone').toEqual(['5 6', 4])
})

test('each course has its own countdown, and only the courses whose offer has ended disappear', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  // With `down_seconds` 0 a course has no countdown and must stay, unlike one whose countdown has
  // run out.
  const course = (id: number, down_seconds: number) => ({ ...product, id, title: `课${id}`, down_seconds })
  const { text, settle } = await openHome('', {
    answers: {
      'index/index': {
        info: { id: 1 },
        courses: [course(1, 2), course(2, 2), course(3, 90_061), course(4, 0)],
      },
    },
  })
  const shown = () => [text().match(/课\d/g)?.join(''), ...(text().match(/\d\d天 [\d:]{8}/g) ?? [])]
  expect(shown()).toEqual(['课1课2课3课4', '00天 00:00:02', '00天 00:00:02', '01天 01:01:01'])
  // Moves the faked date and timeouts on together. Courses 1 and 2 had 2 seconds and are gone.
  // Course 3 has 90,061 - 2.1 = 90,058.9 seconds left, rounded down to 01:00:58 after the day.
  vi.advanceTimersByTime(2100)
  await settle()
  expect(shown()).toEqual(['课3课4', '01天 01:00:58'])
})

test('the section bar still marks the same section after the activity has disappeared from it, and a section that failed to load is loaded when the user returns', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Both variables are read at each request, so changing them later alters what the page gets on
  // return.
  let icon = '/activity.png'
  let online = false
  const { tap, root, sent, settle } = await openHome('', {
    answers: {
      'home/other': () => ({ info: { ...header, activity_icon: icon } }),
      'home/material': () => (online ? { categories: [], lists: [], more: 0 } : { code: 0 }),
    },
  })
  const highlighted = () => root.querySelector('.sections .current')?.textContent
  await tap('[alt=免费专区]')
  expect(highlighted()).toBe('免费专区')
  await tap('精选考点')
  vi.advanceTimersByTime(300)
  await settle()
  expect([highlighted(), sent('home/material').length]).toEqual(['精选考点', 1])

  icon = ''
  online = true
  switchTab('/pages/me/me')
  await settle()
  switchTab('/pages/index/index')
  await settle()
  // Four buttons are left without the activity. A highlight that was remembered by its place alone
  // could now be on a neighbour.
  expect([highlighted(), root.querySelectorAll('.sections button').length]).toEqual(['精选考点', 4])
  // One failed request and one on return: the section is neither forgotten nor loaded twice.
  expect(sent('home/material')).toHaveLength(2)
})

// The name decides, not `current`: the same name is tried with different indexes. Without an
// activity the bar has four sections, so 3 is the last index and 4 is too high.
test.each([
  '推荐',
  '推荐&current=0',
  '每日一练&current=1',
  '每日一练&current=2',
  '免费专区&current=3',
  '免费专区&current=4',
])('the home page marks the section that its link names, even if the index is too high: %s', async link => {
  const { root } = await openHome(`?navName=${link}`, { answers: { 'home/other': { info: header } } })
  expect(root.querySelector('.sections .current')?.textContent).toBe(link.split('&')[0])
})

test('a free course that was activated by scanning its code in WeChat counts as claimed when the user returns', async () => {
  const image = '/gift.png'
  const item = { id: 5, basic_type: 0, image, object_title: '急救课', receive_num: 1, receive_status: 0 }
  const { tap, find, settle, sent } = await openHome('?navName=免费专区&sid=9&cid=8&course_id=7', {
    pages: {
      ...emptyPages,
      './pages/index/index.vue': () => import('./index.vue'),
      './pages/free/group.vue': () => import('@/pages/free/group.vue'),
    },
    answers: {
      'home/other': { info: header },
      'free/index': () => ({ info: { basic_type: 1 }, lists: [item] }),
      'free/info': { info: { ...item, type: 1, er_code: '/qr.png' }, share: {} },
      'free/haves': { lists: [{ ...item, object_type: 1, receive_time: '3月4日' }] },
    },
  })
  expect(sent('free/index')[0]!.fields).toEqual({ sid: '9', cid: '8', course_id: '7' })
  // The counter is shared by the whole module and may have been raised before, so the test
  // compares with its value at this point.
  const changes = studyChanges.value
  await vi.waitFor(() => expect(find('立即领取')).toBeDefined())
  // The `s` flag lets `.` run across line breaks, so the patterns below check the picture, the
  // title and the time in this order.
  const shown = () => find('.home article')!.innerHTML
  expect(shown()).toMatch(/gift\.png.*急救课/s)
  await tap('立即领取')
  await tap('一键免费领')
  // Plays the part of the server that has learned of the scan. Only `free/index` returns `item`
  // itself; the other answers hold copies and don't change.
  item.receive_status = 1
  back()
  await settle()
  expect([!!find('已领取'), studyChanges.value]).toEqual([true, changes + 1])
  await tap('我的已领取')
  expect(shown()).toMatch(/gift\.png.*急救课.*3月4日/s)
})

test('when a category can’t be loaded, the highlight goes back to the category whose articles are still shown', async () => {
  const { tap, root, text, settle } = await openHome('?navName=精选考点&current=99', {
    answers: {
      'home/material': ({ fields }: SentRequest) =>
        fields.type === '20'
          ? { code: 0 }
          : {
              categories: [0, 1, 2].map(i => ({ id: 10 * i, name: `类${i}` })),
              lists: [
                { id: 1, title: `考点${fields.type}`, read_num: 1 },
                { id: 2, title: '甲', badge_type: 2 },
                { id: 3, title: '乙', badge_type: 1, share_status: 1 },
                { id: 4, title: '丙', badge_type: 0, share_status: 1 },
              ],
              more: 0,
            },
    },
  })
  // The title 考点0 is followed directly by 1人阅读. The titles carry the type that was asked for, so
  // they tell which category's articles are on screen.
  await vi.waitFor(() => expect(text()).toContain('考点01人阅读'))
  // 乙 and 丙 both have `share_status` 1, but 分享解锁 is expected only for 丙, whose `badge_type` is 0.
  expect(text()).toMatch(/甲热门.*乙考点.*丙分享解锁/)
  // `\d0?` reads 考点10 out of 考点101人阅读, and 考点0 out of 考点01人阅读, without taking in the number of
  // readers.
  const shown = () => [root.querySelector('.categories .current')?.textContent, text().match(/考点\d0?/)?.[0]]
  await tap('类1')
  expect(shown()).toEqual(['类1', '考点10'])
  // The request for type 20 fails, so both the highlight and the articles must be those of 类1.
  await tap('类2')
  expect(shown()).toEqual(['类1', '考点10'])
  await tap('.article')
  back()
  await settle()
  expect(shown(), 'back from an article').toEqual(['类1', '考点10'])
  await tap('类0')
  expect(shown()).toEqual(['类0', '考点0'])
})

test('the calendar marks a day as done as soon as the user has practised, and as missed if it ends without practice', async () => {
  vi.useFakeTimers({
    toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'],
    now: new Date(2024, 2, 3, 23, 58),
  })
  // The days the server knows as done. The answers below count or copy this list at each request,
  // so a day pushed later appears only when the page asks again.
  const done = ['2024-03-01']
  const { root, tap, settle, sent, find } = await openHome('?navName=每日一练', {
    answers: {
      'home/every': () => ({
        info: { continua_day: 7, done_day: done.length, done_num: 340, correct_rate: 81 },
      }),
      'every/calendar': ({ fields }: SentRequest) => ({
        info: {},
        lists: fields.month === '03' ? [...done] : [],
      }),
      'every/patch_action': () => {
        done.push('2024-03-02')
        return null
      },
    },
  })
  await vi.waitFor(() => expect(root.querySelector('.make-up')).toBeTruthy())
  // Takes the day from the first child of the marked element's parent, as the text of a `.make-up`
  // element itself need not be the day.
  const numbers = (selector: string) =>
    [...root.querySelectorAll(selector)]
      .map(cell => cell.parentElement!.firstElementChild!.textContent)
      .join(' ')
  const days = () => [numbers('.done'), numbers('.make-up')]
  expect(days()).toEqual(['1', '2'])

  await tap('补卡')
  await tap('确定')
  await tap('折叠日历')
  await tap('展开日历')
  expect(days(), 'paid for, and folded before the list came again').toEqual(['1 2', ''])
  // The 2nd is already marked, but the figures still say 1 day. They follow within the next
  // second, when they have been asked for again.
  expect(root.querySelector('dl')!.textContent).toContain('7连续打卡天数1已打卡天数340做题数81%正确率')
  vi.advanceTimersByTime(1000)
  await settle()
  expect(root.querySelector('dl')!.textContent).toContain('2已打卡天数')

  push('/pages/webview/index')
  await settle()
  done.push('2024-03-03')
  back()
  await settle()
  expect(days(), 'back from the practice').toEqual(['1 2 3', ''])

  // Setting the clock fires no timer; the minute added after it lets the page notice the new date.
  // The 4th has passed without practice and becomes missed, while the 5th is today and stays
  // unmarked.
  vi.setSystemTime(new Date(2024, 2, 5))
  vi.advanceTimersByTime(60_000)
  await settle()
  expect(days(), 'past midnight').toEqual(['1 2 3', '4'])

  await tap('[aria-label=上个月]')
  const asked = sent('home/every').length
  push('/pages/webview/index')
  await settle()
  back()
  await settle()
  // On return the figures are loaded once more, and the calendar asks for February, the month on
  // screen, not for the current one.
  expect([sent('home/every').length, sent('every/calendar').at(-1)!.fields.month]).toEqual([asked + 1, '02'])
  expect(find('2024年2月')).toBeDefined()
  // February's last row ends with 2 March, so the 3rd, though done, isn't visible here.
  expect(numbers('.done'), 'of March, in the last row').toBe('1 2')
})

test.each([null, 'offline'])(
  'a missed day of the next month, made up in the calendar’s last row, no longer counts as missed (answer: %s)',
  async reply => {
    vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: new Date(2024, 2, 4, 9) })
    // 30 days from 1 February reach 1 March, as February 2024 has 29. Missing are 2 and 3 March,
    // and only the 2nd is in February's last row, so one missed day is expected there.
    const days = Array.from({ length: 30 }, (_, i) => formatDate(new Date(2024, 1, 1 + i), 'yyyy-MM-dd'))
    const { root, tap, settle, dialog } = await openHome('?navName=每日一练', {
      answers: {
        'home/every': { info: {} },
        'every/calendar': ({ fields: { year, month } }: SentRequest) => ({
          info: { bk_score: 10 },
          lists: days.filter(day => day.startsWith(`${year}-${month}`)),
        }),
        'every/patch_action': ({ fields }: SentRequest) => {
          // The day is booked before the reply is chosen, so in the "offline" row the server has
          // it although the user's request seems to have failed.
          days.push(fields.day)
          return reply
        },
      },
    })
    await vi.waitFor(() => expect(root.querySelector('.make-up')).toBeTruthy())
    await tap('[aria-label=上个月]')
    const missed = () => root.querySelectorAll('.make-up').length
    expect(missed()).toBe(1)
    await tap('补卡')
    await tap('确定')
    expect([missed(), days.at(-1), dialog()]).toEqual([0, '2024-03-02', undefined])
    // Gives the page time to load the list again, which must not bring the missed mark back.
    vi.advanceTimersByTime(1000)
    await settle()
    expect(missed()).toBe(0)
  },
)

test('returning to the home tab renews the user’s figures and keeps everything else, whatever the server answers', async () => {
  // One answer is taken for each request: the first for the opening, the other four for the
  // returns. None of those four has a header, so the title shown later must be the one kept from
  // the first.
  const answers: unknown[] = [{ info: { ...header, mail_num: '0' } }, null, [], {}, 'offline']
  let visits = 0
  const { settle, text, find } = await openHome('', {
    answers: {
      'home/other': () => answers.shift(),
      // The empty `id` means that the user hasn't chosen an exam subject yet.
      'index/index': () => ({
        info: {
          id: '',
          msg: `公告${visits}`,
          day_num: 12,
          correct_rate: 81,
          done_num: 100 + visits,
          index_img: visits ? '/a.png' : '',
          index_type: '0',
        },
      }),
    },
  })
  // `mail_num` is the text "0" here, which would be truthy if it weren't read as a number.
  expect(find('.van-badge')).toBeUndefined()
  expect(find('.avatar[src="/a.png"]')).toBeDefined()
  expect(text()).toContain('已累计坚持天数012')
  expect(text()).toMatch(/100做题数\s*81%正确率/)
  // Ends only because each return asks for `home/other` and so shortens the list.
  while (answers.length) {
    switchTab('/pages/me/me')
    await settle()
    visits++
    switchTab('/pages/index/index')
    await settle()
    expect(text()).toContain('护士资格')
    // The answer now has a newer 公告, but only the figures may change on return: `done_num` follows
    // `visits`, the notice stays at 0.
    expect(text()).toContain('公告0')
    expect(text()).toContain(`${100 + visits}做题数`)
    expect(text(), 'the tab bar').toContain('技能提升')
  }
  // From the first return on the answer has an advert of type 0, which would show on opening the
  // page. On return it must not.
  expect(find('.van-popup img'), 'the advert').toBeUndefined()
})

test('if the user opens another page before the server confirms a new subject, that page stays open, and the home page changes on return', async () => {
  // Replaced at each `index/basic_action` request by the function that lets this request succeed,
  // so the test decides when the server confirms.
  let choose = () => {}
  const group = (id: number) => ({ id, title: `类${id}`, children: [{ id: 10 * id, title: `科目${id}` }] })
  const { tap, settle, stack, sent, find } = await openHome('?basic_id=10', {
    answers: {
      'index/index': { info: { id: 10, title: '主管护师' } },
      'index/basic_list': { lists: [group(1), group(2)] },
      'index/basic_action': () => new Promise<void>(resolve => (choose = resolve)),
    },
  })
  await tap('.subject')
  expect(find('我的考试主管护师')).toBeDefined()
  await tap('类2')
  await tap('.subject')
  // 类2 was selected before, but the list of subjects starts with 类1 each time.
  expect(find('科目1'), 'the first group again').toBeDefined()
  await tap('科目1')
  push('/pages/index/signIn')
  await settle()
  choose()
  await settle()
  expect(stack()).toEqual(['/pages/index/index?basic_id=10', '/pages/index/signIn'])
  // The confirmation came while another page was open, so the home page hasn't loaded anything new
  // yet. It does so on return, as the second request below shows.
  expect(sent('index/index').map(({ fields }) => fields)).toEqual([{ basic_id: '10' }])
  back()
  await settle()
  expect([stack().length, sent('index/index').length]).toEqual([1, 2])

  await tap('.subject')
  await tap('科目1')
  choose()
  await settle()
  // With the home page in front, the confirmation opens it afresh, without the `basic_id` of the
  // old link.
  expect(stack(), 'all begins anew').toEqual(['/pages/index/index'])
})
