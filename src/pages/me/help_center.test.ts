/*
 * Checks that the help pages unfold categories, move between related questions and keep the shared
 * link in step with the question on screen. The answers to `base/problem/info` are built from the
 * requested id, so the text shows which question was loaded.
 */
import { expect, test } from 'vitest'
import { back } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

const question = (id: number, hot_status = 0) => ({ id, name: `问题${id}`, hot_status })

test('categories can be folded, and a related question opens on the same page', async () => {
  const { text, find, tap, sent, stack, settle } = await openPage('/pages/me/help_center', {
    answers: {
      'base/problem': {
        tops: [question(1, 1)],
        lists: [{ id: 7, icon: '/icon.png', title: '账号', items: [question(2), question(3), question(4)] }],
      },
      'base/problem/info': ({ fields }: { fields: { id: string } }) => ({
        info: { name: `问题${fields.id}`, answer: `答案${fields.id}` },
        lists: fields.id === '5' ? [] : [question(5)],
      }),
    },
  })
  // Just the question with `hot_status` 1 carries the mark 热; `question` gives the others 0.
  expect(text().match(/问题\d热/g)).toEqual(['问题1热'])
  expect(text()).not.toContain('问题4')
  expect(find('img[src$="/icon.png"]')).toBeDefined()
  await tap('问题1')
  expect(text()).toContain('问：问题1答：答案1')
  back()
  await settle()
  // Opening, folding and opening again shows that a tap reverses the state, and leaves the
  // category open for the next step.
  for (const isOpen of [true, false, true]) {
    await tap('账号')
    expect(text().includes('问题4')).toBe(isOpen)
  }
  await tap('问题4')
  expect(text()).toContain('答：答案4')
  await tap('问题5')
  expect(text()).toContain('答：答案5')
  expect(text()).not.toContain('其他相关问题')
  expect(sent('base/problem/info').map(({ fields }) => fields.id)).toEqual(['1', '4', '5'])
  back()
  await settle()
  // Question 5 took the place of 4 instead of adding a page, so a single step back reaches the
  // list, still unfolded.
  expect(stack()).toEqual(['/pages/me/help_center'])
  expect(text(), 'as it was left').toContain('问题4')
})

test('WeChat’s menu shares the question on screen', async () => {
  const answers: Record<string, unknown> = {
    'base/problem/info': { info: { name: '问题4', answer: '' }, lists: [question(5), question(6)] },
  }
  const { tap } = await openPage('/pages/me/help_centerdetail?id=4', { edition: 'web', answers })
  const shared = () => decodeURIComponent(wechat.offered.link).split('#')[1]
  expect(shared()).toBe('/pages/me/help_centerdetail?id=4')
  await tap('问题5')
  expect(shared()).toBe('/pages/me/help_centerdetail?id=5')
  answers['base/problem/info'] = 'offline'
  await tap('问题6')
  // The link follows the question that has loaded, not the one tapped: 6 failed, so 5 is still
  // shared.
  expect(shared(), 'it didn’t come').toBe('/pages/me/help_centerdetail?id=5')
})
