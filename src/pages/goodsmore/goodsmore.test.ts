/*
 * Checks how the page scrolls to a section, which section's tab it marks and where its cards lead.
 * All tests share one set of answers, with cards for three sections and none for the fourth.
 * Element sizes are mocked where positions matter, so the expected offsets depend on those values.
 */
import { expect, test, vi } from 'vitest'
import { renewScreen } from '@/runtime/visits'
import { openPage } from '../../../tests/openPage'

const card = (id: number, rest: object) => ({ id, title: `资料${id}`, price: '9.90', sale_num: 3, ...rest })

const answers = {
  'home/more': {
    banner: [{ image: '/b.png' }],
    types: ['题库', '课程', '图书', '密卷'].map((name, i) => ({ id: i + 1, name })),
    exams: [card(1, { pro_type: '1', type: 1, temp_type: 1, buy_status: '1', vip_price: '5.00' })],
    videos: [card(2, { pro_type: 1, type: 3, buy_status: '0', vip_price: '6.00' })],
    books: [card(3, { pro_type: 2 })],
    papers: [],
  },
}

// `undefined` means no scrolling at all. That holds without a query and for `?st=4`, as the list
// of papers is empty.
test.each([
  ['', undefined],
  ['?st=1', 300],
  ['?st=2', 280 + 280 + 215],
  ['?st=3', 280 + 280 + 280 + 20],
  ['?st=4', undefined],
])('opened with the query "%s", the page scrolls to %s px, only once', async (query, top) => {
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockReturnValue({ height: 300 } as DOMRect)
  const scrollTo = vi.spyOn(HTMLElement.prototype, 'scrollTo').mockImplementation(() => {})
  const { settle } = await openPage(`/pages/goodsmore/goodsmore${query}`, { answers })
  // The renewal must not scroll again, or it would pull the user away from where they have read
  // to.
  renewScreen()
  await settle()
  expect(scrollTo.mock.calls.map(([place]) => (place as ScrollToOptions).top)).toEqual(top ? [top] : [])
})

test.each([
  ['资料1', /^\/#\/pages\/vip-subject\/list\?id=1&code=.*&avatar=\/a.png$/],
  ['资料2', /^\/pages\/course_purchase\/course\?id=2$/],
  ['资料3', /^\/pages\/goods\/detail\?id=3$/],
])('a tap on %s opens %s', async (title, target) => {
  const page = await openPage('/pages/goodsmore/goodsmore', { answers })
  // Card 2 has a `vip_price` as well, but only that of card 1 may show.
  expect(page.text().match(/会员价：¥[\d.]+/g)).toEqual(['会员价：¥5.00'])
  expect(page.root.querySelectorAll('img[alt=已购买]')).toHaveLength(1)
  expect(page.find('img[src="/b.png"]')).toBeDefined()
  expect(page.text()).toMatch(/资料1.*3 人已购买.*资料2.*资料3/)
  await page.tap(title)
  expect(page.opened()).toMatch(target)
})

test('a tapped tab stays marked even if the page ends before its section reaches the top', async () => {
  vi.useFakeTimers()
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockReturnValue({ height: 300 } as DOMRect)
  // A content height of 1200 in a window of 700 lets the page scroll to 500 at most.
  vi.spyOn(HTMLElement.prototype, 'scrollHeight', 'get').mockReturnValue(1200)
  vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(700)
  const page = await openPage('/pages/goodsmore/goodsmore', { answers })
  const marked = () => page.find('.current')?.textContent?.trim()
  // The position is set before the page's scroll handler runs, so both agree.
  const scroll = (top: number) => {
    page.top().scroller!.scrollTop = top
    page.top().run('pageScroll', top)
  }

  await page.tap('图书')
  scroll(300)
  // The end of the page. Going by position alone, the tab could change here, but the tapped one
  // must stay.
  scroll(500)
  await vi.advanceTimersByTimeAsync(100)
  expect(marked()).toBe('图书')

  // Scrolling back afterwards is the user's own move, so the mark follows the position again.
  scroll(300)
  await page.settle()
  expect(marked()).toBe('课程')
})
