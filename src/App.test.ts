/*
 * Follows the window's title through one push, one renaming and one step back in the web edition.
 * Each check polls, because the title may change a moment after the stack does.
 */
import { expect, test, vi } from 'vitest'
import { back, push, topPage } from '@/runtime/stack'
import { openPage } from '../tests/openPage'

test('the browser window has the title of the page on top', async () => {
  const { settle, text } = await openPage('/pages/setting/setting', { edition: 'web' })
  const isCalled = (title: string) => vi.waitFor(() => expect(document.title).toBe(title))
  await isCalled('设置')
  push('/pages/order/order_list')
  await settle()
  await isCalled('订单列表')
  topPage()!.setTitle('我的订单')
  await isCalled('我的订单')
  expect(text(), 'as its bar does').toMatch(/^我的订单/)
  back()
  await isCalled('设置')
})
