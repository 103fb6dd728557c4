/*
 * Takes the quiz page from loading to handing in and back to the campaign. Answering the last
 * question hands the quiz in without a further tap; if that fails, a button sends it again until
 * the server replies. Any reply ends the quiz, a refusal included, and after a pause for reading
 * the message the campaign is left as the only page. Fake timers make that pause exact.
 */
import { expect, test, vi } from 'vitest'
import { push } from '@/runtime/stack'
import { openPage } from '../../../../tests/openPage'

const campaign = '/pages/activity/spring/index'
const quiz = '/pages/activity/spring/problem_spring?id=4'

const question = {
  name: '首要的措施是',
  option: [
    { name: 'A', text: '吸氧' },
    { name: 'B', text: '补液' },
  ],
  answer: 'B',
  analyze: '先补液。',
}

// The third case has no second page: the quiz is opened directly, with no campaign beneath it to
// go back to.
test.each([
  [{ code: 1 }, '完成练习', [campaign, quiz]],
  [{ code: 0, msg: '您已学习过' }, '您已学习过', [campaign, quiz]],
  [{ code: 1 }, '完成练习', [quiz]],
])(
  'a quiz is sent again until the server answers %j; "%s" shows, and the campaign opens from %j',
  async (answer, words, [first, second]) => {
    // Only these two functions are faked; the other clock functions stay real.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const answers: Record<string, unknown> = {
      'act/dragon/index': {},
      'act/dragon/exams': { info: { id: 4, tid: 1, name: '小测' }, lists: [question] },
      'act/dragon/complete': 'offline',
    }
    const page = await openPage(first!, { answers })
    // Puts the quiz on top of the campaign, as when a user comes from there.
    if (second) push(second)
    await page.settle()
    expect(page.text()).toContain('小测')
    expect(page.sent('dragon/exams')[0]!.fields).toEqual({ id: '4' })
    await page.tap('吸氧')
    await page.tap('补液')
    expect(page.text()).toContain('先补液。')
    expect([page.find('button.right')!.textContent, page.find('button.wrong')!.textContent]).toEqual([
      '✓补液',
      '✕吸氧',
    ])
    // The server is still offline, so this second attempt fails too and the button must remain for
    // a third.
    await page.tap('重新提交')
    answers['act/dragon/complete'] = answer
    await page.tap('重新提交')
    expect([page.toast(), page.find('重新提交')]).toEqual([words, undefined])
    await vi.advanceTimersByTimeAsync(1900)
    expect(page.text(), 'there is time to read it').toContain('先补液。')
    // 1900 + 100 ms: the page leaves two seconds after the server's answer, not sooner.
    await vi.advanceTimersByTimeAsync(100)
    expect(page.stack()).toEqual([campaign])
    // Three requests for the same quiz: the automatic one, the failed retry and the one that got
    // an answer.
    expect(page.sent('act/dragon/complete').map(({ fields }) => fields.id)).toEqual(['4', '4', '4'])
  },
)

test('a quiz isn’t handed in before all its questions are answered', async () => {
  // The same question with a film added, which brings the 查看视频 button. With two questions in the
  // quiz, answering one shows its explanation but must send nothing.
  const film = { ...question, img_video: '/v.mp4', iv_type: 2 }
  const page = await openPage(quiz, { answers: { 'act/dragon/exams': { lists: [film, question] } } })
  expect(page.find('查看视频')).toBeDefined()
  await page.tap('补液')
  expect(page.text()).toContain('先补液。')
  expect(page.sent('act/dragon/complete')).toEqual([])
})

test('if the server refuses a quiz, its reason shows, and the page leads back to the campaign', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const answers = { 'act/dragon/exams': { code: 0, msg: '请先学习前一天的课程' } }
  const page = await openPage(quiz, { answers })
  // The reason must still be on screen after 900 ms; 1100 ms later, at two seconds, the page is
  // gone.
  await vi.advanceTimersByTimeAsync(900)
  expect(page.toast()).toBe('请先学习前一天的课程')
  await vi.advanceTimersByTimeAsync(1100)
  expect(page.stack()).toEqual([campaign])
})
