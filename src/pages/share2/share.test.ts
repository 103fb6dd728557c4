/*
 * Tests the page `/pages/share2/share`, which shows a user's earnings, withdrawals and orders. One
 * set of answers serves the whole test, which checks the figures first, then the two help texts,
 * both record lists, and last the way to the withdrawal page.
 */
import { expect, test, vi } from 'vitest'
import { openPage, type SentRequest } from '../../../tests/openPage'

test('all pages of withdrawals are listed, and void orders are marked', async () => {
  const page = await openPage('/pages/share2/share', {
    edition: 'web',
    answers: {
      'commission/index': { info: { amount: '12.00', amounting: '3.00', total_amount: '99.00' } },
      'commission/cash': ({ fields: { page } }: SentRequest) => ({
        lists: [
          {
            id: page,
            ym: `2026年${page}月`,
            money: '5.00',
            items: [1, 2].map(n => ({
              id: n,
              create_time: `${n}日`,
              money: `${n}.50`,
              status: n,
              remark: `第${n}笔`,
            })),
          },
        ],
        total_page: 3,
      }),
      'commission/listing': {
        lists: [
          { title: '护理题库', status: 0, product_price: '39.80', amount_money: '3.98' },
          { status: -1 },
        ],
        total_page: 1,
      },
    },
  })
  expect(page.text()).toContain('可提现金额（元）12.00')
  expect(page.text()).toContain('￥3.00累计赚取￥99.00')
  for (const [button, title] of [
    ['.figures button', '提现规则'],
    ['赚钱攻略', '分享赚钱攻略'],
  ] as const) {
    await page.tap(button)
    expect(page.find(title)).toBeDefined()
  }
  await page.tap('提现记录')
  // Each answer names its month after the requested page, so the three months in this order prove
  // that pages 1 to 3 were loaded once each.
  await vi.waitFor(() => expect(page.text().match(/\d月/g)).toEqual(['1月', '2月', '3月']))
  expect(page.text()).toMatch(/提现￥5.00.*第1笔1日1.50待审核.*2日2.50已通过/)
  await page.tap('订单记录')
  expect(page.find('护理题库')).toBeDefined()
  expect(page.text()).toContain('优惠价：￥39.80分享赚：￥3.98')
  const rows = [...page.root.querySelectorAll('[role=group] article')]
  // The first order has status 0 and the second -1. Only the negative one is marked as void.
  expect(rows.map(row => row.textContent!.includes('已失效'))).toEqual([false, true])
  await page.tap('去提现')
  expect(page.opened()).toBe('/pages/share/withdrawal')
})
