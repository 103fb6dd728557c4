/*
 * Covers how the presale page keeps a tab, its course and its lessons together when answers are
 * late, out of order or missing. Lesson requests are either held open and answered by hand, or
 * made to fail by changing the shared `answers` object between taps. The last test also covers the
 * free video page, which shares the background picture behaviour.
 */
import { expect, test } from 'vitest'
import { openPage } from '../../../../tests/openPage'

const catalogue = (name: string) => ({
  lists: [{ name, children: [{ name: '第一课', update_status: 1 }, { name: '第二课' }] }],
})

/**
 * Type '9' matches none of the three tabs, so the page has to fall back to the first, 考试1. Course
 * ids are ten times the type, which ties a purchase link to its tab.
 */
const courses = {
  type: '9',
  types: [1, 2, 3].map(type => ({ type, title: `考试${type}`, course_id: 10 * type, img: `/${type}` })),
  ...catalogue('目录1'),
  share: {},
}

test('a tab shows its own course and lessons, even if answers for other tabs come later', async () => {
  const answers: Record<string, (answer: unknown) => void> = {}
  const page = await openPage('/pages/activity/presale/presale', {
    edition: 'web',
    answers: {
      'act/year/new_year': courses,
      'act/year/new_list': ({ fields }: any) =>
        new Promise(resolve => {
          // Stores the resolver under the requested type, so the test decides which tab's answer
          // arrives first.
          answers[fields.type] = resolve
        }),
    },
  })
  expect(page.find('.current')!.textContent).toBe('考试1')
  await page.tap('考试2')
  await page.tap('考试3')
  answers[3]!(catalogue('目录3'))
  await page.settle()
  // Tab 2's answer lands last, while tab 3 is open. If the page took whichever answer came latest,
  // 目录2 would replace 目录3 here.
  answers[2]!(catalogue('目录2'))
  await page.settle()
  expect(page.text()).toContain('目录301节第一课更新02节第二课')
  await page.tap('考试2')
  expect(page.find('[alt=考试2]')!.getAttribute('src')).toBe('/2')
  await page.tap('立即秒杀 仅此一天')
  // Tab 2 gives 10 * 2 = 20.
  expect(page.opened()).toBe('/pages/course_purchase/course?id=20&sce=')
})

test('if a course’s lessons fail to load, the previous tab’s disappear, and a tap tries again', async () => {
  const answers: Record<string, unknown> = { 'act/year/new_year': courses, 'act/year/new_list': 'offline' }
  const page = await openPage('/pages/activity/presale/presale', { edition: 'web', answers })
  expect(page.text()).toContain('目录1')
  await page.tap('考试2')
  expect(page.text()).not.toContain('目录1')
  answers['act/year/new_list'] = catalogue('目录2')
  await page.tap('加载失败，点击重试')
  expect(page.text()).toContain('目录2')
  answers['act/year/new_list'] = 'offline'
  // Tapping the tab that is already open fails this time, yet its lessons are still the right ones
  // for it, so they must not be cleared as another tab's would be.
  await page.tap('考试2')
  expect(page.text(), 'its own stay').toContain('目录2')
})

test.each([
  ['presale/presale', 'year/new_year', courses, '考试1'],
  ['free/video', 'normal/try', { lists: [], types: [{ type: 2, title: '护士' }] }, '护士'],
])('%s has the server’s background picture, if there is one', async (route, path, data, content) => {
  const open = (back_img?: string) =>
    openPage(`/pages/activity/${route}`, {
      edition: 'web',
      answers: { [`act/${path}`]: { ...data, share: { title: '', back_img } } },
    })
  const page = await open('/back.png')
  // The `+` asks for the picture directly before the `.headed` element, so a picture elsewhere on
  // the page doesn't count.
  expect(page.find('img[src="/back.png"] + .headed')!.textContent).toContain(content)
  expect((await open()).find('img + .headed')).toBeUndefined()
})
