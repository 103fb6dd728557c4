import { beforeAll, expect, test } from 'vitest'
import { back } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

// Loads the page's code before the tests, because on a busy machine this may take longer than a test may last.
beforeAll(() => import('./groupDetails.vue'), 60_000)

test('instead of a stranger’s question set, a course is offered; once it is bought, the page leads home', async () => {
  const info = { id: '105', title: '全程备考班', cover_img: '/cover.png', buy_status: '0' }
  const page = await openPage('/pages/answerQuestion/groupDetails?id=91', {
    answers: { 'doubt/compose_info': () => ({ type: '2', info: { ...info }, lists: [] }) },
  })
  expect(page.find('全程备考班')).toBeDefined()
  expect(page.find('img[src="/cover.png"]')).toBeDefined()
  const visit = async () => {
    await page.tap('立即购买')
    expect(page.top().url).toContain('/pages/course_purchase/course?id=105')
    back()
    await page.settle()
  }
  await visit()
  expect(page.find('立即购买'), 'not bought yet').toBeDefined()
  info.buy_status = '1'
  await visit()
  expect(page.stack()).toEqual(['/pages/index/index'])
})
