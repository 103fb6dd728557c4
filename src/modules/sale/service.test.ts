/*
 * Opens the customer service sheet from course, goods and order pages, and checks its hours,
 * picture and phone call. One set of answers serves all the pages.
 */
import { expect, test, vi } from 'vitest'
import { openPage } from '../../../tests/openPage'

const info = { id: 1, title: '护考', type: 1, price: '30.00', status: 1 }

test.each([
  ['/pages/course_purchase/course?id=1', '[aria-label=客服]', false],
  ['/pages/course_purchase/course?id=1&left=', '联系客服', false],
  ['/pages/goods/detail?id=1', '[aria-label=客服]', true],
  ['/pages/order/order_list', '[aria-label=客服]', true],
])('%s: "%s" shows how to reach the customer service, also by phone: %j', async (url, button, dials) => {
  // The setter is replaced so that dialling is recorded instead of navigating.
  const call = vi.spyOn(location, 'href', 'set').mockImplementation(() => {})
  window.phoneHost = { system: 'ios' }
  const page = await openPage(url, {
    answers: {
      'course/info': { info },
      'product/info': { info },
      'base/customer': { info: { work_time: '9点到21点', customer_wx: '/a.png', customer_phone: '02588' } },
    },
  })
  delete window.phoneHost
  await page.tap(button)
  expect(page.text()).toContain('9点到21点')
  expect(page.find('img[src="/a.png"]')).toBeDefined()
  if (dials) await page.tap('联系老师')
  // Where `dials` is false, nothing may have set the address at all.
  expect(call.mock.calls).toEqual(dials ? [['tel:02588']] : [])
  await page.tap('取消')
  // The sheet may take a moment to disappear, hence the wait.
  await vi.waitFor(() => expect(page.find('9点到21点')).toBeUndefined())
})
