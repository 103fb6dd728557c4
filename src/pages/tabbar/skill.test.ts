/*
 * Tests the page that lists products page by page together with courses and banners. The answers
 * depend on the requested page number, so the tests can hold back page 1, leave the courses out of
 * page 2 or let an offer run out. They wait for a text to appear before they go on, since the
 * second page arrives after the first screen is there.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage, type SentRequest } from '../../../tests/openPage'

test('the courses that came with the last page of the list stay, even if the first page comes later', async () => {
  let week = '本周'
  let firstCame = Promise.resolve()
  const page = await openPage('/pages/tabbar/skill', {
    answers: {
      'home/skill': async ({ fields }: SentRequest) => {
        // Page 1 alone waits here, and `week` is read after the wait, so its late answer belongs
        // to the new week, too.
        if (fields.page === '1') await firstCame
        const lists = Array.from({ length: fields.page === '1' ? 10 : 1 }, (_, id) => ({
          id,
          title: `商品${week}`,
        }))
        return { lists, courses: [{ id: 1, title: `${week}第${fields.page}页` }] }
      },
    },
  })
  await vi.waitFor(() => expect(page.text()).toContain('本周第2页'))

  week = '下周'
  let come = () => {}
  firstCame = new Promise(resolve => {
    come = resolve
  })
  dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(page.text()).toContain('下周第2页'))
  come()
  await vi.waitFor(() => expect(page.text()).toContain('商品下周'))
  // Page 1 came last, with the course '下周第1页'; the course of page 2 must not give way to it.
  expect(page.text()).toContain('下周第2页')
})

test('courses stay if a later page has none, and an offer that ends removes only its own card', async () => {
  vi.useFakeTimers()
  // Eleven products make a first page of ten and a second page with one.
  const products = Array.from({ length: 11 }, (_, id) => ({ id, title: `商品${id}` }))
  // The first offer runs out after 60 seconds; the second, with 0, has to stay.
  const courses = [60, 0].map((down_seconds, i) => ({ id: i + 1, title: `课程${i + 1}`, down_seconds }))
  const page = await openPage('/pages/tabbar/skill', {
    answers: {
      'home/skill': ({ fields }: SentRequest) =>
        fields.page === '1'
          ? { lists: products.slice(0, 10), courses }
          : { lists: products.slice(10), courses: [] },
    },
  })
  await vi.waitFor(() => expect(page.text()).toContain('商品10'))
  expect(page.text().match(/课程\d/g)).toEqual(['课程1', '课程2'])
  await vi.advanceTimersByTimeAsync(60_000)
  await page.settle()
  expect(page.text().match(/课程\d/g)).toEqual(['课程2'])
})

test('products, courses and banners open their own pages', async () => {
  const page = await openPage('/pages/tabbar/skill', {
    answers: {
      'home/skill': {
        banner: ['medal', 'fork'].map(name => ({ image: '/b.png', url: `/pages/me/${name}` })),
        lists: ['听诊器', '手电筒'].map((title, i) => ({ id: 41 + i, title, sale_num: 7 + i })),
        courses: ['内科课', '外科课'].map((title, i) => ({ id: 51 + i, title, type: 3 })),
      },
    },
    pages: { ...emptyPages, './pages/tabbar/skill.vue': () => import('./skill.vue') },
  })
  expect(page.text()).toMatch(/听诊器.*7人已购买.*手电筒.*8人已购买/)
  for (const [target, url] of [
    ['手电筒', '/pages/integral/detail?id=42'],
    ['外科课', '/pages/course_purchase/course?id=52'],
    ['.banner .van-swipe-item:last-child img[src$="/b.png"]', '/pages/me/fork'],
  ] as const) {
    await page.tap(target)
    expect(page.stack().at(-1)).toBe(url)
    back()
    await page.settle()
  }
})
