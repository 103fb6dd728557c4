/*
 * Opens the older home page with prepared server answers, acts on it as a user would, and checks
 * the text on screen, the requests sent and the pages opened. An answer can be a function, which
 * lets a test change a variable between two loads and see whether the page asked again. After a
 * direct `click()` or `pressBack()`, the tests await `settle` before they check the outcome.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { pressBack } from '@/runtime/backKey'
import { emptyPages, openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

beforeAll(() => import('./index1.vue'), 60_000)

const basic = {
  title: '护士资格',
  day_num: 3,
  done_num: 20,
  correct_rate: 80,
  every_num: 9,
  question: '怎样止血',
}
const categories = [
  { id: 1, name: '考点' },
  { id: 2, name: '易错' },
]
/**
 * The ids and titles count up from `first`: for page 2, `openHome` passes 10 * 2 - 9 = 11 and so
 * gets 文章11 to 文章20.
 */
const articles = (name: string, first = 1) =>
  Array.from({ length: 10 }, (_, i) => ({ id: first + i, title: `${name}${first + i}`, read_num: 1 }))

/**
 * `answers` replaces whole answers by path, without merging their fields. A test that passes its
 * own 'index/index' therefore has no categories and no mails unless it lists them again.
 */
async function openHome(answers: PageOptions['answers'] = {}, query = '') {
  const page = await openPage(`/pages/index/index1${query}`, {
    edition: 'web',
    pages: { ...emptyPages, './pages/index/index1.vue': () => import('./index1.vue') },
    answers: {
      'index/index': { basic, categories, mails: ['今晚直播'] },
      'home/material': ({ fields }: SentRequest) => ({
        lists: articles('文章', 10 * Number(fields.page) - 9),
        total_page: 2,
      }),
      ...answers,
    },
  })
  // The code that lets the user pull the page down to refresh it is loaded separately, so the test waits for it.
  await vi.dynamicImportSettled()
  await page.settle()
  return page
}

// The indexes follow `withAdverts` in useMaterials.ts. With both adverts, type 1 goes in at index
// 2 and pushes the later articles down, so type 2 goes in at 5; alone, type 2 gets 4. The reported
// number is the advert's type plus 4.
test.each([
  { types: [1, 2], places: [2, 5], reports: ['5', '6'] },
  { types: [2], places: [4], reports: ['6'] },
  { types: [1], places: [2], reports: ['5'] },
])('adverts of type $types get indexes $places; taps report $reports', async ({ types, places, reports }) => {
  const { root, sent, settle } = await openHome({
    'base/advert': { lists: types.map(type => ({ type, image: '/advert.png', url: '' })) },
  })
  const rows = [...root.querySelectorAll<HTMLElement>('.van-list button')]
  const adverts = rows.filter(row => row.querySelector('[src="/advert.png"]'))
  expect(adverts.map(advert => rows.indexOf(advert))).toEqual(places)
  for (const advert of adverts) advert.click()
  await settle()
  expect(sent('page/part_view').map(({ fields }) => fields.type)).toEqual(reports)
})

test('if the adverts can’t be loaded, the articles still show, and the user sees no error', async () => {
  const { text, dialog, sent } = await openHome({ 'base/advert': 'offline' })
  await vi.waitFor(() => expect(text()).toContain('文章10'))
  // `useMaterials` asks for the adverts once when it is set up and again with page 1 of the
  // articles, which makes two requests when the first one fails.
  expect(sent('base/advert').filter(({ fields }) => fields.type === '1')).toHaveLength(2)
  expect(dialog()).toBeUndefined()
})

test('a tap on a banner without a link opens nothing and isn’t counted', async () => {
  const { root, sent, opened, settle } = await openHome({
    'index/index': {
      basic,
      banner: [
        { type: 1, image: '/a.png', url: '' },
        { type: 5, image: '/b.png', url: '/pages/free/free' },
      ],
    },
  })
  const [plain, linked] = root.querySelectorAll<HTMLElement>('.van-swipe-item img')
  plain!.click()
  await settle()
  expect(sent('page/part_view')).toEqual([])
  linked!.click()
  await settle()
  expect(sent('page/part_view').map(({ fields }) => fields.type)).toEqual(['4'])
  expect(opened()).toBe('/pages/free/free')
})

test.each([
  [{ buy_status: '1', temp_type: '1', type: 3 }, '/pages/vip-subject/list?id=7'],
  [{ buy_status: 1, temp_type: 2, type: 7 }, '/pages/vip-subject/course?id=7'],
  [{ buy_status: '0', temp_type: 1, type: 1 }, '/pages/course_purchase/course?id=7'],
])('the featured question bank %o opens %s', async (bank, address) => {
  const vip = { id: 7, title: '题库', cover_img: '', exam_num: 90, done_num: 5, ...bank }
  const { tap, opened, text } = await openHome({ 'index/index': { basic, vip } })
  expect(text()).toContain('题数：90题')
  // `buy_status` can be a number or a string. Without `Number`, the string '0' would count as
  // true, and the test would expect the done questions for a bank that wasn't bought.
  expect(text().includes('已做：5题')).toBe(!!Number(bank.buy_status))
  await tap('.bank')
  expect(opened()).toBe(address)
})

// A target is either text on the page or a CSS selector. 文章12 is the second article of page 2, so
// that row also needs the list to have loaded beyond its first page.
test.each([
  ['文章12', '/pages/point/point?id=12'],
  ['.days', '/pages/clock/clock'],
  ['输入关键词', '/pages/serch/serch'],
  ['学习小组', '/pages/group/group'],
  ['拍照搜题', '/pages/serch2/serch2'],
  ['免费专区', '/pages/free/free'],
  ['已购', '/pages/vip-subject/list?id=7'],
  ['[aria-label=抽奖]', '/pages/activity/lottery'],
  ['.van-popup img', '/pages/invite/index'],
  ['.start', '/pages/practice/practice_end?id=15'],
  ['更多推荐', '/pages/index_goods/index_goods?type=2'],
  ['教材', '/pages/goods/detail?id=3'],
  ['.marked', '/pages/video_class/video_class?id=6'],
])('on the page index1, a tap on "%s" opens %s', async (target, address) => {
  const item = { cover_img: '', price: '1', sale_num: 1 }
  // `index_type` 0 together with a picture makes the advert pop up, which the row '.van-popup img'
  // needs.
  const { tap, opened, text } = await openHome({
    'index/index': {
      basic: { ...basic, index_img: '/ad.png', index_type: 0, index_url: '/pages/invite/index' },
      vip: { ...item, id: 7, type: 1, temp_type: 1, buy_status: 1, title: '题库' },
      categories,
      courses: [{ ...item, id: 6, type: 3, buy_status: 1, title: '课程', study_num: 4 }],
      goods: [{ ...item, id: 3, type: 1, buy_status: 1, title: '教材' }],
    },
    'every/basic': { status: 0, id: 15 },
  })
  expect(text()).toMatch(/在线视频\s*课程.*已学：4课时/s)
  await tap(target)
  expect(opened()).toBe(address)
})

test('if the link names another page, that page opens at once; "back" leads to the old home page, and from there to the new one', async () => {
  const { stack, settle } = await openHome({}, '?url=/pages/free/free')
  expect(stack().at(-1)).toBe('/pages/free/free')
  pressBack()
  await settle()
  expect(decodeURIComponent(wechat.offered.link)).toContain('/pages/index/index?pid=10001')
  pressBack()
  await settle()
  expect(stack()).toEqual(['/pages/index/index'])
})

test('pulling the page down updates the figures, and doesn’t reopen an advert that was closed', async () => {
  let done_num = 20
  const { tap, find, top, text, settle } = await openHome({
    'index/index': () => ({ basic: { ...basic, done_num, index_img: '/ad.png', index_type: 0 } }),
  })
  // A closed advert stays in the document, hidden by a style on the picture or on an element
  // around it, so finding the picture doesn't tell whether the advert is open.
  const isOpen = () => !find('[alt=活动推荐]')!.closest('[style*="display: none"]')
  expect(isOpen()).toBe(true)
  await tap('[aria-label=关闭]')
  await vi.waitFor(() => expect(isOpen()).toBe(false))
  done_num++
  await top().pullDown()
  await settle()
  // The figure 21 proves that new data came. With `index_type` 0, that data would open the advert
  // again if `useOlderHome` didn't remember in `advertSeen` that it was already shown for this
  // subject.
  expect([text().includes('做题数：21题'), isOpen()]).toEqual([true, false])
})

test('a new subject changes the whole page, and late articles of the old subject are dropped', async () => {
  let subject = '护士资格'
  const late: (() => void)[] = []
  const { tap, text, settle, stack, find, sent, top } = await openHome({
    'index/index': () => ({ basic: { ...basic, title: subject }, categories }),
    'index/basic_list': {
      lists: [
        { id: 1, title: '医师' },
        { id: 2, title: '护理', children: [{ id: 12, title: '初级护师' }] },
      ],
    },
    'index/basic_action': () => {
      subject = '初级护师'
      return null
    },
    'home/material': async ({ fields }: SentRequest) => {
      // The name is read before the wait, so the held-back answer carries titles of the old
      // subject even though `subject` has changed by the time it arrives.
      const name = subject
      if (fields.type === '2') await new Promise<void>(arrive => late.push(arrive))
      return { lists: articles(name), total_page: 1 }
    },
  })
  await tap('易错')
  expect(find('.names .current')?.textContent).toBe('易错')
  top().scroller!.scrollTop = 900
  await tap('.subject')
  expect(find('我的考试护士资格')).toBeDefined()
  await tap('护理')
  await tap('初级护师')
  expect(top().scroller!.scrollTop, 'where the sign of loading stands').toBe(0)
  // Only now does the answer for 易错 arrive, after the page has moved on to the new subject. If the
  // list accepted it, 护士资格 would be back on screen.
  late[0]!()
  await settle()
  expect(find('.subject')?.textContent).toBe('初级护师')
  expect(text()).toContain('初级护师10')
  expect(text()).not.toContain('护士资格')
  expect(sent('home/material').at(-1)?.fields.type).toBe('1')
  expect(stack()).toEqual(['/pages/index/index1'])
})

test('the page also changes if the server accepts the new subject only after the picker was closed', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  let subject = '护士资格'
  let take = () => {}
  const { tap, settle, text } = await openHome({
    'index/index': () => ({ basic: { ...basic, title: subject }, categories }),
    'index/basic_list': { lists: [{ id: 1, title: '护理', children: [{ id: 12, title: '初级护师' }] }] },
    'index/basic_action': () =>
      new Promise<null>(taken => {
        take = () => {
          subject = '初级护师'
          taken(null)
        }
      }),
    'home/material': () => ({ lists: articles(subject), total_page: 1 }),
  })
  await tap('.subject')
  await vi.advanceTimersByTimeAsync(450)
  await tap('初级护师')
  await tap('.van-overlay')
  // The server still had the old subject when the picker closed, so a reload at that moment came
  // too early. The page has to load once more after this call.
  take()
  await settle()
  expect(text()).toContain('初级护师10')
})

test.each([{ lists: [{ id: 1, title: '护理', children: [] }] }, { lists: [] }])(
  '"select" chooses a subject before the page loads, if there is one: %o',
  async groups => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
    const { sent, find, tap, text } = await openHome({ 'index/basic_list': groups }, '?select=1')
    // With a group to show, nothing is requested until the picker closes, even though the user
    // picks nothing. With no groups, the page must load on its own.
    if (groups.lists.length) {
      expect(sent('index/index')).toEqual([])
      expect(find('.van-popup')?.textContent).toContain('请选择你的考试')
      await vi.advanceTimersByTimeAsync(450)
      await tap('.van-overlay')
    }
    expect(sent('index/index')).toHaveLength(1)
    for (const shown of ['3 累计坚持天数', '做题数：20题正确率：80%', '今日参与：9', '今晚直播', '怎样止血'])
      expect(text()).toContain(shown)
  },
)
