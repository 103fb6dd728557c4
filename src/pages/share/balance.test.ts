/*
 * Checks the balance page, its tasks and its list of entries. The balance limits the discount
 * shown on products, tasks lead to paths chosen by the server, and the entries arrive in pages
 * that can be filtered by type.
 */
import { expect, test } from 'vitest'
import { back } from '@/runtime/stack'
import { openPage, type SentRequest } from '../../../tests/openPage'

const card = (id: number, price: string) => ({ id, type: 1, title: `商品${id}`, cover_img: '', price })

// The discount is the smaller of price and balance: with 120.50, the product for 99 gets 99 and
// the one for 1299 gets 120.5. The string '0' still shows discounts, while the number 0 and an
// empty string show none.
test.each([
  ['120.50', ['红包可抵扣 99 元', '红包可抵扣 120.5 元']],
  ['100', ['红包可抵扣 99 元', '红包可抵扣 100 元']],
  ['0', ['红包可抵扣 0 元', '红包可抵扣 0 元']],
  [0, []],
  ['', []],
])('with a balance of %j, the products show the discounts %j', async (amount, hints) => {
  const page = await openPage('/pages/share/balance?sce=s', {
    answers: {
      'home/balance': {
        info: { amount, amounting: '3.00', total_amount: '99.00', cash_rule: '<p>次日到账</p>' },
        courses: [card(7, '99.00')],
        goods: [card(8, '1299.00')],
      },
    },
  })
  expect([...page.root.querySelectorAll('.discount')].map(hint => hint.textContent)).toEqual(hints)
  expect(page.find('.amount strong')?.textContent).toBe(String(amount))
  expect(page.text()).toContain('待到账红包3.00累计赚取红包99.00')
  // `sce` from the page's own address is passed on to the two product pages, but not to the
  // others.
  for (const [product, url] of [
    ['立即使用', '/pages/goodsmore/goodsmore'],
    ['更多资料', '/pages/goodsmore/goodsmore'],
    ['商品7', '/pages/course_purchase/course?id=7&sce=s'],
    ['商品8', '/pages/goods/detail?id=8&sce=s'],
    ['查看明细', '/pages/share/balance_details'],
  ] as const) {
    await page.tap(product)
    expect(page.top().url).toBe(url)
    back()
    await page.settle()
  }
  await page.tap('红包说明')
  expect(page.find('次日到账')).toBeDefined()
})

test('the button of a task can open a tab, and shows a message if the task’s page does not exist', async () => {
  const tasks = ['/pages/nowhere', '/pages/index/index'].map((path, i) => ({
    title: `任务${i}`,
    remark: `${i}元红包`,
    path,
  }))
  const page = await openPage('/pages/share/balance', {
    answers: { 'home/balance': { info: { amount: '1.00' }, tasks, courses: null, goods: [] } },
  })
  const start = (i: number) => page.root.querySelectorAll<HTMLElement>('.task button')[i]!.click()
  // Title 任务1 runs straight into remark 1元红包, hence the double 1.
  expect(page.text()).toContain('任务11元红包')
  start(0)
  expect(page.toast()).toBe('页面暂未开放')
  start(1)
  // Opening a tab empties the stack, so the balance page is gone.
  expect(page.stack()).toEqual(['/pages/index/index'])
})

test('each entry of the balance shows whether it was earned, spent or expired', async () => {
  const entry = (type: string, amount: string) => ({
    remark: `第${amount}笔`,
    create_time: '5日',
    amount,
    type,
  })
  // Types run 1, 2, 3, 4 and repeat, so the first four rows cover each type once.
  const entries = Array.from({ length: 12 }, (_, i) => entry(String((i % 4) + 1), `${i}.50`))
  const page = await openPage('/pages/share/balance_details', {
    answers: {
      'home/amounts': ({ fields }: SentRequest) => {
        if (fields.type === '2') return { lists: [entry('2', '77.00')] }
        // Page 1 gives entries 0 to 9, page 2 the last two, and any later page is empty.
        const from = 10 * (fields.page - 1)
        return { lists: entries.slice(from, from + 10) }
      },
    },
  })
  await page.settle()
  const shown = () => [...page.root.querySelectorAll('.entry')].map(row => row.textContent!.trim())
  expect(shown()).toHaveLength(12)
  // Type 1 is added, 2 subtracted and 3 marked as expired. Type 4 shows no amount.
  expect(shown().slice(0, 4)).toEqual([
    '第0.50笔5日+0.50红包',
    '第1.50笔5日-1.50红包',
    '第2.50笔5日过期2.50红包',
    '第3.50笔5日',
  ])
  await page.tap('支出')
  expect(shown()).toEqual(['第77.00笔5日-77.00红包'])
})
