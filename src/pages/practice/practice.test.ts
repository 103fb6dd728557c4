/*
 * Runs the daily practice from loading the questions with `every/index` to the hand-in with
 * `every/submit_action` and the page with the result. `openQuiz` builds the set and opens the
 * page, and `doAll` answers one question after another while fake timers skip the slide between
 * them. Unfinished answers stay on the device, so where a test opens several quizzes, each can
 * find what an earlier one left, and their order matters.
 */
import { expect, test, vi } from 'vitest'
import { keptPages, push, relaunch, restore } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { openPage, type PageOptions } from '../../../tests/openPage'

const question = (id: number, type = 1) => ({
  id,
  name: `第${id}题的题干`,
  type,
  answer: type === 2 ? 'A,B' : 'A',
  star: 2,
  collect_status: 0,
  knowledge_point: '答案是A',
  analyze: '先吸氧',
  option: ['A', 'B', 'C'].map(name => ({ name, value: name, text: `选项${name}` })),
})

/** Opens a daily practice with one question for each entry of `types`. Their ids are 1, 2 and so on. */
function openQuiz(
  types: number[],
  { answers, query = 'type=0&date=2027-03-06', ...rest }: PageOptions & { query?: string } = {},
) {
  // The address asks for 2027-03-06, but the server answers with the day 2027-03-07. Hand-ins and
  // result links with the later date show that the server's day takes precedence over the one in
  // the address.
  vi.useFakeTimers()
  return openPage(`/pages/practice/practice?${query}`, {
    edition: 'web',
    answers: {
      'every/index': {
        info: { day: '2027-03-07', may: '7', course_id: 101 },
        lists: types.map((type, i) => question(i + 1, type)),
      },
      ...answers,
    },
    ...rest,
  })
}

/** Chooses one option for each question in turn, and waits each time until the next question has slid in. */
async function doAll(page: Awaited<ReturnType<typeof openPage>>, ...options: string[]) {
  for (const option of options) {
    await page.tap(`选项${option}`)
    vi.advanceTimersByTime(300)
    await page.settle()
  }
}

test('one tap on each question leads to the result; a refused or lost hand-in can be sent again', async () => {
  const handIn = held()
  const page = await openQuiz([1, 1, 1], {
    answers: { 'every/submit_action': handIn.answer },
  })
  const { tap, text, toast, dialog, sent, settle, stack, storage, find } = page
  await doAll(page, 'A', 'B')
  expect(text()).toContain('3 / 3')

  // None of these three replies leads to a result: a refusal with the server's own words, a lost
  // connection, and an accepted hand-in whose data has no `id`. For the last one `resultPage` in
  // `useDailySet` returns nothing, so the user has to submit again.
  const outcomes = [
    [{ code: 0, msg: '网络繁忙，请稍后再试' }, () => toast(), '网络繁忙，请稍后再试'],
    ['offline', () => dialog()?.title, '出错啦！'],
    [{ code: 1, data: [] }, () => toast(), '没有收到成绩，请重新提交'],
  ] as const
  for (const [i, [answer, said, words]] of outcomes.entries()) {
    await tap('选项A')
    // The option has already handed the set in, because it answers the single choice at the end.
    // This tap comes while that request is still open, so each round must add one request and not
    // two.
    await tap('提交')
    expect(find('选项C')!.closest('button')!.disabled).toBe(true)
    handIn.next(answer)
    await settle()
    expect(said()).toBe(words)
    dialog()?.answer('ok')
    expect(sent('every/submit_action')).toHaveLength(i + 1)
  }
  expect(storage.get<{ userAnswer: string[] }[]>('subjects')!.map(({ userAnswer }) => userAnswer)).toEqual([
    ['A'],
    ['B'],
    ['A'],
  ])

  await tap('选项A')
  handIn.next({ id: 77 })
  await settle()
  // Four hand-ins were sent. Their JSON strings shrink to one member of the set only if all have
  // the same fields in the same order. `may` goes back just as the server gave it.
  expect(new Set(sent('every/submit_action').map(({ fields }) => JSON.stringify(fields)))).toEqual(
    new Set([
      JSON.stringify({
        day: '2027-03-07',
        right_num: 1,
        exams: [
          { id: 1, answer: 'A' },
          { id: 2, answer: 'B' },
          { id: 3, answer: 'A' },
        ],
        may: '7',
      }),
    ]),
  )
  expect(stack()).toEqual(['/pages/practice/practice_end?id=77&date=2027-03-07'])
})

test('a reload loses no answers; another set, or the same one after its hand-in, begins empty', async () => {
  await doAll(await openQuiz([1, 1, 1]), 'B')
  const again = await openQuiz([1, 1, 1])
  // The answers are stored under a name made of the visit, `day`, `may` and the ids, here
  // ',2027-03-07,7,1,2,3'. The page finds the answer to question 1 there and goes on with question
  // 2. The smaller set below has a name ending in '7,1,2' and so begins empty.
  expect(again.text()).toContain('2 / 3')
  const other = await openQuiz([1, 1])
  expect(other.text()).toContain('1 / 2')
  await doAll(other, 'C')

  const refused = await openQuiz([1, 1, 1], { answers: { 'every/submit_action': { code: 0 } } })
  await doAll(refused, 'C', 'B')
  // `keepAnswers` deletes the stored answers only after code 1, so the refusal above has left them
  // in place. With all three questions answered, the page opens at the last one, where A then
  // replaces B.
  const last = await openQuiz([1, 1, 1], { answers: { 'every/submit_action': { id: 77 } } })
  expect(last.text()).toContain('3 / 3')
  await doAll(last, 'A')
  expect(last.sent('every/submit_action')[0]!.fields.exams.map(({ answer }: any) => answer)).toEqual([
    'B',
    'C',
    'A',
  ])
  expect((await openQuiz([1, 1, 1])).text()).toContain('1 / 3')
})

test('"重做一遍" starts without answers at each visit, also after a lost hand-in; only a reload keeps them', async () => {
  const again = () =>
    openQuiz([1, 1], { query: 'type=1&date=2027-03-07', answers: { 'every/submit_action': 'offline' } })
  await doAll(await openQuiz([1, 1]), 'B')
  const page = await again()
  // With `type=1` the time of opening is part of the set's name. The B given before was stored
  // without such a time, so it isn't found here.
  expect(page.text()).toContain('1 / 2')
  await doAll(page, 'B')

  // Keeping the pages, relaunching elsewhere and restoring them imitates a reload. The restored
  // page still has its time from `page.keep`, and with it the name of its answers.
  const pages = keptPages()
  relaunch('/pages/practice/plan')
  restore(pages)
  await page.settle()
  expect(page.text()).toContain('2 / 2')
  await doAll(page, 'A')
  expect(page.sent('every/submit_action')).toHaveLength(1)
  expect((await again()).text()).toContain('1 / 2')
})

test('a set that ends with a multiple choice is handed in by "提交", also with unanswered questions', async () => {
  const page = await openQuiz([1, 1, 2], { answers: { 'every/submit_action': { id: 77 } }, insideApp: true })
  const { tap, dialog, sent, posted, settle, top } = page
  await tap('选项A')
  vi.advanceTimersByTime(300)
  await settle()
  await tap('题卡')
  // The card leads past question 2, which stays unanswered. In question 3 the options are tapped
  // in the order B, A, and `exams` carries them in that order.
  await tap('3')
  await tap('选项B')
  await tap('选项A')
  expect(sent('every/submit_action')).toHaveLength(0)

  await tap('提交')
  expect(dialog()?.text).toBe('已浏览题目中有未答题，是否提交？')
  await tap('否')
  expect(sent('every/submit_action')).toHaveLength(0)
  await tap('提交')
  await tap('是')
  expect(sent('every/submit_action')[0]!.fields).toMatchObject({
    right_num: 1,
    exams: [
      { id: 1, answer: 'A' },
      { id: 2, answer: '' },
      { id: 3, answer: 'B,A' },
    ],
  })
  // This web page inside the app asks the app to show the result. The app may miss the request while another page is
  // open, so the web page sends it again when the user comes back.
  const message = { title: '每日一练结果页', data: JSON.stringify({ id: 77, date: '2027-03-07' }) }
  expect(posted()).toEqual([message])
  top().run('show')
  expect(posted()).toEqual([message, message])
  await tap('提交')
  expect(sent('every/submit_action')).toHaveLength(1)
})

test('the answer to a single choice at the end hands the set in, even with unanswered questions', async () => {
  const { tap, sent } = await openQuiz([1, 1])
  await tap('题卡')
  await tap('2')
  // Question 1 is still empty, yet the set goes out without the dialog that 提交 shows in such a
  // case.
  await tap('选项A')
  expect(sent('every/submit_action')).toHaveLength(1)
})

test('if the quiz was opened from another web page, the web page shows the result itself and doesn’t ask the app', async () => {
  const answers = { 'every/submit_action': { id: 77 } }
  const { settle, tap, stack, posted } = await openQuiz([1], { insideApp: true, answers })
  push('/pages/practice/practice?type=0')
  await settle()
  await tap('选项A')
  // The first page of the stack isn't the one that hands in, so `showResult` replaces the quiz
  // with the result and keeps the page below for the way back.
  expect(stack()).toEqual([
    '/pages/practice/practice?type=0&date=2027-03-06',
    '/pages/practice/practice_end?id=77&date=2027-03-07',
  ])
  expect(posted()).toEqual([])
})

test('the link to a practice that was handed in opens its result', async () => {
  const query = 'id=15&code=qaduT&avatar=/a.png'
  const inBrowser = await openQuiz([1], { query })
  // No questions are loaded, so there is no day from the server, and the address has no date
  // either. `day()` then falls back to 0.
  expect(inBrowser.stack()).toEqual(['/pages/practice/practice_end?id=15&date=0'])
  const inApp = await openQuiz([1], { query, insideApp: true })
  expect(inApp.posted()).toEqual([{ title: '每日一练结果页', data: JSON.stringify({ id: '15', date: 0 }) }])
  expect([...inBrowser.sent('every/index'), ...inApp.sent('every/index')]).toEqual([])
})

// Type 0 is filled in only if the address has no date. With a date alone `type` stays undefined,
// which `toEqual` treats like a missing field.
test.each([
  ['', { type: '0' }],
  ['code=qaduT&avatar=/a.png&id=10001', { type: '0' }],
  ['type=1&date=2027-03-01', { type: '1', date: '2027-03-01' }],
  ['date=2027-03-01', { date: '2027-03-01' }],
])('the query "%s" of the link decides which questions are loaded', async (query, fields) => {
  const { sent } = await openQuiz([1], { query })
  expect(sent('every/index').map(request => request.fields)).toEqual([fields])
})

test('a tap on the stem shows its picture', async () => {
  const lists = [{ ...question(1), subject_img: '/upload/1.png' }]
  const { tap, root } = await openQuiz([], { answers: { 'every/index': { info: {}, lists } } })
  await tap('.stem')
  expect(root.innerHTML).toContain('"/files/upload/1.png"')
})

test('reports and stars are sent for the question on screen, and the report form doesn’t show the answer', async () => {
  // The first tap gets the new state, type 1, and the second gets a refusal. The star must then
  // stay, because the server hasn't removed it.
  const stars = [{ type: 1 }, { code: 0 }]
  const { tap, type, text, toast, sent, find, root } = await openQuiz([1, 1], {
    answers: { 'talk/exam_collect': () => stars.shift() },
  })
  await tap('题卡')
  await tap('2')
  await tap('收藏')
  expect(sent('talk/exam_collect')[0]!.fields).toEqual({ course_id: 101, chapter_id: 0, exam_id: 2 })
  await tap('收藏')
  expect(find('.van-icon-star'), 'a refusal changes nothing').toBeDefined()
  await tap('纠错')
  expect(text()).not.toContain('答案是A')
  await tap('含有错别字')
  await type('textarea', '题干')
  await tap('提交')
  expect(toast()).toBe('提交成功！')
  expect(sent('talk/exam_rectify')[0]!.fields).toEqual({
    course_id: 101,
    exam_id: 2,
    label: '含有错别字',
    content: '题干',
  })
  await tap('查看答案')
  expect(text()).toContain('正确答案 A【解析】先吸氧')
  expect(root.querySelectorAll('.stars .on')).toHaveLength(2)
  await tap('知识点：答案是A')
  expect(find('答案是A')).toBeDefined()
})

test('the daily practice leads to its plan and its offer, and the hint to follow the official account can be closed', async () => {
  // `subscribe: 0` below brings up the hint, and `index_url` is the page to which 去解锁 leads.
  const info = { index_name: '公开课', index_url: '/pages/free/free' }
  for (const [button, page] of [
    ['学习计划', '/pages/practice/plan'],
    ['去解锁', '/pages/free/free'],
  ] as const) {
    const { tap, stack, find } = await openQuiz([], {
      answers: { 'every/index': { info, lists: [question(1)] }, 'base/subscribe': { subscribe: 0 } },
    })
    expect(find('关注公众号，天天提醒你')).toBeDefined()
    await tap('.follow [aria-label=关闭]')
    expect(find('关注公众号，天天提醒你')).toBeUndefined()
    await tap(button)
    expect(stack().at(-1)).toBe(page)
  }
})
