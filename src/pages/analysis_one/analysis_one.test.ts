import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

test.each([
  [1, ['吸氧']],
  [2, ['吸氧', '确定']],
])('a friend’s question of type %i shows its answer once it was given', async (type, taps) => {
  const option = [{ name: 'A', value: 'A', text: '吸氧' }]
  const { tap, text, sent } = await openPage('/pages/analysis_one/analysis_one?id=6', {
    edition: 'web',
    user: null,
    answers: { 'exam/info': { info: { id: 6, name: '题干', type, answer: 'A', option } } },
  })
  expect(sent('exam/info')[0]!.fields).toEqual({ id: '6' })
  for (const target of taps) {
    expect(text()).not.toContain('正确答案')
    await tap(target)
  }
  expect(text()).toContain('正确答案 A')
})
