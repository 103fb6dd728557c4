import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

const card = (id: number, price: string) => ({ id, type: 1, title: `商品${id}`, cover_img: '', price })

test.each([
  ['120.50', ['红包可抵扣 99 元', '红包可抵扣 120.5 元']],
  ['100', ['红包可抵扣 99 元', '红包可抵扣 100 元']],
  ['0', ['红包可抵扣 0 元', '红包可抵扣 0 元']],
  [0, []],
  ['', []],
])('a balance of %j takes off what it can', async (amount, hints) => {
  const page = await openPage('/pages/share/balance', {
    answers: {
      'home/balance': { info: { amount }, courses: [card(7, '99.00')], goods: [card(8, '1299.00')] },
    },
  })
  expect([...page.root.querySelectorAll('.discount')].map(hint => hint.textContent)).toEqual(hints)
  await page.tap('商品7')
  expect(page.top().url).toBe('/pages/course_purchase/course?id=7&sce=')
})

test('a task may lead to a tab, or nowhere yet', async () => {
  const tasks = ['/pages/nowhere', '/pages/index/index'].map((path, i) => ({ title: `任务${i}`, path }))
  const page = await openPage('/pages/share/balance', {
    answers: { 'home/balance': { info: { amount: '1.00' }, tasks, courses: null, goods: [] } },
  })
  const start = (i: number) => page.root.querySelectorAll<HTMLElement>('.task button')[i]!.click()
  start(0)
  expect(page.toast()).toBe('页面暂未开放')
  start(1)
  expect(page.stack()).toEqual(['/pages/index/index'])
})
