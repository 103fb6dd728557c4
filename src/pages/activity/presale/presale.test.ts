import { expect, test } from 'vitest'
import { openPage } from '../../../../tests/openPage'

const catalogue = (name: string) => ({ lists: [{ name, children: [] }] })

test('the chosen tab sells its course at once, and only its own catalogue comes to stand there', async () => {
  const answers: Record<string, (answer: unknown) => void> = {}
  const page = await openPage('/pages/activity/presale/presale', {
    edition: 'web',
    answers: {
      'act/year/new_year': {
        type: '9',
        types: [1, 2, 3].map(type => ({ type, title: `考试${type}`, course_id: 10 * type, img: '' })),
        ...catalogue('目录1'),
        share: {},
      },
      'act/year/new_list': ({ fields }: any) =>
        new Promise(resolve => {
          answers[fields.type] = resolve
        }),
    },
  })
  expect(page.find('.current')!.textContent).toBe('考试1')
  await page.tap('考试2')
  await page.tap('考试3')
  answers[3]!(catalogue('目录3'))
  await page.settle()
  answers[2]!(catalogue('目录2'))
  await page.settle()
  expect(page.text()).toContain('目录3')
  await page.tap('考试2')
  await page.tap('立即秒杀 仅此一天')
  expect(page.opened()).toBe('/pages/course_purchase/course?id=20&sce=')
})
