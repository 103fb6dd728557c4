import { expect, test, vi } from 'vitest'
import { openPage } from '../../../../tests/openPage'

test.each([{ code: 1 }, { code: 0, msg: '您已学习过' }])(
  'a quiz is handed in until the server answers %j, and then led back from',
  async answer => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const question = {
      name: '首要的措施是',
      option: [
        { name: 'A', text: '吸氧' },
        { name: 'B', text: '补液' },
      ],
      answer: 'B',
      analyze: '先补液。',
    }
    const answers: Record<string, unknown> = {
      'act/dragon/index': {},
      'act/dragon/exams': { info: { id: 4, tid: 1, name: '小测' }, lists: [question] },
      'act/dragon/complete': 'offline',
    }
    const page = await openPage('/pages/activity/spring/index', { answers })
    const { push } = await import('@/runtime/stack')
    push('/pages/activity/spring/problem_spring?id=4')
    await page.settle()
    await page.tap('吸氧')
    await page.tap('补液')
    expect(page.text()).toContain('先补液。')
    await page.tap('重新提交')
    answers['act/dragon/complete'] = answer
    await page.tap('重新提交')
    expect([page.toast(), page.find('重新提交')]).toEqual(['完成练习', undefined])
    await vi.advanceTimersByTimeAsync(1900)
    expect(page.text(), 'there is time to read it').toContain('先补液。')
    await vi.advanceTimersByTimeAsync(100)
    expect(page.stack()).toEqual(['/pages/activity/spring/index'])
    expect(page.sent('act/dragon/complete').map(({ fields }) => fields.id)).toEqual(['4', '4', '4'])
  },
)

test('a refused quiz says why, without a tip over it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const answers = { 'act/dragon/exams': { code: 0, msg: '请先学习前一天的课程' } }
  const page = await openPage('/pages/activity/spring/problem_spring?id=4', { answers })
  await vi.advanceTimersByTimeAsync(900)
  expect(page.toast()).toBe('请先学习前一天的课程')
})
