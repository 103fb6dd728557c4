/*
 * Opens a shared question without a logged-in user, answers it, then follows the advert and comes
 * back, to check when the right answer appears and that it stays.
 */
import { expect, test } from 'vitest'
import { back } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

// A tap on an option settles type 1. Type 2 needs 确定 as well, so the answer must still be hidden
// after the first of its two taps.
test.each([
  [1, ['吸氧']],
  [2, ['吸氧', '确定']],
])('a friend’s question of type %i shows the right answer after the visitor’s own', async (type, taps) => {
  const option = [{ name: 'A', value: 'A', text: '吸氧' }]
  const { tap, text, sent, opened, settle } = await openPage('/pages/analysis_one/analysis_one?id=6', {
    edition: 'web',
    user: null,
    answers: {
      'exam/info': { info: { id: 6, name: '题干', type, answer: 'A', option } },
      'base/advert': { lists: [{ type: 5, image: '/offer.png', url: '/pages/free/free' }] },
    },
  })
  expect(sent('exam/info')[0]!.fields).toEqual({ id: '6' })
  for (const target of taps) {
    expect(text()).not.toContain('正确答案')
    await tap(target)
  }
  expect(text()).toContain('正确答案 A')
  await tap('[src="/offer.png"]')
  expect(opened()).toBe('/pages/free/free')
  expect(sent('base/advert_view')[0]!.fields).toEqual({ type: 5 })
  back()
  await settle()
  expect(text(), 'it is as it was left').toContain('正确答案 A')
})
