/*
 * Follows a practice paper from loading the stored answers, through answering, to the hand-in and
 * the result page. The open helper serves a paper of three questions along with the answers kept
 * on the server, and each test replaces single endpoints to simulate refusals or a lost
 * connection. Saved answers are the user's only copy until a hand-in succeeds, so many checks
 * concern which requests are sent, in which order and how often.
 */
import { expect, test, vi } from 'vitest'
import { push } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'

/**
 * The tests rely on how the page treats the types: '1' is a single choice, '2' takes several
 * options, with the answer joined by commas, and '4' has a text field.
 */
const question = (id: number, type: string, answer: string) => ({
  id,
  name: `第${id}题的题干`,
  type,
  answer,
  analyze: '',
  star: '0',
  collect_status: '0',
  option: ['A', 'B', 'C'].map(name => ({ name, value: name, text: `选项${name}` })),
})

/**
 * The ids are strings here, but the page sends them as numbers in its POST requests, so the tests
 * expect 705 and 101 without quotes.
 */
const paper = {
  info: { id: '705', course_id: '101', name: '模拟卷一' },
  lists: [question(11, '1', 'B'), question(12, '2', 'A,B'), question(13, '4', '0.9%')],
}

const practice = '/pages/examination_mock/detail?id=5'

/**
 * One path serves both directions: a POST to cache/practice saves an answer, and any other method
 * loads the kept ones. The answers of a test are spread last and replace these defaults.
 */
const open = (kept: unknown, answers: PageOptions['answers'] = {}, url = practice) =>
  openPage(url, {
    edition: 'web',
    answers: {
      'machine/practise_exams': paper,
      'cache/practice': ({ method }: SentRequest) => (method === 'POST' ? {} : { lists: kept }),
      'cache/practice_del': {},
      'talk/exam_comment': { lists: [], total: 0, total_page: 1 },
      ...answers,
    },
  })

test('stored answers are deleted only once the hand-in has succeeded, and no answer is saved after that', async () => {
  // Only the interval functions are faked. The test can then move the exam clock by hand, while
  // promises and timeouts go on as usual.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const handIn = held()
  const { tap, type, find, text, sent, stack, settle, requests, dialog, loading } = await open(
    { 11: 'B', 12: '', 13: '0.9%' },
    { 'machine/practise_action': handIn.answer },
    practice,
  )
  // The practice resumes after the last question that has an answer, but not beyond the end.
  // Question 13 is the last one and is answered, so it stays at 3; an answer to question 11 alone
  // leads to 2, and no answers lead to 1.
  expect(text()).toContain('3 / 3')
  expect(text()).not.toContain('正确答案')
  expect(find('input')).toHaveProperty('value', '0.9%')

  vi.advanceTimersByTime(65_000)
  const button = find('提交')!
  // The reply is held back, so all five clicks fall into the time of one hand-in, and just one
  // request may result.
  for (let i = 0; i < 5; i++) button.click()
  await settle()
  // Question 12 is kept as an empty string and is therefore left out. The other two match the
  // paper's answers, which gives right_num 2.
  const exams = [
    { id: 11, answer: 'B' },
    { id: 13, answer: '0.9%' },
  ]
  expect(sent('machine/practise_action').map(({ fields }) => fields)).toEqual([
    { id: 705, right_num: 2, exams },
  ])
  expect(loading()).toBe('提交中...')
  expect(find('input')).toHaveProperty('readOnly', true)

  // First the server refuses, then the connection fails. After both, the stored answers must still
  // exist, the page must remain open and the loading notice must be gone.
  handIn.next({ code: 0, msg: '请稍后再试' })
  await settle()
  await tap('提交')
  handIn.next('offline')
  await settle()
  dialog()!.answer('ok')
  expect(sent('cache/practice_del')).toEqual([])
  expect([stack().length, loading()]).toEqual([1, undefined])

  // A lone space counts as no answer, even if the user hands in while the cursor is still in the text field.
  await type('input', ' ')
  await tap('提交')
  expect(sent('machine/practise_action').at(-1)!.fields.exams).toEqual([exams[0]])
  handIn.next({ practise_id: 8 })
  await settle()
  // The 65 seconds moved by hand become 00:01:05. The clock was not moved again, so the later
  // attempts add nothing.
  expect(stack()).toEqual(['/pages/examination_mock/result?practise_id=8&time=00:01:05&mode=1'])
  // The text matches both the path that saves and the path that deletes. With the deletion as the
  // last of them, no late save can have brought an answer back.
  const kept = requests.filter(({ path }) => path.includes('cache/practice'))
  expect(kept.at(-1)).toMatchObject({ path: 'mobile/cache/practice_del', fields: { chapter_id: 705 } })
})

test('each tap on an option is saved, and "确定" shows the right answer even if no option is chosen', async () => {
  const { tap, text, sent, find, settle } = await open({ 11: 'A' })
  expect(text()).toContain('2 / 3')
  await tap('选项C')
  await tap('选项A')
  await tap('选项C')
  await tap('选项A')
  // The first request loads the kept answers and is skipped. Each save holds the whole choice, in
  // the order of the taps: C, then C and A, then A once C is taken back, then an empty string.
  expect(
    sent('cache/practice')
      .slice(1)
      .map(({ fields }) => fields.answer),
  ).toEqual(['C', 'C,A', 'A', ''])
  expect(text()).not.toContain('正确答案')
  await tap('确定')
  expect(text()).toContain('正确答案 A,B')
  // A drag of 120 pixels to the right turns back one page, from question 12 to question 11. Its
  // right answer is B, and the text can't be confused with "正确答案 A,B" from the question before the
  // swipe.
  for (const [type, clientX] of [
    ['down', 0],
    ['move', 60],
    ['move', 120],
    ['up', 120],
  ] as const)
    find('.pager')!.dispatchEvent(new PointerEvent(`pointer${type}`, { clientX, isPrimary: true }))
  await settle()
  expect(find('.slide:last-child')!.textContent, 'a swipe back to what was answered').toContain('正确答案 B')
})

test('text in an answer field is saved when the browser is closed', async () => {
  const { type, sent } = await open({ 12: 'A' })
  await type('input', '0.9%')
  // The last text may not have been saved yet when the page goes away, so the pagehide event has
  // to trigger the save.
  dispatchEvent(new Event('pagehide'))
  expect(sent('cache/practice').at(-1)!.fields).toEqual({ chapter_id: 705, exam_id: 13, answer: '0.9%' })
})

test('a practice without stored answers begins at the first question; if loading the answers fails, the page offers a retry', async () => {
  // A refusal with code 0 means here that nothing is stored yet, so the paper opens without a
  // toast. A failed request is different: starting at question 1 would hide answers that do exist.
  const newcomer = await open(null, { 'cache/practice': { code: 0, msg: '没有记录' } })
  expect([newcomer.text(), newcomer.toast()]).toEqual([expect.stringContaining('1 / 3'), undefined])
  let online = false
  const { tap, text } = await open(null, {
    'cache/practice': () => (online ? { lists: { 11: 'A' } } : 'offline'),
  })
  expect(text()).toContain('加载失败')
  online = true
  await tap('加载失败，点击重试')
  expect(text()).toContain('2 / 3')
})

test('notes, replies, reports and bookmarks are sent with the ids from the paper', async () => {
  const note = { id: 3, object_id: 11, member_id: 5, nickname: '阿美', content: '好', replies: [] }
  const { tap, type, sent, toast, find } = await open(null, {
    'talk/exam_comment': ({ method }: SentRequest) =>
      method === 'POST' ? {} : { lists: [note], total: 1, total_page: 1 },
    'talk/reply_action': { code: 0, msg: '请稍后再试' },
  })
  const ids = { course_id: 101, chapter_id: 705, exam_id: 11 }
  await tap('选项A')
  // Tapping the option both loads the notes and saves the answer on similar paths, in no promised
  // order. Sorting by method puts GET before POST.
  const [read, told] = sent('talk/exam_comment').sort((a, b) => a.method.localeCompare(b.method))
  expect(read!.fields).toMatchObject({ course_id: '101', chapter_id: '705', exam_id: '11', page: '1' })
  expect(told!.fields).toEqual({ chapter_id: 705, exam_id: 11, answer: ['A'] })

  // A double tap must bookmark the question only once: a second request would remove the bookmark again.
  for (let i = 0; i < 2; i++) find('收藏')!.click()
  expect(sent('talk/exam_collect').map(({ fields }) => fields)).toEqual([ids])

  await tap('评论')
  await type('textarea', '谢谢')
  await tap('.van-popup .van-button')
  // The reply carries the id of the note, 3, and not that of the question, 11.
  expect(sent('talk/reply_action')[0]!.fields).toEqual({ id: 3, content: '谢谢', type: 1 })
  expect(toast()).toBe('请稍后再试')
  expect(find('textarea')).toHaveProperty('value', '谢谢')

  await tap('纠错')
  await tap('题干')
  await type('textarea[placeholder^=请说明]', '少了一半')
  await tap('提交')
  expect(sent('talk/exam_rectify').map(({ fields }) => fields)).toEqual([
    { course_id: 101, exam_id: 11, label: '题干', content: '少了一半', images: '' },
  ])
})

test('the result page leads to the next paper, to another try at the same paper, or back', async () => {
  const info = { score: 50, correct_rate: 50, chapter_id: 5, next_id: 6 }
  const lists = [
    { name: '单选题', total_num: '2', correct_num: 1, error_num: 1 },
    { name: '配伍题', total_num: '0', correct_num: 0, error_num: 0 },
  ]
  const link = 'practise_id=3&time=00:12:05'
  // With mode=1, the result comes from the practice endpoint and the button leads to next_id;
  // without it, the button leads to chapter_id 5 again. A next_id of '0' means that there is no
  // next paper, although the string '0' is truthy.
  const cases = [
    [`${link}&mode=1`, 'machine/practise_fruit', info, '继续练习', '/pages/examination_mock/detail?id=6'],
    [link, 'machine/exam_fruit', info, '重做一遍', practice],
    [`${link}&mode=1`, 'machine/practise_fruit', { ...info, next_id: '0' }, '继续练习', '/pages/me/me'],
  ] as const
  for (const [query, path, info, button, next] of cases) {
    const { text, tap, sent, stack, settle } = await openPage('/pages/me/me', {
      edition: 'web',
      answers: { [path]: { info, lists } },
    })
    // The result page is pushed on top of another page, so that the last case has a page to return
    // to.
    push(`/pages/examination_mock/result?${query}`)
    await settle()
    expect(sent(path)[0]!.fields).toEqual({ practise_id: '3' })
    expect(text()).toContain('小林同学')
    expect(text()).toContain('用时:00:12:05')
    // A question type with a total of '0' gets no row.
    expect(text()).not.toContain('配伍题')
    await tap(button)
    expect(stack().at(-1)).toBe(next)
  }
})
