/*
 * Checks how the profile page merges three sources: what the server has stored, what the user has
 * chosen but not yet saved, and what a search or a list of departments offers. Choices outrank the
 * server's data until they are saved, even if that data arrives later. Several tests hold answers
 * back and release them by hand to fix the order of events.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage, type SentRequest } from '../../../tests/openPage'

const info = {
  unit_id: 5,
  unit_name: '市第一人民医院',
  department_id: 0,
  department_name: '',
  school_id: 0,
  school_name: '',
  percentage: 25,
}

const found = { lists: [{ id: 8, name: '中医院' }], more: 0 }
const departments = [{ id: 1, name: '内科', children: [{ id: 11, name: '心血管内科' }] }]

test('back closes a search and keeps its text until something is chosen; an empty name isn’t searched for', async () => {
  const page = await openPage('/pages/me/profile', {
    answers: { 'center/personal': { info, birthday: '' }, 'center/unit_school': found },
  })
  expect(page.text()).toMatch(/小林同学.*完善度25%/)
  expect(page.text()).toContain('完善后可享生日福利')

  await page.tap('工作单位')
  await page.type('input', '中')
  // Clearing the box sends no request and leaves the results of "中" in place, as the next line
  // checks.
  await page.type('input', '')
  expect(page.text()).toContain('中医院')
  await page.type('input', '中医')
  await page.tap('[aria-label=返回]')
  expect(page.text()).toContain('市第一人民医院')

  await page.tap('学校')
  // The school search takes over the text typed for the workplace, but not its results, which
  // belong to another type of search.
  expect(page.root.querySelector('input')!.value).toBe('中医')
  expect(page.text()).not.toContain('中医院')
  await page.type('input', '中医院')
  await page.tap('中医院')
  expect(page.sent('center/unit_school').map(({ fields }) => [fields.type, fields.keyword])).toEqual([
    ['2', '中'],
    ['2', '中医'],
    ['1', '中医院'],
  ])
  await page.tap('学校')
  // Choosing a result ends the search, so the kept text is gone.
  expect(page.root.querySelector('input')!.value).toBe('')
  await page.tap('[aria-label=关闭]')
  expect(page.find('input')).toBeUndefined()

  await page.tap('工作单位')
  await page.type('input', '中')
  for (const target of ['中医院', '生日', '确定']) await page.tap(target)
  expect(page.top().presses, 'all is closed').toBe(0)
  await page.tap('提交')
  // The stored birthday is empty, so confirming the picker untouched gives 2000-01-01. The
  // department was neither stored (its id is 0) nor chosen, and is left out.
  expect(page.sent('personal_action')[0]!.fields).toEqual({
    unit_id: 8,
    school_id: 8,
    birthday: '2000-01-01',
  })
})

test('one tap sends all choices, and these survive a refusal, a late answer and a visit to another page', async () => {
  let arrive = () => {}
  const answers: Record<string, unknown> = {
    'center/personal': () =>
      new Promise(resolve => {
        // Each request for the profile puts its own resolver here, so `arrive` answers the latest
        // one.
        arrive = () => resolve({ info, birthday: '1998-05-01' })
      }),
    'center/personal_action': 'offline',
  }
  const page = await openPage('/pages/me/profile', {
    answers,
    pages: { ...emptyPages, './pages/me/profile.vue': () => import('./profile.vue') },
  })
  const departmentAnswers: (() => void)[] = []
  answers['center/department'] = () =>
    new Promise(resolve => departmentAnswers.push(() => resolve({ lists: departments })))
  // Two taps ask for the departments twice. The first answer is used to choose; the second comes
  // after the choice and must not open the list again.
  page.find('科室')!.click()
  await page.tap('科室')
  departmentAnswers[0]!()
  await page.settle()
  for (const target of ['内科', '心血管内科']) await page.tap(target)
  departmentAnswers[1]!()
  await page.settle()
  expect(page.find('.departments')).toBeUndefined()
  for (const way of ['.van-overlay', '取消']) {
    await page.tap('生日')
    expect(page.top().presses, 'it opens').toBe(1)
    await page.tap(way)
    expect(page.top().presses, way).toBe(0)
  }

  page.find('提交')!.click()
  await page.tap('提交')
  expect(page.toast(), 'nothing is saved yet').toBeUndefined()
  arrive()
  await page.settle()
  // The late answer has no department, so the chosen one stays, while the birthday, which the user
  // left alone, is filled in from the server.
  expect(page.text()).toMatch(/心血管内科.*1998-05-01/)

  await page.tap('.head')
  expect(page.stack().at(-1)).toBe('/pages/me/edit_user_info')
  back()
  await page.settle()
  arrive()
  await page.settle()
  expect(page.text()).toContain('心血管内科')

  vi.useFakeTimers()
  answers['center/personal_action'] = { code: 1 }
  await page.tap('提交')
  // The first attempt went out before the profile had arrived, so it holds the department alone,
  // and two taps sent it once. The second adds the stored workplace and birthday.
  expect(page.sent('personal_action').map(({ fields }) => fields)).toEqual([
    { department_id: 11 },
    { unit_id: 5, department_id: 11, birthday: '1998-05-01' },
  ])
  expect(page.toast()).toBe('资料修改成功！')
  vi.advanceTimersByTime(1500)
  arrive()
  await page.settle()
  // The server's answer still has an empty department. After a successful save there is no unsent
  // choice left to protect, so that answer wins.
  expect(page.text(), 'once saved, the server knows best').not.toContain('心血管内科')
})

test('search results load page by page', async () => {
  const page = await openPage('/pages/me/profile', {
    answers: {
      'center/unit_school': ({ fields }: SentRequest) => ({
        lists: [{ id: Number(fields.page), name: `医学院${fields.page}` }],
        more: Number(fields.page) < 2,
      }),
    },
  })
  await page.tap('学校')
  await page.type('input', '医')
  // Page 1 reports more and page 2 doesn't, so loading ends there. The second page comes without a
  // further tap, hence the wait.
  await vi.waitFor(() => expect(page.text().match(/医学院\d/g)).toEqual(['医学院1', '医学院2']))
})
