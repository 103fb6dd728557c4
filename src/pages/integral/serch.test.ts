/*
 * Drives the search page of the points mall and checks which request each action sends and which
 * answer ends up on screen. Typing a word and choosing filters only prepare the next search; a
 * sort button, the search button, the keyboard, clearing the word or confirming the filters sends
 * it. The first test collects the open requests so that it can answer them in any order, while the
 * second swaps the answer between requests.
 */
import { expect, test, vi } from 'vitest'
import { renewScreen } from '@/runtime/visits'
import { openPage, type SentRequest } from '../../../tests/openPage'

const groups = [
  { name: '方式', field: 'pay_way', items: [1, 2].map(id => ({ id, title: `方式${id}` })) },
  { name: '分类', field: 'cid', folded: true, items: [{ id: 5, title: '文具' }] },
]

test('after several searches in a row, only the last one’s results show, with all filters that were chosen by then', async () => {
  const waiting: (() => void)[] = []
  const { tap, type, text, sent, settle, find, top } = await openPage('/pages/integral/serch', {
    answers: {
      'integral/screen': { lists: groups },
      'integral/search': ({ fields }: SentRequest) =>
        new Promise(resolve =>
          waiting.push(() => {
            const title = `第${waiting.length}次 ${fields.keyword ?? ''} 第${fields.page}页`
            resolve({
              lists: [
                {
                  id: Number(fields.page),
                  title,
                  subtitle: '包邮',
                  score: '5',
                  price: '1.00',
                  original_price: '1.90',
                },
              ],
              total_page: '2',
            })
          }),
        ),
    },
  })
  const asked = () => sent('integral/search').map(({ fields: { limit, ...fields } }) => fields)
  expect(asked()).toEqual([{ page: '1', sort_val: '0' }])

  await type('input', '护士 ')
  await tap('价格')
  await tap('价格')
  await tap('筛选')
  expect(text()).toContain('方式方式1方式2分类')
  await tap('方式1')
  await tap('方式2')
  await tap('[aria-expanded=false]')
  await tap('文具')
  // The second tap takes this filter off again, so `cid` is missing from `last`. 方式2, in contrast,
  // has replaced 方式1.
  await tap('文具')
  await tap('销量')
  const last = { keyword: '护士', page: '1', pay_way: '2', sort: '1', sort_val: '0' }
  expect(asked().slice(1)).toEqual([
    { keyword: '护士', page: '1', sort: '2', sort_val: '0' },
    { keyword: '护士', page: '1', sort: '2', sort_val: '1' },
    last,
  ])
  // The user types a new word, but doesn't start the search yet. Further pages must still come from the last search.
  await type('input', '手电笔')
  // The newest of the four requests is answered first. The older ones come late and must not
  // replace its results.
  for (const answer of [3, 0, 2, 1]) {
    waiting[answer]!()
    await settle()
  }
  expect(text()).toContain('护士 第1页包邮5积分+1.00元￥1.90')
  expect(text()).not.toContain('暂无商品')
  expect(asked().at(-1)).toEqual({ ...last, page: '2' })

  const field = find('input')!
  field.focus()
  await tap('搜索')
  expect(document.activeElement, 'the keyboard goes').not.toBe(field)
  // Counted after the button's own search, so the slice below holds just the one sent by the form.
  const searches = asked().length
  field.closest('form')!.dispatchEvent(new Event('submit'))
  await settle()
  expect(asked().slice(searches), 'by the keyboard, too').toEqual([{ ...last, keyword: '手电笔' }])

  // Clearing the word searches at once and keeps the filter and the sort order.
  await tap('[aria-label=清空]')
  expect(asked().at(-1)).toEqual({ page: '1', pay_way: '2', sort: '1', sort_val: '0' })
  await tap('筛选')
  await tap('重置')
  await tap('文具')
  // Scrolled down first, because a new search must bring the list back to the top.
  top().scroller!.scrollTop = 500
  await tap('确定')
  expect(top().scroller!.scrollTop).toBe(0)
  await vi.waitFor(() => expect(find('重置')).toBeUndefined())
  expect(asked().at(-1)).toEqual({ page: '1', cid: '5', sort: '1', sort_val: '0' })
  expect(sent('integral/screen')[0]!.fields).toEqual({ type: '1' })
})

test('if the server refuses a search with an empty list, the page says that nothing was found, but a list on screen stays', async () => {
  const refusal = { code: 0, msg: '没有商品', data: [] }
  const answers: Record<string, unknown> = { 'integral/search': refusal }
  const { tap, text, settle, stack } = await openPage('/pages/integral/serch', { answers })
  expect(text()).toContain('暂无商品')
  answers['integral/search'] = { lists: [{ id: 1, title: '手电笔', score: 5, price: 0 }], total_page: 1 }
  await tap('销量')
  answers['integral/search'] = refusal
  // The renewal is refused. The old list has to stay, or the item tapped below would be gone.
  renewScreen()
  await settle()
  await tap('手电笔')
  expect(stack().at(-1)).toBe('/pages/integral/detail?id=1')
})
