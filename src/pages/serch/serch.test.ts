/*
 * Searches exam points through the real page while canned answers supply recommended points, two
 * pages of results and an advert. The test is one long visit: recommended points, a search without
 * text, a real search, clearing the field, and a second search sent by submitting the form. Each
 * step relies on the state that the previous one left.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage, type SentRequest } from '../../../tests/openPage'

const option = [{ name: 'A', text: '<p>补液</p>' }]
const rows = (...ids: number[]) => ({ lists: ids.map(id => ({ id, title: `<p>考点${id}</p>`, option })) })

test('a search lists exam points page by page; emptying the field shows the recommended points again', async () => {
  // `more` is 2 minus the page number: 1 after the first page with three points, 0 after the
  // second with one, which ends the list.
  const page = await openPage('/pages/serch/serch', {
    pages: { ...emptyPages, './pages/serch/serch.vue': () => import('./serch.vue') },
    answers: {
      'search/index': { lists: [41, 42].map(id => ({ id, title: `考点${id}` })) },
      'search/search_list': ({ fields }: SentRequest) => ({
        ...(fields.page === '1' ? rows(51, 52, 53) : rows(54)),
        more: 2 - fields.page,
      }),
      'base/advert': { lists: [{ image: '/a.png' }] },
    },
  })
  const shown = () => page.text().match(/考点\d+/g)
  const opens = async (point: string, id: number) => {
    await page.tap(point)
    expect(page.opened()).toBe(`/pages/point/point?id=${id}`)
    back()
    await page.settle()
  }
  expect(page.sent('base/advert')[0]!.fields.type).toBe('4')
  await opens('考点42', 42)
  await page.tap('搜索')
  expect(page.toast()).toBe('请输入关键词搜索')
  await page.type('input', '考点')
  await page.tap('搜索')
  expect(page.sent('search_list')[0]!.fields).toMatchObject({ keyword: '考点', type: '1' })
  // Nothing is tapped for the second page. Point 54 shows that the page fetched it by itself.
  await vi.waitFor(() => expect(shown()).toEqual(['考点51', '考点52', '考点53', '考点54']))
  for (const told of ['2.考点52', 'A.补液']) expect(page.text()).toContain(told)
  expect(page.find('[src="/a.png"]'), 'the advert').toBeDefined()
  // The keyword is marked once in each of the four titles. The options contain other text and add
  // no marks.
  expect([page.root.querySelectorAll('mark').length, page.loading()]).toEqual([4, undefined])
  await opens('考点53', 53)
  // Clearing must drop the results and bring back the two recommended points without a new search.
  await page.tap('[aria-label=清空]')
  expect(shown()).toEqual(['考点41', '考点42'])

  await page.type('input', '补液')
  // Submits the form directly instead of tapping the button, so this way of searching is covered
  // too.
  page.find('input')!.closest('form')!.dispatchEvent(new Event('submit'))
  await vi.waitFor(() => expect(shown()).toHaveLength(4))
})
