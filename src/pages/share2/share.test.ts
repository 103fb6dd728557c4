import { expect, test, vi } from 'vitest'
import { openPage, type SentRequest } from '../../../tests/openPage'

test('the withdrawals are listed to the first one, and void orders are marked', async () => {
  // Everything is in sight, so that the list goes on until it can't.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 390, 800))
  const page = await openPage('/pages/share2/share', {
    edition: 'web',
    answers: {
      'commission/index': { info: { amount: '12.00', amounting: '3.00', total_amount: '99.00' } },
      'commission/cash': ({ fields: { page } }: SentRequest) => ({
        lists: [
          { id: page, ym: `2026年${page}月`, money: '5.00', items: [{ id: 1, money: '5.00', status: 2 }] },
        ],
        total_page: 3,
      }),
      'commission/listing': { lists: [{ status: 0 }, { status: -1 }], total_page: 1 },
    },
  })
  expect(page.text()).toContain('可提现金额（元）12.00')
  await page.tap('提现记录')
  await vi.waitFor(() => expect(page.text().match(/\d月/g)).toEqual(['1月', '2月', '3月']))
  await page.tap('订单记录')
  expect(page.text().match(/已失效/g)).toHaveLength(1)
  await page.tap('去提现')
  expect(page.opened()).toBe('/pages/share/withdrawal')
})
