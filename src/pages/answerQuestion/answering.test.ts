/*
 * Runs the practice and exam pages, and the result page they lead to, against a faked server.
 * `openSet` stops the clock and holds back the reply to a hand-in, so a test can act while the
 * request is pending and then release it with `answer`. Opening a set a second time within a test
 * shows what the phone has kept of the answers. The sheets handed in and the final address are
 * compared as a whole, including the seconds.
 */
import { expect, test, vi } from 'vitest'
import { pressBack } from '@/runtime/backKey'
import { held } from '../../../tests/held'
import { openPage } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

const question = (id: number, type: number, answer: string) => ({
  id,
  name: `第${id}题的题干`,
  type,
  answer,
  analyze: '',
  star: 0,
  option: ['A', 'B', 'C'].map(name => ({ name, value: name, text: `选项${name}` })),
})

/**
 * Opens a set of three questions: a single choice, a multiple choice and one with a typed answer. When the set is
 * handed in, the server's reply waits until the test calls `answer`.
 */
async function openSet(
  page: string,
  practised: Record<number, string> | null = null,
  edition: 'app' | 'web' = 'app',
  { set = 33, chapter_id = 6033 as number | null, user = 10001 } = {},
) {
  // The seconds in a hand-in are compared exactly, so time may pass only through `pass`.
  vi.useFakeTimers()
  const handIn = held()
  const opened = await openPage(`/pages/answerQuestion/${page}?course_id=${set}`, {
    edition,
    user: { id: user, token: `session-${user}` },
    answers: {
      'doubt/exams': {
        info: { id: set, chapter_id, name: '睡前三题', top_name: '我的组题' },
        lists: [question(11, 1, 'B'), question(12, 2, 'A,C'), question(13, 4, '右心房')],
      },
      'cache/practice': { lists: practised },
      'cache/examination': { lists: { exam_time: 60 } },
      'doubt/exam_action': handIn.answer,
    },
  })
  // The page's own tools are passed on, with three additions that are bound to this one opening.
  // Tests with several openings rely on that.
  return {
    ...opened,
    handedIn: () => opened.sent('doubt/exam_action').map(({ fields }) => fields),
    // Releases the reply to a waiting hand-in, then lets the page react before the test goes on.
    async answer(reply: unknown) {
      handIn.next(reply)
      await opened.settle()
    },
    // Moves the clock, then lets the page finish what the timers set off. 300 ms are enough to go
    // from an answered single choice to the next question.
    async pass(ms: number) {
      vi.advanceTimersByTime(ms)
      await opened.settle()
    },
  }
}

test('an exam is handed in once, options in the order of the taps; after a refusal, its answers remain', async () => {
  const { tap, pass, find, root, answer, handedIn, sent, toast, loading, stack } = await openSet('examDetail')
  expect(sent('doubt/exams')[0]!.fields).toEqual({ id: '33' })
  expect(find('.options')!.textContent).toBe('A选项AB选项BC选项C')
  await tap('提交')
  expect(toast()).toBeUndefined()
  await tap('是')
  expect(toast()).toBe('请至少做完一题')
  await pass(5000)
  await tap('选项B')
  await pass(300)
  await tap('选项C')
  await tap('选项A')
  const submit = async () => {
    await tap('题卡')
    await tap('交卷并查看结果')
  }
  await submit()
  expect(loading()).toBe('提交中，请稍候...')
  // The first hand-in still waits for its reply, so this one must send nothing. At the end there
  // are two sheets: the refused one and its repetition.
  await submit()
  expect([...root.querySelectorAll('.options button')].every(option => option.matches(':disabled'))).toBe(
    true,
  )
  await pass(3000)
  await answer({ code: 0, msg: '请稍后再试' })
  expect([toast(), loading()]).toEqual(['请稍后再试', undefined])
  // Time after the hand-in doesn't count, neither while waiting nor after the refusal. 60 seconds
  // come from the server's `exam_time` and 5 from the pause before the first answer, so both
  // sheets say 65, and the result page gets 00:01:05.
  await pass(3000)
  await submit()
  const sheet = {
    type: 2,
    compose_id: '33',
    seconds: 65,
    exams: [
      { id: 11, answer: 'B' },
      { id: 12, answer: 'C,A' },
    ],
  }
  expect(handedIn()).toEqual([sheet, sheet])
  // A single GET means that the page has read the server's stored answers but has sent none there.
  expect(sent('cache/examination').map(({ method }) => method)).toEqual(['GET'])
  await tap('.next')
  expect(find('.place')!.textContent).toBe('3 / 3')
  await answer({ examine_id: 7 })
  expect(stack()).toEqual(['/pages/answerQuestion/result?practise_id=7&time=00:01:05&mode=2'])
})

test('a practice shows the right answer after a tap; once all answers are revealed, all are handed in', async () => {
  const { tap, pass, text, answer, handedIn, sent, toast, stack } = await openSet('practiceDetails')
  await tap('提交')
  expect(toast()).toBe('请至少做完一题')
  await tap('[aria-label=背题模式]')
  // The second tap switches the mode off again, so the right answer is hidden until an option is
  // tapped.
  await tap('[aria-label=背题模式]')
  expect(text()).not.toContain('正确答案')
  await tap('选项A')
  expect(text()).toContain('正确答案 B')
  await pass(2000)
  await tap('提交')
  await answer('offline')
  // With the answers revealed, the questions not yet answered go out with their right answers:
  // `A,C` for 12 and 右心房 for 13. Question 11 keeps the user's own wrong `A`.
  await tap('[aria-label=背题模式]')
  await tap('提交')
  const [first, second] = handedIn()
  expect(first).toEqual({ type: 1, compose_id: '33', seconds: 2, exams: [{ id: 11, answer: 'A' }] })
  expect(second!.exams).toEqual([
    { id: 11, answer: 'A' },
    { id: 12, answer: 'A,C' },
    { id: 13, answer: '右心房' },
  ])
  expect(sent('cache/practice').map(({ method }) => method)).toEqual(['GET'])
  await answer({ examine_id: '8' })
  expect(stack()).toEqual(['/pages/answerQuestion/result?practise_id=8&time=00:00:02&mode=1'])
})

test.each(['practiceDetails', 'examDetail'])(
  'until the hand-in, %s keeps its answers on the phone only, for this user and this set',
  async page => {
    const open = (about = {}) => openSet(page, null, 'app', { chapter_id: null, ...about })
    const place = ({ find }: Awaited<ReturnType<typeof open>>) => find('.place')!.textContent
    const first = await open()
    expect(first.text()).toContain('我的组题')
    await first.pass(9000)
    await first.tap('选项C')
    await first.pass(300)
    // Another set and another user both begin at question 1, so what the phone keeps must depend
    // on both.
    expect(place(await open({ set: 34 }))).toBe('1 / 3')
    expect(place(await open({ user: 10002 }))).toBe('1 / 3')

    const second = await open()
    expect(place(second)).toBe('2 / 3')
    await second.tap('选项A')
    await second.tap('提交')
    if (page === 'examDetail') await second.tap('是')
    // An exam goes on from the time already used: 60 seconds from the server plus the 9 of the
    // first visit make 69. A practice counts anew and has 0.
    expect(second.handedIn()[0]).toMatchObject({
      seconds: page === 'examDetail' ? 69 : 0,
      exams: [
        { id: 11, answer: 'C' },
        { id: 12, answer: 'A' },
      ],
    })
    await second.answer({ examine_id: 7 })
    // Once the server has accepted the hand-in, the kept answers are gone and the set begins at
    // its first question.
    expect(place(await open())).toBe('1 / 3')
    const told = [first, second].flatMap(({ requests }) =>
      requests.filter(({ path }) => path.includes('/cache/')),
    )
    expect(told.map(({ method }) => method)).toEqual(['GET', 'GET'])
  },
)

test('a typed answer is still there when the practice is opened again, and "确定" shows the right answer', async () => {
  // Questions 11 and 12 are answered already, so the page opens at 13, the one with the typed
  // answer. The server's record has no answer to 13, so the text found on reopening comes from the
  // phone.
  const before = { 11: 'B', 12: 'A' }
  const { tap, type, text } = await openSet('practiceDetails', before)
  await type('.typed input', '左心')
  await tap('确定')
  expect(text()).toContain('正确答案 右心房')
  const { find } = await openSet('practiceDetails', before)
  expect(find('.typed input')).toHaveProperty('value', '左心')
})

test('while a set is being handed in, only the second press of the back key leaves the page', async () => {
  const { tap, answer, stack } = await openSet('practiceDetails')
  await tap('选项A')
  await tap('提交')
  // Both presses come before the reply. The layer that `handIn` opened takes the first one, hence
  // `true`; nothing is left to take the second.
  expect([pressBack(), pressBack()]).toEqual([true, false])
  await answer({ examine_id: 7 })
  expect(stack()).toEqual(['/pages/answerQuestion/result?practise_id=7&time=00:00:00&mode=1'])
})

test('a multiple choice marks the tapped option at once; with all answers revealed, no option is marked', async () => {
  const { tap, root } = await openSet('practiceDetails', { 11: 'B' })
  const marks = () => [...root.querySelectorAll('.options button')].map(option => option.className)
  await tap('选项C')
  expect(marks()).toEqual(['', '', 'right'])
  await tap('[aria-label=背题模式]')
  await tap('[aria-label=背题模式]')
  // After three taps the mode is on: on, off, on. The mark on the tapped C must be gone, although
  // the right answer is shown.
  await tap('[aria-label=背题模式]')
  expect(marks()).toEqual(['', '', ''])
  expect(root.textContent).toContain('正确答案 A,C')
})

test('a result shows an hour and ten minutes as 70分, and "重做一遍" opens the same mode again', async () => {
  // 4210 seconds are 70 × 60 + 10. The one second in the address shows that the time comes from
  // the server's reply.
  for (const [mode, page] of [
    ['1', 'practiceDetails'],
    ['2', 'examDetail'],
  ]) {
    const { text, tap, sent, stack } = await openPage(
      `/pages/answerQuestion/result?practise_id=7&time=00:00:01&mode=${mode}`,
      {
        answers: {
          'doubt/exam_fruit': {
            info: {
              name: '100',
              score: 0,
              total_score: 100,
              correct_rate: 0,
              exam_seconds: '4210',
              compose_id: 33,
            },
            lists: [{ name: '多选题', total_num: '0', correct_num: 0, error_num: 0 }],
          },
        },
      },
    )
    expect(sent('doubt/exam_fruit')[0]!.fields).toEqual({ examine_id: '7' })
    expect(text()).toContain('用时:70分10秒')
    expect(text()).not.toContain('考试科目')
    expect(text()).toContain('多选题')
    await tap('重做一遍')
    expect(stack()).toEqual([`/pages/answerQuestion/${page}?course_id=33`])
  }
})

test('error reports, notes and "问朋友" concern the question on screen; a share closes the sharing hint', async () => {
  // Question 11 is answered, so 12 is on screen, and its id must appear in the reports, the notes
  // and the link.
  const { tap, type, find, settle, sent, toast } = await openSet('practiceDetails', { 11: 'B' }, 'web')
  expect(decodeURIComponent(wechat.offered.link), 'the menu alone').toContain('analysis_one?id=12')
  await tap('纠错')
  await tap('题干')
  await type('textarea', '少一句')
  await tap('提交')
  expect(sent('talk/exam_rectify')[0]!.fields).toMatchObject({ course_id: '33', exam_id: 12 })
  await tap('选项A')
  await tap('.notes')
  expect(sent('talk/exam_comment')[0]!.fields).toMatchObject({ course_id: '33', exam_id: '12' })
  await tap('[aria-label=关闭]')
  await tap('.notes')
  expect(sent('talk/exam_comment'), 'they open again').toHaveLength(2)
  await tap('问朋友')
  expect(wechat.offered.link).toContain('?id=12')
  expect(find('.hint')).toBeDefined()
  // Plays the part of WeChat reporting a successful share.
  wechat.offered.success()
  await settle()
  expect(find('.hint')).toBeUndefined()
  expect(toast()).not.toBe('取消分享')
})
