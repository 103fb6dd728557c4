/*
 * Opens the two review pages for product 501 with a server that has two pages of reviews, then
 * follows the button to the sale page.
 */
import { expect, test } from 'vitest'
import { openPage, type SentRequest } from '../../../tests/openPage'

test.each([
  ['/pages/goods/evaluation', 'talk/goods_evaluation', '/pages/goods/detail?id=501'],
  ['/pages/comment/comment', 'talk/evaluation', '/pages/course_purchase/course?id=501'],
])('%s shows all reviews of a product, and "去购买" opens its sale page', async (url, path, sale) => {
  const page = await openPage(`${url}?id=501&type=1`, {
    answers: {
      // Each review names the id and page that were requested, so the text below proves that both
      // pages were fetched, in order.
      [path]: ({ fields }: SentRequest) => ({
        labels: [{ label_name: '实用', num: 12 }],
        lists: [{ nickname: `${fields.id}的买家${fields.page}`, avatar: '/a.png', content: '好' }],
        total_page: 2,
      }),
    },
  })
  expect(page.text()).toMatch(/实用\(12\)501的买家1好501的买家2好/)
  expect(page.root.querySelectorAll('img[src="/a.png"]')).toHaveLength(2)
  await page.tap('去购买')
  // The sale page takes the place of the reviews in the stack.
  expect(page.stack()).toEqual([sale])
})
