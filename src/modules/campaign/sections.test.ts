/*
 * Opens campaign pages with faked layout and checks the bar that leads to their sections.
 * `openWith` places the sections by CSS class, answers the page's endpoint and records `scrollTo`
 * calls. One group of tests feeds in scroll positions and reads which bar entry is marked; the
 * last test goes the other way, from links and taps to the scroll target.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { openPage } from '../../../tests/openPage'

afterEach(() => {
  // The fake `getBoundingClientRect` sits on the prototype that all elements share, so it would
  // otherwise carry over into the next test.
  vi.restoreAllMocks()
})

/** Opens a page. Elements with the CSS classes in `places` seem to stand at these distances from its top. */
async function openWith(route: string, path: string, places: Record<string, number>, st = '') {
  // Set before the page opens, so that measurements made while opening already get these
  // distances. A second `openWith` in the same test replaces them for earlier pages too, so finish
  // with one page before opening the next.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(function (this: Element) {
    const place = Object.keys(places).find(one => this.classList.contains(one))
    return new DOMRect(0, place ? places[place] : 0, 0, 0)
  })
  const page = await openPage(`/${route}?st=${st}`, {
    edition: 'web',
    answers: { [path]: { info: {} } },
  })
  const scroller = page.top().scroller!
  // Only records the call: nothing really moves, so `markAt` has to report a scroll position
  // itself.
  const scrollTo = vi.spyOn(scroller, 'scrollTo').mockImplementation(() => {})
  return {
    ...page,
    // Only the last call counts; undefined if the page hasn't scrolled since it opened.
    scrolledTo: () => (scrollTo.mock.lastCall?.[0] as unknown as ScrollToOptions | undefined)?.top,
    async markAt(top: number) {
      page.top().run('pageScroll', top)
      await page.settle()
      return page.find('[aria-current]')?.textContent
    },
  }
}

const books = ['0元资料', '折扣书籍', '全新题库', '通关课程']
const eleven = ['有礼狂欢', '特惠礼包', '1元抢课', '5折资料']

// Each pair holds a scroll position and the entry expected there, counted from 1: `[700, 2]` in
// the first case means `books[1]`, '折扣书籍'.
test.each<[string, string, Record<string, number>, string[], [number, number][]]>([
  [
    'pages/activity/activity/index',
    'act/year/books',
    { free: 350, books: 660, bank: 1180, classes: 1600 },
    books,
    [
      [0, 1],
      [659, 1],
      [700, 2],
      [900, 4],
      [1200, 3],
      [1361, 4],
    ],
  ],
  [
    'pages/activity/double11/index',
    'act/eleven/index',
    { gifts: 370, bundles: 770, ones: 1450, materials: 2150 },
    eleven,
    [
      [379, 1],
      [770, 2],
      [771, 3],
      [1601, 4],
    ],
  ],
  [
    'pages/activity/double11/index',
    'act/eleven/index',
    { gifts: 452, bundles: 917.6, ones: 1898, materials: 2828 },
    eleven,
    [
      [452, 1],
      [917, 2],
      [1898, 3],
      [2828, 4],
    ],
  ],
  [
    'pages/activity/double12/index',
    'act/twelve/index',
    { offers: 100, free: 720, classes: 2000 },
    ['超低价格', '献礼公主', '一站通关'],
    [
      [599, 1],
      [1000, 2],
      [1001, 3],
    ],
  ],
  [
    'pages/activity/qixi/index',
    'act/qxi/index',
    { deals: 450, members: 970, doubles: 1460 },
    ['七夕折恵', '会员秒杀', '买一送一'],
    [
      [959, 1],
      [960, 2],
      [1456, 2],
      [1457, 3],
    ],
  ],
  [
    'pages/activity/teacher/index',
    'act/teachers/index',
    { free: 230, courses: 400, bundle: 1380, goods: 2020 },
    ['免费福利', '精选视频课', '买1得6', '必备资料'],
    [
      [239, 1],
      [405, 2],
      [1390, 3],
      [1391, 4],
    ],
  ],
])(
  '%s (%s) with its sections at %j: the bar marks where the reader is',
  async (route, path, places, names, marks) => {
    const page = await openWith(route, path, places)
    // `top` is on both sides so that a failure shows the position.
    for (const [top, mark] of marks) expect([top, await page.markAt(top)]).toEqual([top, names[mark - 1]])
  },
)

test('links with `st` and the bar scroll to the right section, a link beyond the last one to the end', async () => {
  const places = { free: 400, books: 800, bank: 1500, classes: 2000 }
  const page = await openWith('pages/activity/activity/index', 'act/year/books', places, '3')
  // The scroll for `st` may come after the page has opened, hence the waiting. `st=3` leads to
  // `bank`, at 1500.
  await vi.waitFor(() => expect(page.scrolledTo()).toBe(1500))
  await page.tap('通关课程')
  expect(page.scrolledTo()).toBe(2000)

  // On this page, a link with `st=1` leads to the second section in the bar, not to the first.
  const offers = { offers: 140, free: 1862, classes: 2444 }
  const twelve = await openWith('pages/activity/double12/index', 'act/twelve/index', offers, '1')
  await vi.waitFor(() => expect(twelve.scrolledTo()).toBe(1862))
  await twelve.tap('超低价格')
  expect(twelve.scrolledTo()).toBe(140)

  const national = await openWith(
    'pages/activity/national/index',
    'act/moon/national',
    { classes: 489, offers: 1102 },
    '3',
  )
  await vi.waitFor(() => expect(national.scrolledTo()).toBeGreaterThan(19_000))
  await national.tap('点击查看会员权益')
  expect(national.scrolledTo()).toBe(10_000)

  const summer = await openWith('pages/activity/summer/index', 'act/summer/index', {})
  await summer.tap('限时秒杀')
  // No places were given, so every element measures 0 and the 700 can't come from a measured
  // section.
  expect(summer.scrolledTo()).toBe(700)
})
