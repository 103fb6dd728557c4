import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage, type SentRequest } from '../../../tests/openPage'

test('the courses that came with the last page stay, though its answer comes before that of the first', async () => {
  // Everything is in sight, so that the list goes on to its end.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 390, 800))
  let week = '本周'
  let firstCame = Promise.resolve()
  const page = await openPage('/pages/tabbar/skill', {
    answers: {
      'home/skill': async ({ fields }: SentRequest) => {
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
  expect(page.text()).toContain('下周第2页')
})

test('products, courses and banners open what they show', async () => {
  const page = await openPage('/pages/tabbar/skill', {
    answers: {
      'home/skill': {
        banner: [{ image: '/b.png', url: '/pages/me/medal' }],
        lists: ['听诊器', '手电筒'].map((title, i) => ({ id: 41 + i, title })),
        courses: ['内科课', '外科课'].map((title, i) => ({ id: 51 + i, title, type: 3 })),
      },
    },
    pages: { ...emptyPages, './pages/tabbar/skill.vue': () => import('./skill.vue') },
  })
  for (const [target, url] of [
    ['手电筒', '/pages/integral/detail?id=42'],
    ['外科课', '/pages/course_purchase/course?id=52'],
    ['.banner button', '/pages/me/medal'],
  ] as const) {
    await page.tap(target)
    expect(page.stack().at(-1)).toBe(url)
    back()
    await page.settle()
  }
})
