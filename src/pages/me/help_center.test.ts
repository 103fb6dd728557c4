import { expect, test } from 'vitest'
import { back } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

const question = (id: number, hot_status = 0) => ({ id, name: `问题${id}`, hot_status })

test('categories fold, and related questions stay on one page', async () => {
  const { text, tap, sent, stack, settle } = await openPage('/pages/me/help_center', {
    answers: {
      'base/problem': {
        tops: [question(1, 1)],
        lists: [{ id: 7, icon: '', title: '账号', items: [question(2), question(3), question(4)] }],
      },
      'base/problem/info': ({ fields }: { fields: { id: string } }) => ({
        info: { name: `问题${fields.id}`, answer: `答案${fields.id}` },
        lists: fields.id === '5' ? [] : [question(5)],
      }),
    },
  })
  expect(text()).toContain('问题1热')
  expect(text()).not.toContain('问题4')
  await tap('账号')
  await tap('问题4')
  expect(text()).toContain('答：答案4')
  await tap('问题5')
  expect(text()).toContain('答：答案5')
  expect(text()).not.toContain('其他相关问题')
  expect(sent('base/problem/info').map(({ fields }) => fields.id)).toEqual(['4', '5'])
  back()
  await settle()
  expect(stack()).toEqual(['/pages/me/help_center'])
})
