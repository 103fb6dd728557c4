/*
 * Opens the goods list page with and without a type in its query, and checks which endpoint fills
 * it and where a tapped item leads.
 */
import { expect, test } from 'vitest'
import { openPage, type SentRequest } from '../../../tests/openPage'

test.each([
  ['?type=2', 'product/index', '/pages/goods/detail?id=502'],
  ['', 'course/index', '/pages/course_purchase/course?id=502'],
])('with the query "%s", the list holds all pages of %s; an item opens %s', async (query, path, opened) => {
  const page = await openPage(`/pages/index_goods/index_goods${query}`, {
    answers: {
      // Ids follow the requested page: page 2 gives 502, the item tapped below.
      [path]: ({ fields }: SentRequest) => ({
        lists: [{ id: 500 + Number(fields.page), title: `第${fields.page}件`, type: 1, price: '9.90' }],
        total_page: 2,
        banner: [{ image: '/a.png', url: '/pages/cart/cart' }],
      }),
    },
  })
  expect(page.text()).toMatch(/第1件.*第2件/)
  expect(page.find('img[alt=活动推荐]')).toBeDefined()
  await page.tap('第2件')
  expect(page.stack().at(-1)).toBe(opened)
})
