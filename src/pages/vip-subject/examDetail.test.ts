/*
 * Drives the exam page as a user would, and checks what it shows, sends and stores. `openExam`
 * stands in for the server: a POST to `cache/examination` adds an answer to `lists`, other
 * requests there read `lists`, and a deletion empties it. A test that needs failures, delays or
 * its own record replaces these answers through its `answers` argument. Timers are fake from the
 * moment the exam opens, so tests move its clock themselves. `refusals` is shared by the whole
 * file, so a test that needs a refusal sets it before the deletion.
 */
import { expect, test, vi } from 'vitest'
import { pressBack } from '@/runtime/backKey'
import { back, push } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { held } from '../../../tests/held'
import { openPage, type PageOptions } from '../../../tests/openPage'

/**
 * The right answer is A for each question. As the tests below use the types, 1 takes one option, 2
 * takes several, joined by commas, and 5 takes typed text.
 */
const question = (id: number, type = 1) => ({
  id,
  name: `第${id}题的题干`,
  type,
  answer: 'A',
  star: 0,
  collect_status: 0,
  option: ['A', 'B', 'C'].map(name => ({ name, value: name, text: `选项${name}` })),
})

/** How many more times the server refuses to delete the saved answers. */
let refusals = 0

/** Opens an exam with the questions 11, 12 … of these `types`. The server saves the answers to them. */
function openExam(
  types: number[],
  answers: PageOptions['answers'] = {},
  lists: Record<string, unknown> | null = null,
) {
  // This must come before the page opens, or the page would start its clock on real timers that no
  // test can advance.
  vi.useFakeTimers()
  return openPage('/pages/vip-subject/examDetail?course_id=101&chapter_id=5', {
    answers: {
      'exam/exams': () => ({
        info: { chapter_id: 705, chapter_name: '第二章' },
        lists: types.map((type, i) => question(11 + i, type)),
      }),
      'cache/examination': ({ method, fields }: { method: string; fields: Record<string, any> }) => {
        // Spreading null gives nothing, so the first save works too: null and the answer B to
        // question 11 give { 11: 'B' }. A later answer to the same question replaces the earlier
        // one.
        if (method === 'POST') lists = { ...lists, [fields.exam_id]: fields.answer }
        return { lists }
      },
      'cache/examination_del': () => {
        // With `refusals` at 1, the first request is refused and leaves `lists` as it is; the
        // second finds 0 and empties it.
        if (refusals-- > 0) return { code: 0, msg: '请稍后再试' }
        lists = null
      },
      ...answers,
    },
  })
}

test('an exam goes on where it was left', async () => {
  // The exam opens at the question after the last answered one, but not beyond the end. In the
  // first row 13 is the last, so the blank 12 is passed over and the fourth question opens. In the
  // third row 99 isn't in this exam and counts for nothing. 90_000 seconds are 25 hours, which the
  // clock is expected to show as 01:00:00.
  const cases = [
    // In each row: the saved answers, then the position and the clock to expect. A typed text is one answer, even if it
    // holds a comma.
    [{ 11: 'B', 12: '', 13: 'C,A', exam_time: 90 }, '4 / 5', '00:01:30'],
    [{ 15: '先止血,再包扎', exam_time: 90_000 }, '5 / 5', '01:00:00'],
    [{ 99: 'A', exam_time: 7 }, '1 / 5', '00:00:07'],
    [{ 11: 'A' }, '2 / 5', '00:00:00'],
  ] as const
  for (const [cached, place, time] of cases) {
    // The types fit the rows: question 13 is the third and takes several options, hence 'C,A', and
    // question 15 is the fifth and takes typed text.
    const { text } = await openExam([1, 1, 2, 1, 5], {}, cached)
    expect(text()).toContain(place)
    expect(text()).toContain(time)
  }
})

test('answers from another device don’t turn back the clock of an exam', async () => {
  // This variable takes the place of the one in `openExam`, so the test can change the server's
  // answers while the page is open.
  let lists: Record<string, unknown> | null = null
  const { text, tap, dialog, settle } = await openExam([1, 1], { 'cache/examination': () => ({ lists }) })
  vi.advanceTimersByTime(60_000)
  lists = { 11: 'A', exam_time: 7 }
  renewScreen()
  await settle()
  // The page has counted 60 seconds and the server knows of 7, so the page's own time must stay.
  // The dialog below proves that the answer to question 11 was taken over all the same.
  expect(text()).toContain('00:01:00')
  await tap('.clock')
  expect(dialog()?.text).toBe('共2题，还剩1题未做')
})

test('the clock of an exam stops while the app is in the background', async () => {
  const { text, settle } = await openExam([1])
  // No event announces the change, so the page has to read `document.hidden` itself. The 60
  // seconds spent hidden don't count, and the 5 after them are the whole time shown.
  const away = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  vi.advanceTimersByTime(60_000)
  away.mockReturnValue(false)
  vi.advanceTimersByTime(5000)
  await settle()
  expect(text()).toContain('00:00:05')
})

test('the answer to a single-choice question is saved and opens the next question; the last question stays open', async () => {
  const { text, tap, type, toast, sent, settle } = await openExam([1, 1])
  vi.advanceTimersByTime(3000)
  await tap('选项B')
  expect(text()).toContain('2 / 2')
  expect(sent('cache/examination').at(-1)!.fields).toEqual({
    chapter_id: 705,
    exam_id: 11,
    answer: 'B',
    exam_time: 3,
  })
  // The counter changes at once, but the old question gets 300 ms to leave the page before the
  // test expects it to be gone.
  vi.advanceTimersByTime(300)
  await settle()
  expect(text()).not.toContain('第11题')
  await tap('选项A')
  expect(toast()).toBe('已答到最后一题，请提交获取结果！')
  expect(text()).toContain('2 / 2')
  await tap('纠错')
  await tap('题干')
  await type('textarea', '少一句')
  await tap('提交')
  await tap('收藏')
  // The id 12 shows that the last question is still the open one. The course id is a string
  // because it comes from the page's address; the server's `info` holds none here.
  for (const path of ['talk/exam_rectify', 'talk/exam_collect'])
    expect(sent(path)[0]?.fields).toMatchObject({ course_id: '101', exam_id: 12 })
})

test('answers that could not be saved are sent again with the next one', async () => {
  let online = false
  const saved: Record<string, string> = {}
  const { tap, settle, dialog } = await openExam([1, 1, 1, 1], {
    'cache/examination': ({ method, fields }: { method: string; fields: Record<string, any> }) => {
      if (method !== 'POST') return { lists: null }
      if (!online) return 'offline'
      saved[fields.exam_id] = fields.answer
      // The answer is recorded before it is refused, so `saved` shows what has arrived, not what
      // was accepted. That is how the test can notice a second sending.
      return fields.exam_id === 12 ? { code: 0, msg: '已截止' } : {}
    },
  })
  const answer = async (option: string) => {
    await tap(option)
    // A failed save leaves a dialog, which has to be closed before the next tap. After a save that
    // worked there may be none.
    dialog()?.answer('ok')
    vi.advanceTimersByTime(300)
    await settle()
  }
  await answer('选项B')
  await answer('选项C')
  expect(saved).toEqual({})
  online = true
  await answer('选项A')
  expect(saved).toEqual({ 11: 'B', 12: 'C', 13: 'A' })
  // The server has refused the answer to question 12. If the page sent this answer again, it would be back in `saved`.
  delete saved[12]
  await answer('选项A')
  expect(saved).toEqual({ 11: 'B', 13: 'A', 14: 'A' })
})

test('answers to the same question are saved in order, and leaving the page sends the last one at once', async () => {
  const saving = held()
  // Only saves are held back. If the loading of the saved answers were held too, the exam could
  // not begin.
  const { tap, sent, settle } = await openExam([2, 2], {
    'cache/examination': ({ method }: { method: string }) =>
      method === 'POST' ? saving.answer() : { lists: null },
  })
  // The first request loads the saved answers, so it is left out.
  const saved = () =>
    sent('cache/examination')
      .slice(1)
      .map(({ fields }) => [fields.exam_id, fields.answer])
  for (const option of ['选项A', '选项B', '选项C']) await tap(option)
  await tap('题卡')
  await tap('2')
  await tap('选项A')
  // `saved` builds a new array on each call, so `splice(1)` merely picks what follows the first
  // save. Question 12 doesn't wait for question 11, whose first save is still unanswered: the
  // order matters within one question.
  expect(saved().splice(1)).toEqual([[12, 'A']])
  saving.next({})
  await settle()
  // Once the first save has ended, the newest state follows. The step 'A,B' in between is not
  // sent.
  expect(saved().splice(2)).toEqual([[11, 'A,B,C']])
  await tap('选项B')
  // The first save of question 12 is still unanswered here. Waiting for it would lose the last
  // change, so leaving the page must send that change at once.
  dispatchEvent(new Event('pagehide'))
  expect(saved().splice(3)).toEqual([[12, 'A,B']])
})

test('if the saved answers cannot be loaded, the exam waits for them and does not begin anew', async () => {
  let online = false
  const { tap, text } = await openExam([1, 1, 1], {
    'cache/examination': () => (online ? { lists: { 11: 'A' } } : 'offline'),
  })
  online = true
  await tap('加载失败，点击重试')
  // The answer to question 11 moves the exam to its second question; an exam begun anew would show
  // 1 / 3.
  expect(text()).toContain('2 / 3')
})

test('typed text is saved without the blanks around it, also when the user moves on or closes the browser', async () => {
  const { type, tap, sent, root, find } = await openExam([5, 1])
  await type('.typed textarea', ' 右 心 ')
  expect(find('.typed textarea')).toHaveProperty('value', ' 右 心 ')
  // The single request is the one that loaded the saved answers: typing alone sends nothing. The
  // text goes out when the user moves on, without its outer blanks but with the inner one.
  expect(sent('cache/examination')).toHaveLength(1)
  await tap('题卡')
  expect(root.querySelectorAll('.numbers .answered, .numbers .current')).toHaveLength(1)
  await tap('2')
  expect(sent('cache/examination').at(-1)!.fields).toMatchObject({ exam_id: 11, answer: '右 心' })

  await tap('题卡')
  await tap('1')
  await type('.typed textarea', '右心室')
  dispatchEvent(new Event('pagehide'))
  expect(sent('cache/examination').at(-1)!.fields.answer, 'the browser was closed').toBe('右心室')

  // When the user starts the exam over, the text field disappears. The text in it must not be saved then.
  await type('.typed textarea', '左心')
  await tap('重头做题')
  await tap('确定')
  expect(sent('cache/examination').map(({ fields }) => fields.answer)).not.toContain('左心')
})

test('the pause dialog shows how many questions are unanswered, and the back key also ends the pause', async () => {
  const { text, tap, dialog, settle } = await openExam([2, 2])
  // The second tap takes the choice back, so question 11 has been seen but is unanswered. With
  // question 12 answered, one of two remains.
  await tap('选项A')
  await tap('选项A')
  await tap('题卡')
  await tap('2')
  await tap('选项A')
  await tap('.clock')
  expect(dialog()?.text).toBe('共2题，还剩1题未做')
  // These 5 seconds fall into the pause and must not count; the 2 seconds after the back key do.
  vi.advanceTimersByTime(5000)
  pressBack()
  await settle()
  vi.advanceTimersByTime(2000)
  await settle()
  expect(text()).toContain('00:00:02')
})

test('a restart first deletes the answers saved on the server, and changes nothing if that is refused', async () => {
  refusals = 1
  const { text, tap, sent } = await openExam([1, 1], {}, { 11: 'B', exam_time: 60 })
  await tap('重头做题')
  await tap('确定')
  expect(text()).toContain('2 / 2')
  // The refusal has left the question open, so the same button can be tapped again. This second
  // request is accepted.
  await tap('确定')
  expect(sent('cache/examination_del')[1]!.fields).toEqual({ chapter_id: 705 })
  expect(text()).toContain('1 / 2')
  expect(text()).toContain('00:00:00')
  // The first restart has deleted all saved answers, so the second one needn't send a request to delete them.
  await tap('重头做题')
  await tap('确定')
  expect(sent('cache/examination_del')).toHaveLength(2)
})

test('handing in an exam asks about unanswered questions, sends a single request, and can be tried again', async () => {
  const handIn = held()
  const { tap, toast, dialog, sent, stack, settle } = await openExam([1, 1], {
    'exam/exam_action': handIn.answer,
  })
  await tap('提交')
  expect(toast()).toBe('请至少做完一题')
  await tap('选项A')
  await tap('提交')
  expect(dialog()?.text).toBe('已浏览题目中有未答题，是否提交？')
  await tap('否')
  expect(sent('exam/exam_action')).toEqual([])
  await tap('提交')
  await tap('是')
  // During the hand-in, no dialog may open: it would lie over the result.
  await tap('提交')
  await tap('.clock')
  expect(dialog()).toBeUndefined()
  await tap('题卡')
  await tap('交卷并查看结果')
  // Question 12 has no answer and is left out. The chapter id is the '5' of the page's address,
  // whereas saving and deleting use the 705 from the server's `info`.
  expect(sent('exam/exam_action').map(({ fields }) => fields)).toEqual([
    { chapter_id: '5', right_num: 1, exams: [{ id: 11, answer: 'A' }] },
  ])
  handIn.next('offline')
  await settle()
  dialog()!.answer('ok')
  await tap('交卷并查看结果')
  handIn.next({ exam_id: 77 })
  await settle()
  // The result takes the place of the exam in the stack. The time is zero because the test hasn't
  // advanced the clock.
  expect(stack()).toEqual(['/pages/vip-subject/exam_result?exam_id=77&time=00:00:00'])
})

test('the offer on the exam page opens the linked page, and can be closed', async () => {
  const info = { chapter_id: 705, index_name: '公开课', index_url: '/pages/free/free' }
  const { tap, stack, find, settle } = await openExam([], { 'exam/exams': { info, lists: [question(11)] } })
  expect(find('公开课')).toBeDefined()
  await tap('去解锁')
  expect(stack().at(-1)).toBe('/pages/free/free')
  back()
  await settle()
  await tap('.offer [aria-label=关闭]')
  expect(find('公开课')).toBeUndefined()
})

test('the settings of an exam are kept on the device', async () => {
  const { tap, find, storage } = await openExam([1])
  await tap('[aria-label=设置]')
  await tap('小')
  find('正确率显示')!.querySelector<HTMLElement>('[role=switch]')!.click()
  expect(storage.get('setting')).toMatchObject({ font: 'small', showToast: false })
})

test('an exam that was handed in opens with its answers, also with one that could not be saved at first', async () => {
  const lists: Record<string, string> = {}
  let isOffline = true
  const { tap, dialog, sent, settle, text } = await openExam([1, 1, 1], {
    'cache/examination': ({ method, fields }: { method: string; fields: Record<string, string> }) => {
      if (method !== 'POST') return { lists }
      if (isOffline) return 'offline'
      lists[fields.exam_id!] = fields.answer!
    },
    'exam/exam_action': { exam_id: 77 },
  })
  await tap('选项A')
  dialog()!.answer('ok')
  // The save of question 11 has failed by now. No further answer is given, so it has to reach the
  // server in the course of the hand-in.
  isOffline = false
  await tap('题卡')
  await tap('交卷并查看结果')
  push('/pages/vip-subject/examDetail?course_id=101&chapter_id=5')
  await settle()
  expect(text()).toContain('2 / 3')
  expect([lists, sent('cache/examination_del')]).toEqual([{ 11: 'A' }, []])
})
