/*
 * Sits an exam from opening the room to the result page, on fake timers and with a server played
 * by `answers`. `openRoom` opens the page with a candidate's record in storage and, if wanted,
 * answers stored earlier; it returns helpers to tap, to let time pass and to read dialogs and
 * saved answers. The first tests cover resuming, moving between questions and saving. The later
 * ones are about handing in: when replies get lost, an exam must be neither lost nor counted
 * twice. To tell a new result from an old one, those tests count the result ids up from 77.
 */
import { expect, test, vi } from 'vitest'
import { pressBack } from '@/runtime/backKey'
import { back } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { held } from '../../../tests/held'
import { emptyPages, openPage, type PageOptions } from '../../../tests/openPage'
import examDetail from './examDetail.vue'

/** Part 1 holds the questions 11, 12 and 13, part 2 the questions 21 and 22, and part 3 the typed question 31. */
const parts = [[11, 12, 13], [21, 22], [31]].map((ids, i) => ({
  id: i,
  name: `第${i + 1}部分`,
  alias_name: ['单选题', '多选题', '填空题'][i],
  remark: `说明${i + 1}`,
  exams: ids.map(id => ({
    id,
    num: id,
    name: `题干${id}`,
    type: [1, 2, 4][i],
    answer: 'A',
    option: ['A', 'B'].map(value => ({ name: value, value, text: `选项${value}` })),
  })),
}))

/**
 * The candidate's data as the login leaves them under `mock`. The test room reads them from there.
 */
const record = { number: '012345', shishi: '三', changci: '07', set: '09', name: '小林', id: '5' }

/**
 * `query` is the query of the room's link, and `cached` holds the stored answers that the server
 * sends when the room opens; null means there are none.
 */
interface Options extends PageOptions {
  query?: string
  cached?: Record<string, unknown> | null
}

/**
 * Fake timers must be on before the page opens, or its clock would run on real ones. The paper's
 * id is 905 and the link's is 5, so the saved fields show which was used. Both request families
 * get the same paper, as the query decides which one the page asks. A test's `answers` replace
 * single defaults, its other options whole ones.
 */
async function openRoom({ query = 'id=5', cached = null, answers, ...options }: Options = {}) {
  vi.useFakeTimers()
  const paper = { info: { id: 905, exam_minutes: 100 }, lists: parts }
  const page = await openPage(`/pages/examination_mock/examDetail?${query}`, {
    edition: 'web',
    storage: { mock: record },
    pages: {
      ...emptyPages,
      './pages/examination_mock/examDetail.vue': async () => ({ default: examDetail }),
    },
    answers: {
      'machine/exams': paper,
      'simulation/exams': paper,
      'cache/simulation': ({ method }: { method: string }) => (method === 'POST' ? {} : { lists: cached }),
      'machine/exam_action': { exam_id: 77 },
      'simulation/exam_action': { exam_id: 77 },
      ...answers,
    },
    ...options,
  })
  // Moves the clock, then lets the page finish what the timers set off. Checks made without the
  // second step could see an old state.
  const wait = async (ms: number) => {
    vi.advanceTimersByTime(ms)
    await page.settle()
  }
  await wait(500)
  return {
    ...page,
    wait,
    /** Taps the targets one after the other, slowly enough that none counts as a double tap. */
    async taps(...targets: string[]) {
      for (const target of targets) {
        await page.tap(target)
        await wait(500)
      }
    },
    /** The text of the dialog that is open, or an empty text if there is none. */
    notice: () =>
      [...page.root.querySelectorAll<HTMLElement>('.van-popup:not([style*="display: none"]) .notice')].at(-1)
        ?.textContent ?? '',
    // The heading of the last slide, or undefined as long as no question is shown.
    place: () => page.root.querySelector('.slide:last-child h2')?.textContent,
    // The same path also serves to read the stored answers, so only the POST requests count as
    // saved.
    saved: () =>
      page
        .sent('cache/simulation')
        .filter(({ method }) => method === 'POST')
        .map(({ fields }) => fields),
  }
}

test('a resumed exam goes on after the last answer in its open part, with the stored time and counts', async () => {
  // The figures are strings on purpose, as stored values may come back that way. `now_steper`
  // counts the parts from 0, so '1' means that part 2 was open.
  const figures = { remaining_time: '40', remaining_number: '2', now_steper: '1', number: '000123' }
  // In the first case 21 is the last answer, so the exam goes on at 22. In the second, 22 itself
  // is answered and the part has no further question, so it stays there. That case also shows that
  // the stored count is used: three answers would leave 3 of 6 open, but the page says 2. The
  // clock shows one minute less than stored, 39 for 40.
  const cases: [Record<string, unknown> | null, string, string[]][] = [
    [
      { ...figures, 11: 'A', 12: 'B', 13: 'A', 21: 'A,B' },
      '5. 题干22',
      ['考试总时间：100分钟', '39分钟', '4/6问', '000123'],
    ],
    [{ ...figures, 11: 'A', 21: 'A', 22: 'B' }, '5. 题干22', ['剩余：2问']],
    // In the next two cases, the last answered question isn't in the part that was open (`now_steper`). So the exam
    // goes on at the first question of the open part.
    [{ ...figures, 11: 'A', 12: 'B', 21: '' }, '4. 题干21', []],
    [{ ...figures, now_steper: 0, 12: 'B', 21: 'A' }, '1. 题干11', []],
    [{ ...figures, now_steper: 2, 31: '右,心' }, '6. 题干31', []],
    [{ remaining_time: 1 }, '2. 题干12', ['剩余时间：0分钟', '准考证号：未知', '当前试室：未知']],
    [null, '1. 题干11', ['99分钟', '0/6问', '当前试室：第三试室', '当前场次：第07场', '准考证号：012345']],
  ]
  for (const [cached, question, texts] of cases) {
    const { place, text, notice } = await openRoom({ cached })
    expect(place()).toBe(question)
    for (const shown of texts) expect(text()).toContain(shown)
    expect(text()).not.toContain('暂无题目')
    // The introduction to part 1 appears only in a new exam. Whoever resumes goes straight to the
    // question.
    expect(notice()).toEqual(cached ? '' : expect.stringMatching(/第1部分:单选题.*说明1/s))
  }
})

// Beginning with an empty sheet here would hide answers that do exist. A refusal whose `data` is
// null therefore counts as a failure, just like being offline, and the room opens only after a
// successful retry.
test('an exam doesn’t open while its stored answers can’t be read', async () => {
  for (const answer of ['offline', { code: 0, msg: '请稍后再试', data: null }]) {
    let isReady = false
    const { text, tap, dialog, place } = await openRoom({
      answers: { 'cache/simulation': () => (isReady ? { lists: { 11: 'A' } } : answer) },
    })
    dialog()?.answer('ok')
    expect(place()).toBeUndefined()
    expect(text()).toContain('加载失败')
    isReady = true
    await tap('加载失败，点击重试')
    expect(place()).toBe('2. 题干12')
  }
})

test('if the server refuses to send stored answers because there are none, the exam begins', async () => {
  // Unlike null, an empty list or object in a refusal says that nothing is stored.
  for (const data of [[], {}]) {
    const answers = { 'cache/simulation': { code: 0, msg: '没有缓存', data } }
    const { place, notice } = await openRoom({ answers })
    expect(place()).toBe('1. 题干11')
    expect(notice()).toContain('第1部分:单选题')
  }
})

test('a part can be left only forwards, and only with all its questions answered', async () => {
  const { tap, taps, wait, notice, place, saved, type, find, text } = await openRoom()
  // Answers the open dialog and makes sure that it is gone, so that a later check can't read an
  // old text.
  async function close(answer = '知道了') {
    await taps(answer)
    expect(notice()).toBe('')
  }
  await close()
  await taps('上一题')
  expect(notice()).toContain('题型间不可回退')
  await close()
  await taps('选项A')
  await tap('下一题')
  // It comes without the pause of `taps`, so it must not skip question 2.
  await tap('下一题') // the second tap of a double tap
  expect(place()).toBe('2. 题干12')
  await wait(500)
  // Question 12 is passed over without an answer and 13 is answered. The way into part 2 is
  // therefore still barred.
  await taps('下一题', '选项A', '下一题')
  expect(notice()).toContain('题型间不可回退')

  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView')
  await taps('知道了', '题卡')
  expect(text()).toMatch(/第1部分:单选题.*第2部分:多选题/s)
  await taps('21')
  // When the card opens, it scrolls to the number of the current question, 13. The tap on 21 is
  // refused because it lies in the next part.
  expect(scroll.mock.contexts.map(number => (number as Element).textContent)).toEqual(['13'])
  expect(notice()).toContain('题型间不可回退')
  await taps('知道了', '12')
  expect([place(), find('答题卡')]).toEqual(['2. 题干12', undefined])
  // Redrawing the screen must keep the place and the answers. The next steps continue at question
  // 12.
  renewScreen()
  await wait(0)
  await taps('选项B', '下一题')
  await tap('下一题')
  expect(notice()).toMatch(/第2部分：多选题.*说明2.*是否进入第2部分/s)
  await close('否')
  await taps('下一题')
  const count = saved().length
  await tap('是')
  // The second tap of a double tap must not go on to question 22. Entering a part also saves
  // nothing, so the count stays the same.
  await tap('是')
  expect(place()).toBe('4. 题干21')
  expect(saved()).toHaveLength(count)

  await taps('选项B', '下一题', '选项A', '上一题', '上一题')
  // Even a part answered in full can't be left backwards.
  expect(notice(), 'with all answered').toContain('题型间不可回退')
  await taps('知道了', '下一题', '下一题', '是')
  await type('.typed input', '右心')
  find('.typed input')!.dispatchEvent(new Event('blur'))
  await taps('下一题')
  expect(notice()).toContain('最后一题')
  await close()
  // `remaining_number` is 0, so the saves have followed the count through all six questions.
  expect(saved().at(-1)).toMatchObject({ exam_id: 31, answer: '右心', now_steper: 2, remaining_number: 0 })
})

test('each answer is saved together with the time left and the number of questions still open', async () => {
  const cached = { 11: 'A', 12: 'A', 13: 'A', remaining_time: 40, remaining_number: 3, now_steper: 1 }
  // A stored number of '0' counts as none, so the saved one has to come from the candidate's
  // record. The stored room 五, however, takes precedence over the record's 三.
  const { taps, wait, saved, text, root } = await openRoom({
    cached: { ...cached, number: '0', room: '五' },
  })
  // One full minute passes, which is why the answers are saved with 39 minutes left instead of 40.
  await wait(60_000)
  // In a question with several choices a tap adds an option and a second tap takes it away, in the
  // order of the taps: B, then B,A, then A, then nothing. Without an answer the question is open
  // again, so 2 goes back to 3. Progress with 2 of 6 open is 4/6, or 66.67.
  await taps('选项B', '选项A', '选项B', '选项A')
  for (const shown of ['题数：3/6问', '答题进度50.00%']) expect(text()).toContain(shown)
  expect(root.querySelector<HTMLElement>('i.bar > i')!.style.width).toBe('50%')
  expect(saved().map(({ answer, remaining_number }) => [answer, remaining_number])).toEqual([
    ['B', 2],
    ['B,A', 2],
    ['A', 2],
    ['', 3],
  ])
  // The stored answers name the room, but neither the candidate's number nor the time slot (`play`). These two come
  // from the admission record on this phone.
  expect(saved()[0]).toEqual({
    ...{ chapter_id: 905, exam_id: 21, answer: 'B', now_steper: 1 },
    ...{ number: '012345', room: '五', play: '07' },
    ...{ remaining_time: 39, remaining_number: 2, progress: '66.67' },
  })
})

test('answers that couldn’t be saved offline are sent again with the next one', async () => {
  let online = false
  const kept: unknown[] = []
  const { taps, dialog } = await openRoom({
    answers: {
      'cache/simulation': ({ method, fields }: { method: string; fields: Record<string, unknown> }) => {
        if (method !== 'POST') return { lists: null }
        if (!online) return 'offline'
        kept.push(fields.exam_id)
      },
    },
  })
  await taps('知道了', '选项A')
  dialog()!.answer('ok')
  await taps('下一题', '选项A')
  // Only the first failure interrupts the user. Later ones stay quiet, since the answers are kept
  // for another try.
  expect(dialog()).toBeUndefined()
  online = true
  await taps('下一题', '选项A')
  // Sorted, because it doesn't matter in which order the kept answers arrive, only that each one
  // arrives once.
  expect(kept.sort()).toEqual([11, 12, 13])
})

test('a hand-in is sent once; a refusal keeps all answers, and success removes everything stored', async () => {
  // Holds back the server's reply until `next` is called, so that the test can act while the
  // hand-in is under way.
  const handIn = held()
  const { tap, taps, notice, sent, saved, storage, stack, settle, loading, root } = await openRoom({
    query: 'id=5&chapter_id=6&type=1&gid=null',
    answers: { 'simulation/exam_action': handIn.answer },
  })
  await taps('知道了', '选项A', '交卷')
  expect(notice()).toContain('已作答16.67%')
  // One of six questions is answered, which makes 16.67%; the dialog lists the numbers of the five
  // open ones.
  expect(notice()).toContain('2,3,4,5,6')
  await taps('暂不交卷')
  expect(notice()).toBe('')
  await taps('交卷', '我要交卷', '取消')
  expect([notice(), sent('simulation/exam_action').length]).toEqual(['', 0])
  await taps('交卷')
  await tap('我要交卷')
  await tap('确认')
  await tap('确认')
  expect(loading()).toBe('提交中，请稍候...')
  // During the hand-in, answers can't be changed, and the page can't be left.
  await taps('选项B')
  // `true` means that the page has dealt with the back key itself. The stack shows that it stayed
  // open.
  expect(pressBack()).toBe(true)
  expect(stack()).toHaveLength(1)
  expect(saved()).toHaveLength(1)
  handIn.next({ code: 0, msg: '请稍后再试' })
  await settle()
  expect([storage.get('mock'), loading()]).toEqual([record, undefined])
  expect(root.querySelector('.options .chosen')?.textContent).toContain('选项A')
  await taps('选项B', '选项A')
  // One save from before the hand-in and two from the new taps make 3. The tap during the hand-in
  // left no trace.
  expect(saved(), 'refused: they can be changed again').toHaveLength(3)

  // The confirmation is still there after the refusal, so one tap sends the answers again.
  await tap('确认')
  handIn.next({ exam_id: 77 })
  await settle()
  // Both requests are equal: the refused one and its repetition. No full minute has gone by, yet
  // `exam_time` is 1 and not 0. Open questions are left out of `exams`.
  expect(sent('simulation/exam_action').map(({ fields }) => fields)).toEqual(
    Array(2).fill({
      ...{ id: '6', type: '1', right_num: 1, exams: [{ id: 11, answer: 'A' }], exam_time: 1 },
      ...{ username: '小林', admission_number: '012345' },
    }),
  )
  expect(storage.get('mock')).toBeUndefined()
  // Before `mock` is deleted, its data move to `mock2` together with the figures of this exam: 6
  // questions, 5 of them open.
  expect(storage.get('mock2')).toMatchObject({ number: '012345', time: 100, leftTime: 100, all: 6, left: 5 })
  expect(sent('cache/simulation_del').map(({ fields }) => fields)).toEqual([{ chapter_id: '6' }])
  expect(stack()).toEqual(['/pages/examination_mock/exam_result?exam_id=77&time=100&type=1'])
})

test('when the time is over, the exam goes on until the user hands it in, with all answers', async () => {
  const { taps, wait, notice, saved, sent, stack, text } = await openRoom({
    cached: { 11: 'A', remaining_time: 2, now_steper: 1 },
  })
  const away = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  // Ten minutes pass while the page is hidden. If they counted, the 2 remaining minutes would be
  // long over.
  await wait(600_000)
  away.mockRestore()
  expect(text(), 'the clock rests while the app is away').toContain('剩余时间：1分钟')
  await wait(60_000)
  expect(text()).toContain('剩余时间：0分钟')
  await wait(120_000)
  expect([text(), notice()]).toEqual([expect.stringContaining('剩余时间：-2分钟'), ''])
  await taps('选项B')
  // The saved time is again one more than the shown one: -1 against -2. The overrun goes on below
  // zero and isn't cut off.
  expect(saved()).toMatchObject([{ exam_id: 21, answer: 'B', remaining_time: -1 }])
  // The end of the time alone doesn't send anything.
  expect(sent('machine/exam_action')).toHaveLength(0)

  await taps('交卷', '我要交卷', '确认')
  // The answer 11 from before the resumption is handed in along with the new one. The time used is
  // 100 - (-1) = 101 minutes.
  expect(sent('machine/exam_action').map(({ fields }) => fields)).toMatchObject([
    {
      exams: [
        { id: 11, answer: 'A' },
        { id: 21, answer: 'B' },
      ],
      exam_time: 101,
    },
  ])
  expect(stack()).toEqual(['/pages/examination_mock/exam_result?exam_id=77&time=-1'])
})

// Each kind of exam has its own request that tells the latest `exam_id`. After a hand-in without a
// reply, the page has to ask the right one.
test.each([
  ['id=5', 'machine/subject', 'machine/exam_action'],
  ['id=5&chapter_id=6&type=1', 'simulation/info', 'simulation/exam_action'],
  ['id=5&gid=8&type=1', 'examination/exam', 'simulation/exam_action'],
  ['id=5&tid=9&type=1', 'examination/middle_exam', 'simulation/exam_action'],
])('%s: a hand-in opens its result, even if it got no answer', async (query, cover, action) => {
  let exam_id = ''
  const { taps, dialog, stack, toast } = await openRoom({
    query,
    answers: {
      [cover]: () => ({ info: { exam_id } }),
      [action]: () => {
        // A second hand-in would end up here and show this message. The missing toast proves that
        // the page looked for the result instead of sending again.
        if (exam_id) return { code: 0, msg: '考试次数已用完' }
        exam_id = '78'
        return 'offline'
      },
    },
  })
  await taps('知道了', '选项A', '交卷', '我要交卷', '确认')
  expect([stack().at(-1)?.includes('exam_id=78'), toast(), dialog()]).toEqual([true, undefined, undefined])
})

// Before the first hand-in the latest result is 77. If the server names another one at the next
// tap, the first hand-in has arrived and nothing is sent again. If it still names 77, or can't
// tell, the answers are sent a second time.
test.each([
  ['arrived, and the server says so at the next tap', { arrives: true, cover: 'good' }, 1, 78],
  ['arrived, but the server can’t be asked', { arrives: true, cover: 'offline' }, 2, 79],
  ['arrived, but the server doesn’t say so', { arrives: true, cover: 'silent' }, 2, 79],
  ['got lost, and the server has only an earlier result', { arrives: false, cover: 'good' }, 2, 78],
])('a second hand-in opens the result; the first one %s', async (_, { arrives, cover }, posts, exam_id) => {
  let line = 'good'
  let last = 77
  const { taps, wait, dialog, sent, stack } = await openRoom({
    answers: {
      'machine/subject': () =>
        line === 'silent' ? new Promise(() => {}) : line === 'good' ? { info: { exam_id: last } } : 'offline',
      'machine/exam_action': () => {
        // The request being answered is already in the list, so a length of 1 means the first
        // hand-in.
        const isFirst = sent('machine/exam_action').length === 1
        if (!isFirst || arrives) last++
        if (isFirst) line = 'offline'
        return isFirst ? 'offline' : { exam_id: last }
      },
    },
  })
  await taps('知道了', '选项A', '交卷', '我要交卷', '确认')
  dialog()!.answer('ok')
  line = cover
  await taps('确认')
  await wait(5000)
  expect(sent('machine/exam_action')).toHaveLength(posts)
  expect(stack()).toEqual([`/pages/examination_mock/exam_result?exam_id=${exam_id}&time=100`])
})

// The second try is refused because the first one counted, while the result can't be looked up
// yet. The page must still remember that a result may exist, so that the third try finds 78.
test('if the server’s reply to the only allowed hand-in was lost, a later try still finds the result', async () => {
  let isKnown = true
  let exam_id = 0
  const { taps, dialog, stack, toast } = await openRoom({
    answers: {
      'machine/subject': () => (isKnown ? { info: { exam_id } } : 'offline'),
      'machine/exam_action': () => {
        if (exam_id) return { code: 0, msg: '考试次数已用完' }
        exam_id = 78
        isKnown = false
        return 'offline'
      },
    },
  })
  await taps('知道了', '选项A', '交卷', '我要交卷', '确认')
  dialog()!.answer('ok')
  await taps('确认')
  expect(toast()).toBe('考试次数已用完')
  isKnown = true
  await taps('确认')
  expect(stack()).toEqual(['/pages/examination_mock/exam_result?exam_id=78&time=100'])
})

// What was handed in has to outlast leaving the room. Only if the answers are the same may the
// page take result 78 for theirs; with one more answer it must send them, which yields 79.
test.each([
  ['the same answers again finds their result', [], 1],
  ['more answers hands them in', ['选项A'], 2],
])('if the server’s reply to a hand-in was lost, a user who returns with %s', async (_, more, posts) => {
  let last = 77
  let line = 'good'
  const answers = {
    'machine/subject': () => (line === 'good' ? { info: { exam_id: last } } : 'offline'),
    'machine/exam_action': () => {
      last++
      if (last > 78) return { exam_id: last }
      line = 'offline'
      return 'offline'
    },
  }
  const handsIn = ['交卷', '我要交卷', '确认']
  const room = await openRoom({ answers })
  await room.taps('知道了', '选项A', ...handsIn)
  expect([room.dialog()?.title, last]).toEqual(['出错啦！', 78])

  line = 'good'
  const again = await openRoom({ answers, cached: { 11: 'A' } })
  await again.taps(...more, ...handsIn)
  expect([last - 77, again.stack()]).toEqual([
    posts,
    [`/pages/examination_mock/exam_result?exam_id=${last}&time=100`],
  ])

  // Nothing is stored on the server now, so the same answer belongs to a new exam and must be
  // sent, although it equals the one handed in before.
  const next = await openRoom({ answers })
  await next.taps('知道了', '选项A', ...handsIn)
  expect(last - 77, 'the next exam is another one').toBe(posts + 1)
})

test('answers that couldn’t be deleted after the hand-in are not handed in a second time', async () => {
  let last = 77
  // The three rounds build on each other. The first hand-in yields 78, but its answers stay on the
  // server; the second round finds them and must open 78 again without sending. After the deletion
  // has worked, a new exam with the same answer yields 79.
  for (const [cached, deletion, exam_id] of [
    [null, 'offline', 78],
    [{ 11: 'A' }, {}, 78],
    [null, {}, 79],
  ] as const) {
    const { taps, wait, stack } = await openRoom({
      cached,
      answers: {
        'machine/subject': () => ({ info: { exam_id: last } }),
        'machine/exam_action': () => ({ exam_id: ++last }),
        'cache/simulation_del': deletion,
      },
    })
    // Only a new exam begins with the introduction and without an answer.
    if (!cached) await taps('知道了', '选项A')
    await taps('交卷', '我要交卷', '确认')
    await wait(5000)
    expect(stack()).toEqual([`/pages/examination_mock/exam_result?exam_id=${exam_id}&time=100`])
  }
})

test('each kind of exam has its own result page, which opens only if the user hasn’t left the exam room', async () => {
  // A `gid` takes precedence over a `tid`, but a `gid` of 0 counts as none, so the second link
  // leads to the result page for `tid`.
  const cases = [
    ['id=5&gid=8&tid=9&type=1', '/pages/subscribe/exam_result?exam_id=77&gid=8'],
    ['id=5&gid=0&tid=9&type=1', '/pages/subscribe/exam_result2?exam_id=77&tid=9'],
    ['id=5', '/pages/examination_mock/exam_result?exam_id=77&time=100'],
  ]
  for (const [query, result] of cases) {
    const { taps, stack } = await openRoom({ query })
    await taps('知道了', '交卷', '我要交卷', '确认')
    expect(stack()).toEqual([result])
  }

  const { taps, stack, storage, sent } = await openRoom({
    answers: {
      'machine/exam_action': () => {
        // The user leaves the room while the hand-in is under way. The result must not open on top
        // of another page, but the candidate's record and the stored answers still have to be
        // deleted.
        back()
        return { exam_id: 77 }
      },
    },
  })
  await taps('知道了', '交卷', '我要交卷', '确认')
  expect(stack()).toEqual(['/pages/index/index'])
  expect(storage.get('mock')).toBeUndefined()
  expect(sent('cache/simulation_del')).toHaveLength(1)
})
