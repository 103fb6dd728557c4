/*
 * Covers the two pages that show a finished exam again: exam_analysis with the right answers, and
 * error_list for another try at the wrong ones. The open helper gives one endpoint a set of
 * questions and adds further answers where a test needs them. The tests check the choice of
 * endpoint, the counts, the links of offers, and that typed text survives a refusal or a closed
 * sheet.
 */
import { expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { openPage, type PageOptions } from '../../../tests/openPage'

/**
 * The right answer is A in every question, and check_answer is what the user chose: 'A' is right,
 * 'B' is wrong and '' was left open.
 */
const question = (id: number, check_answer: string) => ({
  id,
  name: `第${id}题的题干`,
  type: '1',
  answer: 'A',
  check_answer,
  analyze: '',
  star: 0,
  collect_status: 0,
  option: ['A', 'B'].map(name => ({ name, value: name, text: `选项${name}` })),
})

const info = { course_id: '101', chapter_id: '705', chapter_name: '模拟卷一' }
/**
 * The set carries its ids as strings, while requests that write to the server must carry them as
 * numbers.
 */
const ids = { course_id: 101, chapter_id: 705, exam_id: 12 }

const open = (page: string, path: string, set: object, answers: PageOptions['answers'] = {}) =>
  openPage(`/pages/examination_mock/${page}`, { edition: 'web', answers: { [path]: set, ...answers } })

test('the review pages load each kind of exam from its own endpoint', async () => {
  const lists = [question(12, 'B')]
  // An empty type in the address counts as no type at all, so it leads to the machine endpoints.
  // An address without exam_id is looked up by course and chapter.
  for (const [page, path] of [
    ['exam_analysis?exam_id=7', 'machine/parse'],
    ['exam_analysis?exam_id=7&type=', 'machine/parse'],
    ['exam_analysis?exam_id=7&type=1', 'simulation/parse'],
    ['exam_analysis?course_id=101&chapter_id=705', 'exam/exams'],
    ['error_list?exam_id=7&answerType=1&type=', 'machine/wrong_exams'],
    ['error_list?exam_id=7&answerType=1&type=1', 'simulation/wrong_exams'],
  ] as const) {
    const { text, tap, sent, settle } = await open(page, path, { info, lists })
    expect(sent(path)[0]!.fields, page).toEqual(
      page.includes('exam_id') ? { exam_id: '7' } : { course_id: '101', chapter_id: '705' },
    )
    expect(text(), page).toContain('第12题的题干')
    // The list of wrong questions must hide the right answer, because the user is about to answer
    // again.
    expect(text().includes('正确答案'), page).toBe(page.startsWith('exam_analysis'))
    await tap('收藏')
    expect(sent('talk/exam_collect')[0]!.fields, page).toEqual(ids)
    push('/pages/estimate/estimate')
    await settle()
    back()
    // Coming back and renewing the screen must not load the set again, since that would discard
    // where the user was and what was already answered.
    renewScreen()
    await settle()
    expect(sent(path), 'the questions stay as they were left').toHaveLength(1)
  }
})

test('while only wrong questions are shown, the count of right answers is 0', async () => {
  // An open question counts as wrong, so this set gives 1 right and 2 wrong. The filter drops
  // question 11, which leaves two pages and no right answer to count.
  const lists = [question(11, 'A'), question(12, 'B'), question(13, '')]
  const { text, tap } = await open('exam_analysis?exam_id=7', 'machine/parse', { info, lists })
  expect(text()).toContain('答对1题，答错2题 1 / 3')
  await tap('只看错题')
  expect(text()).toContain('答对0题，答错2题 1 / 2')
  expect(text()).toContain('第12题的题干')
})

test('a tap on an offer opens its link only if that is a web address, never a script', async () => {
  const opened = vi.spyOn(window, 'open').mockReturnValue(window)
  for (const month_url of ['https://example.com/live', 'javascript:alert(1)', '']) {
    const set = { info: { ...info, month_text: '直播讲解', month_url }, lists: [question(12, 'B')] }
    const { tap, text } = await open('exam_analysis?exam_id=7', 'machine/parse', set)
    await tap('直播讲解')
    expect(text().includes('去解锁')).toBe(month_url.startsWith('https'))
  }
  // The spy collects the calls of all three rounds, so this single entry also proves that the
  // script and the empty address opened nothing.
  expect(opened.mock.calls.map(([address]) => address)).toEqual(['https://example.com/live'])
})

test('a note or an error report that the server refuses stays in its text field', async () => {
  const refusal = { code: 0, msg: '请稍后再试' }
  const { tap, type, find, toast, sent } = await open(
    'error_list?exam_id=7&answerType=1',
    'machine/wrong_exams',
    { info, lists: [question(12, 'B')] },
    { 'talk/comment_action': refusal, 'talk/exam_rectify': refusal },
  )
  await tap('笔记')
  // Sending an empty note must do nothing. The first request checked below already holds the typed
  // text, so this tap sent none.
  await tap('发送')
  expect(toast(), 'nothing is written').toBeUndefined()
  await type('textarea', '记住了')
  await tap('发送')
  expect(sent('talk/comment_action')[0]!.fields).toEqual({ ...ids, content: '记住了' })
  expect([toast(), find('textarea')]).toMatchObject(['请稍后再试', { value: '记住了' }])
  await tap('[aria-label=关闭]')

  await tap('纠错')
  await type('textarea[placeholder^=请说明]', '答案不对')
  await tap('答案错误')
  await tap('提交')
  expect(sent('talk/exam_rectify')[0]!.fields).toEqual({
    course_id: 101,
    exam_id: 12,
    label: '答案错误',
    content: '答案不对',
  })
  // The text must still be there after the refusal, so that the user can send it again without
  // retyping.
  expect(find('textarea[placeholder^=请说明]')).toHaveProperty('value', '答案不对')
})

test('an exam without wrong questions says so', async () => {
  const { text, toast } = await open('error_list?exam_id=7', 'machine/wrong_exams', { info, lists: [] })
  expect(toast()).toBe('没有错题')
  expect(text()).toContain('模拟卷一')
})

test.each([
  ['examination_mock/error_list?exam_id=7&answerType=1', 'machine/wrong_exams', false],
  ['vip-subject/error_list?exam_id=7&answerType=1', 'exam/wrong_exams', true],
])('a tap beside the reply sheet of %s (%s) leaves it open: %s', async (url, path, stays) => {
  // Only Date is faked. The clock can then jump a second between opening the sheet and tapping
  // beside it, while timers run normally.
  vi.useFakeTimers({ toFake: ['Date'] })
  const note = { id: 1, object_id: 12, nickname: '阿敏', content: '笔记', like_num: 0, replies: [] }
  const { tap, type, root } = await openPage(`/pages/${url}`, {
    answers: {
      [path]: { info, lists: [question(12, 'B')] },
      'talk/exam_comment': { total: 1, total_page: 1, lists: [note] },
    },
  })
  // The sheet is looked up anew at each use and recognised by its text field. A closed sheet may
  // remain in the document with display: none, so its style is checked rather than its presence.
  const sheet = () => root.querySelector<HTMLElement>('[role=dialog]:has(textarea)')!
  const isOpen = () => sheet().style.display !== 'none'
  await tap('选项A')
  await tap('评论')
  await type('textarea', '说得对')
  vi.setSystemTime(Date.now() + 1000)
  root.querySelector<HTMLElement>('.van-overlay:not([style*="display: none"])')!.click()
  await vi.waitFor(() => expect(isOpen()).toBe(stays))
  if (stays) return
  // Where the tap closes the sheet, the unfinished reply must reappear when it is opened again.
  await tap('评论')
  expect(sheet().querySelector('textarea')!.value).toBe('说得对')
})
