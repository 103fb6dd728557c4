/*
 * Opens the sales page of a campaign with canned server answers and checks where its buttons lead,
 * which QR codes and texts it shows, and that it stays put without data. `openSale` mounts the
 * page under test among empty ones, so the route on top of the stack tells what a tap has opened.
 * The tables share the sample answers above them, in which the ids differ so that a wrong offer
 * gives a wrong address. Fake timers keep the countdowns still until a test advances them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { emptyPages, openPage } from '../../../tests/openPage'

beforeEach(() => {
  vi.useFakeTimers()
})
// Gives the real timers back after each test, so that no fake clock outlives the page it was made
// for.
afterEach(() => {
  vi.useRealTimers()
})

/**
 * The keys are used for both the route and the file path in `openSale`, so they must match the
 * folder names. A page is imported only when its function is called.
 */
const sales = {
  activity: () => import('../../pages/activity/activity/index.vue'),
  christmas: () => import('../../pages/activity/christmas/index.vue'),
  double11: () => import('../../pages/activity/double11/index.vue'),
  double12: () => import('../../pages/activity/double12/index.vue'),
  free: () => import('../../pages/activity/free/index.vue'),
  lantern: () => import('../../pages/activity/lantern/index.vue'),
  midsummer: () => import('../../pages/activity/midsummer/index.vue'),
  national: () => import('../../pages/activity/national/index.vue'),
  presale: () => import('../../pages/activity/presale/index.vue'),
  qixi: () => import('../../pages/activity/qixi/index.vue'),
  seckill: () => import('../../pages/activity/seckill/index.vue'),
  summer: () => import('../../pages/activity/summer/index.vue'),
  teacher: () => import('../../pages/activity/teacher/index.vue'),
  thanks: () => import('../../pages/activity/thanks/index.vue'),
  woman: () => import('../../pages/activity/woman/index.vue'),
}

/** Opens a campaign's sales page. All other pages are empty, because only their routes matter here. */
const openSale = (name: string, answers: Record<string, unknown> = {}) =>
  openPage(`/pages/activity/${name}/index?sce=s`, {
    edition: 'web',
    pages: { ...emptyPages, [`./pages/activity/${name}/index.vue`]: sales[name as keyof typeof sales] },
    answers,
  })

const sheet = '请选择你的专业'
/**
 * The sales page is opened with `sce=s`, and the links to courses and goods must carry it on. The
 * link to a trial lesson has no `sce`.
 */
const course = (id: number) => `/pages/course_purchase/course?id=${id}&sce=s`
const goods = (id: number) => `/pages/goods/detail?id=${id}&sce=s`
const trial = (id: number) => `/pages/video_class/video_class?id=${id}`

/** The time left in a sale: a day, an hour, two minutes and three seconds. */
const millisecond = 90_123_000

/**
 * The ids 9, 1, 2, 5 and 3 each belong to a different button or choice. Book 3 is the second in
 * `lists` and the only one with an old price, so a tap on "¥26.00 ¥39.00" must open goods 3, not
 * goods 5.
 */
const yearBooks = {
  info: {
    course_id: '9',
    price: '5.00',
    origin_price: '8.00',
    er_code: '/qr',
    begin_str: '10月1日',
    end_str: '10月7日',
    millisecond,
  },
  types: [
    { id: '1', name: '甲' },
    { id: '2', name: '乙' },
  ],
  lists: [
    { id: 5, price: '9.90' },
    { id: 3, price: '26.00', origin_price: '39.00' },
  ],
}
/**
 * One type is a text and the other a number, and the page must understand both: "1" leads to a
 * course, 2 to goods. The entry in `types` leads to goods 4, although its field is called
 * `course_id`.
 */
const yearEnd = {
  info: {},
  types: [{ title: '甲', course_id: 4 }],
  lists: [
    { id: 1, type: '1' },
    { id: 2, type: 2 },
  ],
}
/**
 * Here the majors are inside `info`, and the course to open is the major's own `id`: choosing "乙"
 * leads to course 2.
 */
const twelve = {
  info: {
    types: [
      { id: 1, title: '甲' },
      { id: 2, title: '乙' },
    ],
  },
  lists: yearEnd.lists,
}
/**
 * `items` decides what a tap on the offer does. With entries, a sheet asks first and the chosen
 * entry is opened, here course 6. With an empty array, the offer itself opens at once as course 5.
 */
const national = (items?: object[]) => ({
  info: { title: '' },
  types: [{ id: 1, name: '甲' }],
  lists: [{ id: 5, type: '2', items }],
})
/**
 * The second bundle is the one tapped, so goods 8 shows that the button uses its own entry and not
 * the first one.
 */
const eleven = {
  info: { ones_status: '0' },
  lists: [{ id: 7 }, { id: 8 }],
  discounts: [{ id: 6, type: '2', title: '笔记', items: [{ val_id: 1, name: '甲' }] }],
}

/** Offers for pages on which the field `type` tells whether an offer is a course (1) or goods (2). */
const byType = [
  { id: 1, type: '1', status: '1' },
  { id: 2, type: '2', status: '0', price: '9.90', origin_price: '19.90' },
]
/**
 * These offers keep their kind and id in `object_type` and `object_id`, again once as a text and
 * once as a number.
 */
const bargains = {
  info: { less_time: '60' },
  lists: [
    { object_type: '1', object_id: 1 },
    { object_type: 2, object_id: 2 },
  ],
}
/**
 * Each field feeds another part of the page: `ones` and `two_id` hold courses, `threes` holds
 * goods.
 */
const teachers = { info: { ones: ['1'], two_id: '2', threes: ['3'], type: 2 } }
/**
 * In this pair `money` is what the user pays and `price` is the old price, so the page shows
 * "¥9.90 ¥19.90". Other answers here use `price` for the new price and `origin_price` for the old
 * one.
 */
const prices = { money: '9.90', price: '19.90' }
/**
 * Without a `type` the product must open as a course. Only type 2 makes it goods.
 */
const thanks = (type?: string) => ({ product: { id: 1, type, name: '甲', millisecond: 1, ...prices } })
const lanterns = { lists: [{ id: 11 }, { id: 12, label: '护理', price: '9.90', origin_price: '19.90' }] }

test.each<[string, string, object, string[], string]>([
  ['activity', 'act/year/books', yearBooks, ['¥26.00 ¥39.00'], goods(3)],
  ['activity', 'act/year/books', yearBooks, ['.bank button'], course(9)],
  ['activity', 'act/year/books', yearBooks, ['立即购买', '确定'], course(1)],
  // In the sheet that one button opens, the user chooses the major "乙", and then closes the sheet. The sheet that the
  // other button opens must show "乙" as chosen, too.
  [
    'activity',
    'act/year/books',
    yearBooks,
    ['免费试学', '乙', '.van-overlay', '立即购买', '确定'],
    course(2),
  ],
  ['activity', 'act/year/books', yearBooks, ['立即购买', '乙', '.van-overlay', '免费试学', '确定'], trial(2)],
  ['christmas', 'act/year/index', yearEnd, ['.offers button'], course(1)],
  ['christmas', 'act/year/index', yearEnd, ['.offers button + button'], goods(2)],
  ['christmas', 'act/year/index', yearEnd, ['立即报班', '确定'], goods(4)],
  ['double12', 'act/twelve/index', twelve, ['.offers button'], course(1)],
  ['double12', 'act/twelve/index', twelve, ['.offers button + button'], goods(2)],
  ['double12', 'act/twelve/index', twelve, ['[aria-label=购买课程]', '乙', '确定'], course(2)],
  ['double12', 'act/twelve/index', twelve, ['免费试学', '确定'], trial(1)],
  ['national', 'act/moon/national', national([{ id: 6, name: '丙' }]), ['立即抢购', '确定'], course(6)],
  ['national', 'act/moon/national', national([]), ['立即抢购'], course(5)],
  ['national', 'act/moon/national', national(), ['立即购买', '确定'], course(1)],
  ['national', 'act/moon/national', national(), ['免费试学', '确定'], trial(1)],
  ['national', 'act/moon/national', national(), ['开通会员 立享权益'], '/pages/tabbar/member/openVip?sce=s'],
  ['double11', 'act/eleven/index', eleven, ['.bundles section + section button'], goods(8)],
  ['double11', 'act/eleven/index', eleven, ['.materials .grid button'], goods(6)],
  ['seckill', 'act/wed/index', bargains, ['.item'], course(1)],
  ['seckill', 'act/wed/index', bargains, ['.item + .item'], goods(2)],
  ['midsummer', 'act/july/index', { lists: byType }, ['[aria-label="优惠 1"]'], course(1)],
  ['midsummer', 'act/july/index', { lists: byType }, ['[aria-label="优惠 2"]'], goods(2)],
  ['midsummer', 'act/july/index', {}, ['暑期拼团'], '/pages/activity/summer/index'],
  ['qixi', 'act/qxi/index', { lists: byType }, ['[aria-label="优惠 1"]'], course(1)],
  ['qixi', 'act/qxi/index', { lists: byType }, ['.offer:first-child .study'], '/pages/study/study'],
  ['qixi', 'act/qxi/index', { lists: byType }, ['劵后价9.90元原价：19.90'], goods(2)],
  ['qixi', 'act/qxi/index', { doubles: [{ id: 4 }] }, ['立即抢购'], course(4)],
  ['qixi', 'act/qxi/index', { tops: [{ id: 1, status: 2 }] }, ['立即学习'], '/pages/study/study'],
  [
    'summer',
    'act/summer/index',
    { ms: [{ id: 2, type: 4 }] },
    ['立即抢购'],
    '/pages/activity/summer/group?id=2&type=4',
  ],
  ['teacher', 'act/teachers/index', teachers, ['.courses button'], course(1)],
  ['teacher', 'act/teachers/index', teachers, ['[aria-label=买1得6]'], course(2)],
  ['teacher', 'act/teachers/index', teachers, ['.goods button'], goods(3)],
  ['thanks', 'act/thanks/index', thanks('2'), ['¥9.90 ¥19.90'], goods(1)],
  ['thanks', 'act/thanks/index', thanks(), ['.product button'], course(1)],
  [
    'thanks',
    'act/thanks/index',
    { gifts: [{ btn: '未解锁' }] },
    ['未解锁'],
    '/pages/activity/thanks/index?sce=s',
  ],
  ['lantern', 'act/year/lantern', lanterns, ['活动价:9.90'], course(12)],
  ['presale', 'act/normal/presale', { info: { id: 1 } }, ['立即抢购'], goods(1)],
])('%s (%s): with %j, taps on %j open %s', async (name, path, answer, taps, opened) => {
  const page = await openSale(name, { [path]: answer })
  // The taps run in order, and the pause after each lets a sheet open or close before the next.
  // For "免费试学", "乙", ".van-overlay", "立即购买", "确定" the last tap must open course 2, because the
  // choice outlives the first sheet.
  for (const tap of taps) {
    await page.tap(tap)
    await vi.advanceTimersByTimeAsync(500)
  }
  expect(page.stack().at(-1)).toBe(opened)
})

test('a tap on the name of an offer shows its card', async () => {
  // Both offers have the same name, so only the text of `btn` can tell which card is the current
  // one.
  const page = await openSale('thanks', {
    'act/thanks/index': { lists: ['甲', '乙'].map(btn => ({ name: '课', btn })) },
  })
  await page.tap('乙')
  await vi.advanceTimersByTimeAsync(500)
  expect(page.find('[aria-current=true]')!.textContent).toBe('乙')
})

/**
 * Two different codes, because the Christmas page uses both: one button must show the first and
 * "咨询详情" the second.
 */
const codes = { er_code: '/qr1', er_code2: '/qr2' }

test.each([
  ['activity', 'act/year/books', { info: codes }, '立即领取', '/qr1'],
  ['christmas', 'act/year/index', { info: codes }, '0元领会员限量100份', '/qr1'],
  ['christmas', 'act/year/index', { info: codes }, '咨询详情', '/qr2'],
  ['double12', 'act/twelve/index', { info: codes }, '立即免费看', '/qr1'],
  ['national', 'act/moon/national', { info: codes }, '免费领取', '/qr1'],
  [
    'thanks',
    'act/thanks/index',
    { gifts: ['甲', '乙'].map(name => ({ name, status: 1, btn: '领取' })), share: codes },
    '领取',
    '/qr1恭喜你获得乙',
  ],
  [
    'woman',
    'act/women/index',
    { lists: [{ id: 1, name: '课', image: '' }], share: { qrcode: '/qr1' } },
    '联系老师',
    '/qr1联系老师',
  ],
])('%s (%s): with %j, "%s" shows the QR code %s', async (name, path, answer, button, shown) => {
  const page = await openSale(name, { [path]: answer })
  // The card must be missing before the tap, or the check below could pass for a card that was
  // there from the start.
  expect(page.find('.qr-card')).toBeUndefined()
  await page.tap(button)
  const card = page.find('.qr-card')!
  // Joins the picture's address and the card's text into one string. An expected "/qr1" thus also
  // says that the card has no text, while "/qr1恭喜你获得乙" checks the name of the gift as well.
  expect(card.querySelector('img')!.getAttribute('src') + card.textContent!).toBe(shown)
})

// The time of 90,123 seconds is 86,400 + 3,600 + 120 + 3, so each format must show 1, 1, 2 and 3.
// The pages differ in whether they pad the days: "01天" or "1天".
test.each([
  // The server sends no time, so the countdown stands at zero.
  ['presale', 'act/normal/presale', { info: { id: 1 } }, '0天00:00:00'],
  ['thanks', 'act/thanks/index', { product: { id: 1, name: '甲' } }, '00:00:00'],
  ['christmas', 'act/year/index', yearEnd, '00天00时00分00秒'],
  ['christmas', 'act/year/index', { info: { millisecond } }, '01天01时02分03秒'],
  ['presale', 'act/normal/presale', { info: { id: 1, millisecond } }, '1天01:02:03'],
  ['activity', 'act/year/books', yearBooks, /10月1日.*01天 01:02:03.*10月7日.*¥5.00 ¥8.00/],
  ['lantern', 'act/year/lantern', lanterns, '护理售价:19.90活动价:9.90'],
  // This page shows sample data and loads nothing.
  ['free', '', {}, /护士资格.*2天 12:00:00.*12345 人已领取/],
  [
    'thanks',
    'act/thanks/index',
    { gifts: [{ name: '课', status: 1, receive_num: 3, btn: '领取' }] },
    '课3人已领取领取',
  ],
  [
    'thanks',
    'act/thanks/index',
    {
      ...thanks(),
      lists: [{ name: '乙', subtitle: '含讲义', label: '护理', btn: '套餐', money: '5.00', price: '6.00' }],
    },
    /限时特惠甲.*乙含讲义护理¥5.00 ¥6.00/,
  ],
])('%s (%s): with %j, the page says "%s"', async (name, path, answer, words) => {
  const page = await openSale(name, { [path]: answer })
  // A plain string must occur in the text exactly as written. The patterns with `.*` check only
  // that the parts come in this order.
  expect(page.text()).toMatch(words)
})

test.each(['activity', 'christmas', 'double11', 'double12', 'national'])(
  'if %s gets an empty answer, its buttons open nothing',
  async name => {
    // No answers are given, so the buttons have no ids to build an address from.
    const page = await openSale(name)
    const before = page.stack()
    // Clicks every matching button, without waiting in between. A button that opens a page would
    // change the stack, and one that opens an empty sheet of majors would put its title on the
    // page, so both are checked.
    for (const button of page.root.querySelectorAll<HTMLElement>('.campaign section button, .ground button'))
      button.click()
    await page.settle()
    expect(page.stack()).toEqual(before)
    expect(page.text()).not.toContain(sheet)
  },
)
