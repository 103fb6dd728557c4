import { expect, test } from 'vitest'
import { push } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

test('practice goes on with the next chapter, else where it came from, once the course is owned', async () => {
  const cases = [
    [{ buy_status: 1, next_id: 8 }, '/pages/vip-subject/detail?course_id=101&chapter_id=8'],
    [{ buy_status: 1, next_id: '' }, '/pages/vip-subject/report'],
    [{ buy_status: 0, next_id: 8 }, '/pages/vip-subject/result?practise_id=3&time=00:01:05'],
  ] as const
  for (const [info, next] of cases) {
    const { text, tap, top, settle } = await openPage('/pages/vip-subject/report', {
      edition: 'web',
      answers: {
        'exam/practise_fruit': {
          info: { course_id: 101, chapter_id: 7, correct_rate: 0, ...info },
          lists: [],
        },
      },
    })
    push('/pages/vip-subject/result?practise_id=3&time=00:01:05')
    await settle()
    expect(text()).toContain('答题正确率：0%')
    expect(text()).toContain('用时:00:01:05')
    await tap('继续练习')
    expect(top().url).toBe(next)
  }
})

test('a trial that is done again asks for the trial questions alone', async () => {
  const question = {
    id: 11,
    name: '题干',
    type: 1,
    answer: 'A',
    option: [{ name: 'A', value: 'A', text: '吸氧' }],
  }
  const { tap, settle, sent } = await openPage(
    '/pages/vip-subject/detail?course_id=101&chapter_id=7&type=1',
    {
      edition: 'web',
      answers: {
        'exam/exams': { info: { chapter_id: 7 }, lists: [question] },
        'exam/practise_action': { practise_id: 3 },
        'exam/practise_fruit': { info: { course_id: 101, chapter_id: 7, score: 0 }, lists: [] },
      },
    },
  )
  await tap('吸氧')
  await tap('提交')
  await settle()
  await tap('重做一遍')
  expect(sent('exam/exams').map(({ fields }) => fields.type)).toEqual(['1', '1'])
})
