/*
 * Drives the practice page through answering, saving, handing in and restarting, with special
 * weight on answers that arrive late or in an unexpected order. `open` mounts the page with three
 * questions, and `held` keeps a request waiting until the test releases it. `openShared` adds a
 * record of saved answers that the test can change like a second device, after which `renewScreen`
 * makes the page look for news. The checks read the screen, the page stack and the fields of the
 * sent requests.
 */
import { expect, test, vi } from 'vitest'
import { back, push, replace } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { held } from '../../../tests/held'
import { openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'

/**
 * `type` 1 takes a single option, 2 several options that are confirmed together, and 4 a typed
 * text. The right answer of a question with several options is joined by commas, as in 'A,B'.
 */
const question = (id: number, type: number, answer: string) => ({
  id,
  name: `第${id}题的题干`,
  type,
  answer,
  analyze: '',
  star: 0,
  collect_status: 0,
  option: ['A', 'B', 'C'].map(name => ({ name, value: name, text: `选项${name}` })),
})

/**
 * The ids in the address, 101 and 5, differ from those in the answer, 1101 and 705, so the checks
 * can tell which of them a request carries. The questions are built anew for each request, so
 * nothing that a page does to them reaches the next load.
 */
const open = (answers: PageOptions['answers'] = {}) =>
  openPage('/pages/vip-subject/detail?course_id=101&chapter_id=5', {
    edition: 'web',
    answers: {
      'exam/exams': () => ({
        info: { id: 1101, chapter_id: 705, top_name: '护士资格题库', doubt_status: 1 },
        lists: [question(11, 1, 'A'), question(12, 2, 'A,B'), question(13, 4, 'C')],
      }),
      'cache/practice': { lists: null },
      ...answers,
    },
  })

test('a practice is handed in once, however often one taps, and again after a refusal', async () => {
  let refuse = () => {}
  const { tap, type, find, toast, sent, stack, text, settle, root } = await open({
    'exam/practise_action': () =>
      new Promise(answer => (refuse = () => answer({ code: 0, msg: '请稍后再试' }))),
    'exam/practise_fruit': { code: 0 },
  })
  expect(sent('cache/practice')[0]!.fields).toEqual({ chapter_id: '705' })
  expect(text()).toContain('护士资格题库')
  await tap('提交')
  expect(toast()).toBe('请至少做完一题')

  await tap('选项A')
  expect(text()).toContain('正确答案 A')
  // Choosing an option of a single-choice question settles it at once: the solution appears and
  // the other options can't be chosen any more.
  expect(find('选项B')!.closest('button')!.disabled, 'too late').toBe(true)
  await tap('题卡')
  await tap('2')
  await tap('确定')
  // With several options nothing counts until it is confirmed, and confirming without a choice is
  // refused.
  expect(toast()).toBe('请先选择选项')
  await tap('选项B')
  await tap('选项A')
  await tap('确定')
  expect(text()).toContain('正确答案 A,B')
  // The options are saved in the order in which they were tapped, B before A, while the solution
  // above is shown as 'A,B'.
  expect(sent('cache/practice').at(-1)!.fields).toEqual({ chapter_id: 705, exam_id: 12, answer: 'B,A' })
  await tap('题卡')
  const marks = [...root.querySelectorAll('.numbers [role=img]')]
  // Question 2 already has an answer but is the one on screen, and that mark takes precedence over
  // the one for answered questions.
  expect(marks.map(mark => mark.getAttribute('aria-label'))).toEqual(['已答', '在答', '未答'])
  await tap('3')
  await type('.typed input', '左心')
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView')
  await tap('题卡')
  // `contexts[0]` is the element on which the first call was made, so this shows which number was
  // scrolled to and not just that something was.
  expect(scroll.mock.contexts[0], 'of many numbers, the card shows this one').toHaveProperty(
    'textContent',
    '3',
  )
  await tap('2')
  // Typed text has no button of its own that confirms it; it must be saved by the time another
  // question opens.
  expect(sent('cache/practice').at(-1)!.fields).toEqual({ chapter_id: 705, exam_id: 13, answer: '左心' })

  const button = find('提交')!
  // The clicks follow one another without a pause, so the page can't render a disabled button in
  // between. Only a check made at the moment of the click keeps it to one request.
  for (let i = 0; i < 5; i++) button.click()
  await settle()
  const handIns = sent('exam/practise_action')
  const exams = [
    { id: 11, answer: 'A' },
    { id: 12, answer: 'B,A' },
    { id: 13, answer: '左心' },
  ]
  // One request for five clicks. It carries the chapter id of the address, '5', whereas the saved
  // answers belong to 705.
  expect(handIns.map(({ fields }) => fields)).toEqual([{ chapter_id: '5', right_num: 1, exams }])

  // A refusal must leave everything in place: the page stays open, the saved answers aren't
  // deleted, and the button works again.
  refuse()
  await settle()
  expect(stack()).toEqual(['/pages/vip-subject/detail?course_id=101&chapter_id=5'])
  expect(sent('cache/practice_del'), 'its answers stay').toEqual([])
  await tap('提交')
  expect(sent('exam/practise_action')).toHaveLength(2)
})

test('the right answer shows at once only if the user answered the question before', async () => {
  const set = { info: { chapter_id: 705 }, lists: [question(11, 1, 'A')] }
  // The saved answers are keyed by question id, and null means that there are none. With { 11: 'B'
  // } the solution is there from the start; with null it must wait for a tap.
  for (const lists of [null, { 11: 'B' }]) {
    const { text, tap } = await open({ 'exam/exams': set, 'cache/practice': { lists } })
    expect(text().includes('正确答案')).toBe(!!lists)
    if (!lists) await tap('选项B')
    expect(text()).toContain('正确答案 A')
    // The course data here has no `doubt_status`, unlike that in `open`, so the part about the
    // teacher must be missing.
    expect(text(), 'only some courses have it').not.toContain('老师答疑')
  }
})

test('answers of a practice that was handed in do not come back in the next one, even if they were saved late', async () => {
  const saving = held()
  let lists: Record<string, string> | null = null
  const { tap, type, text, settle, sent } = await open({
    'cache/practice': async ({ method, fields }: SentRequest) => {
      // Loading is answered at once from the current record. Only saving is held back, and it
      // changes the record at its release, like a write that reaches the server late.
      if (method !== 'POST') return { lists }
      await saving.answer()
      lists = { ...lists, [fields.exam_id]: fields.answer }
    },
    'cache/practice_del': () => {
      lists = null
    },
    'exam/practise_action': { practise_id: 8 },
    'exam/practise_fruit': { info: { course_id: 101, chapter_id: 5, score: 0 }, lists: [] },
  })
  await tap('选项A')
  await tap('题卡')
  await tap('3')
  await type('.typed input', '左心')
  await tap('提交')
  await settle()
  await tap('重做一遍')
  // The new round begins at the first question, although the last one ended at the third.
  expect(text()).toContain('1 / 3')
  await tap('选项B')
  // A save from the first round is released only now. If the answers were deleted just once, at
  // the hand-in, a save that lands afterwards would bring an old answer into the new round.
  saving.next({})
  await settle()
  expect(sent('cache/practice_del')).toHaveLength(2)
  saving.next({})
  await settle()
  // Neither 'A' nor '左心' from the first round has survived, and the deletions have not taken the
  // new 'B' with them.
  expect(lists).toEqual({ 11: 'B' })
})

test('if the user leaves during a hand-in, the saved answers are deleted, unless the same set is open again', async () => {
  const handIn = held()
  const { tap, settle, sent, stack } = await open({ 'exam/practise_action': handIn.answer })
  const [url] = stack()
  // Starts a hand-in, moves through the given pages while it is pending, and then lets it succeed.
  // It returns the number of deletions sent so far, which adds up over the calls.
  async function handInAndOpen(...next: string[]) {
    await tap('选项A')
    await tap('提交')
    for (const page of next) {
      replace(page)
      await settle()
    }
    handIn.next({ practise_id: 8 })
    await settle()
    return sent('cache/practice_del').length
  }
  // With the same set open again, a deletion could remove answers that were just given in it. That
  // holds for a direct return as well as for one by way of another page; only if the user ends up
  // elsewhere is the deletion sent.
  expect(await handInAndOpen(url!)).toBe(0)
  expect(await handInAndOpen(url!, '/pages/me/help_center', url!)).toBe(0)
  expect(await handInAndOpen('/pages/me/help_center')).toBe(1)
})

/** Opens a practice whose answers are saved in `lists`, where another device saves its answers, too. */
async function openShared(lists: Record<string, string>, answers: PageOptions['answers'] = {}) {
  // Five questions with the ids 11 to 15, so number 3 on the card is question 13, the only one
  // with a text field.
  const set = {
    info: { chapter_id: 705 },
    lists: [11, 12, 13, 14, 15].map(id => question(id, id === 13 ? 4 : 1, 'A')),
  }
  const page = await open({
    'exam/exams': set,
    'cache/practice': ({ method, fields }: SentRequest) => {
      if (method === 'POST') lists[fields.exam_id] = fields.answer
      // Hands out a copy, so that the page sees a change to `lists` only after it has asked again.
      return { lists: { ...lists } }
    },
    ...answers,
  })
  return { ...page, set }
}

test('a user who comes back from another device finds the answers of both, and stays at the same question', async () => {
  const lists: Record<string, string> = {}
  const late = held()
  const { set, tap, type, text, find, settle, sent } = await openShared(lists, {
    'exam/exams': late.answer,
    'exam/practise_action': () => new Promise(() => {}),
  })
  // Returns how often the questions have been requested in all, which tells whether coming back
  // caused another load.
  const comeBack = async () => {
    renewScreen()
    await settle()
    return sent('exam/exams').length
  }
  // The first load is still pending, so coming back must not start a second one beside it.
  expect(await comeBack(), 'it is still loading').toBe(1)
  late.next(set)
  await settle()
  await tap('选项A')
  const shown = find('.slide')
  expect(await comeBack()).toBe(2)
  late.next(set)
  await settle()
  // Compares the element itself: if nothing has changed, the slide must not be built again.
  expect(find('.slide'), 'no new answers').toBe(shown)

  // The other device has answered 12, 13 and 14. While that news is still under way, the user
  // answers 15 and types another text for 13.
  Object.assign(lists, { 12: 'B', 13: '右心', 14: 'C' })
  expect(await comeBack()).toBe(3)
  await tap('题卡')
  await tap('5')
  await tap('选项B')
  await tap('题卡')
  await tap('3')
  await type('.typed input', '左心')
  late.next(set)
  await settle()
  // The load ends while the third question is open, and the position must not jump.
  expect(text()).toContain('3 / 5')
  await tap('提交')
  // The two sets of answers are merged. For 13 the user's '左心' wins over the '右心' that arrived
  // later, while 12 and 14 are taken over from the other device.
  expect(sent('exam/practise_action')[0]!.fields.exams).toEqual([
    { id: 11, answer: 'A' },
    { id: 12, answer: 'B' },
    { id: 13, answer: '左心' },
    { id: 14, answer: 'C' },
    { id: 15, answer: 'B' },
  ])
  // During a hand-in the answers are already on their way, so coming back must not load and merge
  // them again.
  expect(await comeBack(), 'it is being handed in').toBe(3)
})

test('a solution that is on screen stays there when answers come from another device', async () => {
  const lists: Record<string, string> = {}
  const { tap, text, settle } = await openShared(lists)
  await tap('查看答案')
  // First another question gets an answer, and the solution that was opened without answering must
  // remain. Then the shown question itself gets a 'B'; as 'A' is right, it must now count as
  // wrong.
  for (const [id, shown] of [
    [12, '正确答案'],
    [11, '回答错误'],
  ] as const) {
    lists[id] = 'B'
    renewScreen()
    await settle()
    expect(text()).toContain(shown)
  }
})

test('answers from another device leave the open text field, revealed solutions and refused answers alone', async () => {
  const lists: Record<string, string> = {}
  // Each save is refused, so the server's record never contains the user's own answers. They have
  // to survive in the page alone.
  const { tap, text, find, settle, sent } = await openShared(lists, {
    'cache/practice': ({ method }: SentRequest) => (method === 'POST' ? { code: 0 } : { lists }),
    'exam/practise_action': () => new Promise(() => {}),
  })
  const turnTo = async (number: string) => {
    await tap('题卡')
    await tap(number)
  }
  await tap('查看答案')
  await turnTo('2')
  await tap('选项C')
  await turnTo('3')
  const field = find('.typed input')!
  // The field has the focus but no text yet, so the answer from the other device may fill it. It
  // must do so in the same element, or the user would lose the focus while typing.
  field.focus()
  Object.assign(lists, { 13: '左心', 14: 'C' })
  renewScreen()
  await settle()
  expect(document.activeElement).toBe(field)
  expect(field).toHaveProperty('value', '左心')
  await turnTo('1')
  expect(text()).toContain('正确答案')
  await tap('提交')
  // The refused 'C' is handed in nonetheless. Question 11 is missing because its solution was only
  // revealed, which does not count as an answer.
  expect(sent('exam/practise_action')[0]!.fields.exams).toEqual([
    { id: 12, answer: 'C' },
    { id: 13, answer: '左心' },
    { id: 14, answer: 'C' },
  ])
})

test('questions that the user has bought and answered on another device are added to the open practice', async () => {
  const lists: Record<string, string> = {}
  let isBought = false
  const { text, settle } = await openShared(lists, {
    'exam/exams': () => ({
      info: { chapter_id: 705 },
      lists: [11, 12, 13].slice(0, isBought ? 3 : 1).map(id => question(id, 1, 'A')),
    }),
  })
  expect(text()).toContain('1 / 1')
  isBought = true
  lists[12] = 'A'
  renewScreen()
  await settle()
  expect(text()).toContain('1 / 3')
})

test('a typed answer that the user has just deleted does not come back with answers from another device', async () => {
  const lists: Record<string, string> = { 13: '左心' }
  const { tap, type, find, settle } = await openShared(lists)
  await tap('题卡')
  await tap('3')
  expect(find('.typed input')).toHaveProperty('value', '左心')
  // An emptied field is the user's latest decision on this question, even though the page was
  // loaded with '左心'.
  await type('.typed input', '')
  Object.assign(lists, { 11: 'A', 12: 'B' })
  renewScreen()
  await settle()
  expect(find('.typed input')).toHaveProperty('value', '')
  await tap('题卡')
  // Only 11 and 12 count as answered. The emptied question 13 is the one on screen and has its own
  // mark.
  expect(find('.numbers')!.querySelectorAll('[aria-label=已答]')).toHaveLength(2)
})

test('if the practice was handed in on another device, it can still be started over', async () => {
  const { tap, text, settle } = await openShared(
    {},
    { 'cache/practice': { lists: null }, 'cache/practice_del': {} },
  )
  await tap('选项A')
  renewScreen()
  await settle()
  // The server has no saved answers any more, but what the user sees must not vanish by itself. It
  // goes only with the restart below.
  expect(text()).toContain('正确答案')
  await tap('重头做题')
  await tap('确定')
  expect(text()).not.toContain('正确答案')
})

test('answers that the end of "背题模式" has removed come back only when the practice is opened again', async () => {
  const { tap, text, settle } = await openShared({ 11: 'B', 12: 'B' })
  // Switched on and off again at once. This clears the page of answers, and the ones still saved
  // on the server must not return through the refresh.
  await tap('[role=switch]')
  await tap('[role=switch]')
  renewScreen()
  await settle()
  expect(text()).not.toContain('正确答案')
})

test('"背题模式" fills in the right answers to unanswered questions, and they are handed in like the user’s own', async () => {
  const { tap, sent, stack, toast } = await open({ 'exam/practise_action': { practise_id: 8 } })
  await tap('选项B')
  await tap('[role=switch]')
  expect(toast()).toBe('已开启背题模式')
  await tap('提交')
  // The wrong 'B' given before stays, and only 12 and 13 are filled in with their right answers,
  // so all three are handed in.
  expect(sent('exam/practise_action')[0]!.fields.exams).toEqual([
    { id: 11, answer: 'B' },
    { id: 12, answer: 'A,B' },
    { id: 13, answer: 'C' },
  ])
  // The practice is replaced by its result, so going back doesn't lead into a practice that is
  // over. No full second has passed, hence the time.
  expect(stack()).toEqual(['/pages/vip-subject/result?practise_id=8&time=00:00:00'])
})

test('a tap on a question that "背题模式" has filled in begins a new answer', async () => {
  const { tap, sent } = await open()
  await tap('[role=switch]')
  await tap('题卡')
  await tap('2')
  // The filled-in question shows its solution, which is folded away before the options are tapped.
  await tap('收起答案')
  await tap('选项C')
  await tap('选项B')
  // The filled-in 'A,B' is dropped at the first tap. If the taps were added to it or switched its
  // options off, the result would not be 'C,B'.
  expect(sent('cache/practice').at(-1)!.fields.answer).toBe('C,B')
})

test('a practice can be restarted only once it is loaded, and a late answer does not undo new answers', async () => {
  const load = held()
  const set = () => ({ info: { chapter_id: 705 }, lists: [question(11, 1, 'A'), question(12, 1, 'A')] })
  const { tap, find, text, settle } = await open({
    'exam/exams': load.answer,
    'cache/practice_del': {},
  })
  // Before the questions are there, nothing can be restarted, so the button is missing.
  expect(find('重头做题')).toBeUndefined()
  load.next(set())
  await settle()
  await tap('选项B')
  await tap('重头做题')
  await tap('确定')
  // The restart has asked for the questions again, and this answer is given before they arrive.
  // Their arrival must not reset it.
  await tap('选项A')
  load.next(set())
  await settle()
  expect(text()).toContain('正确答案')
})

test('a hand-in leads to its result once the page is on top again, and a lost result can be asked for anew', async () => {
  const handIn = held()
  const { tap, toast, stack, settle } = await open({
    'exam/practise_action': handIn.answer,
  })
  await tap('选项A')
  await tap('提交')
  // An answer without a result gives no id with which to open the result page, so the page asks
  // for another hand-in and has to allow it.
  handIn.next(null)
  await settle()
  expect(toast()).toBe('没有收到成绩，请重新提交')
  await tap('提交')
  push('/pages/personal/personal?id=5')
  await settle()
  handIn.next({ practise_id: 8 })
  await settle()
  // The result has arrived, but the user is on another page. Opening it now would pull that page
  // away, so it waits until the practice is on top again.
  expect(stack()).toHaveLength(2)
  back()
  await settle()
  expect(stack()).toEqual(['/pages/vip-subject/result?practise_id=8&time=00:00:00'])
})

test('the sound of a question stops when another question or another page opens', async () => {
  const pause = vi.fn()
  vi.stubGlobal(
    'Audio',
    class {
      play = async () => {}
      /**
       * All players share one spy, so its count covers each sound that the page creates.
       */
      pause = pause
    },
  )
  const lists = [1, 2].map(id => ({ ...question(id, 1, 'A'), iv_type: '2', img_video: '/a.mp3' }))
  const { tap, settle } = await open({ 'exam/exams': { info: { chapter_id: 705 }, lists } })
  await tap('查看音频')
  await tap('题卡')
  await tap('2')
  // The first sound stops when the question changes. The second one below stops when another page
  // covers the practice, although the practice stays on the stack.
  expect(pause).toHaveBeenCalledOnce()
  await tap('查看音频')
  push('/pages/me/help_center')
  await settle()
  expect(pause).toHaveBeenCalledTimes(2)
})

test('if a question to the teacher is refused, its text stays', async () => {
  const { tap, type, sent, find, toast, top, settle } = await open({
    'doubt/question': { code: 0, msg: '请稍后再试' },
  })
  await tap('选项A')
  const button = find('向老师提问')!
  await tap('向老师提问')
  await type('textarea', '为什么选A？')
  await tap('提交')
  // The ids come from the loaded set, 1101 and 705, and not from the address with its 101 and 5.
  expect(sent('doubt/question')[0]!.fields).toEqual({
    course_id: 1101,
    node_id: 705,
    exam_id: 11,
    question: '为什么选A？',
  })
  expect(toast()).toBe('请稍后再试')
  expect(find('textarea')).toHaveProperty('value', '为什么选A？')
  await tap('[aria-label=关闭]')
  // Uses the button found before the form was opened, so the form must be reachable again from the
  // same element after a refusal.
  button.click()
  await settle()
  expect(top().presses, 'the form opens again').toBe(1)
})

test('stars, notes, reports and the teacher belong to the question on screen, however late an answer comes', async () => {
  const teacher = held()
  const { tap, type, text, sent, settle, root, stack, top } = await open({
    'doubt/exam': teacher.answer,
    'doubt/question': {},
    'talk/exam_collect': { type: 1 },
  })
  await tap('题卡')
  await tap('2')
  expect(top().presses, 'the card is closed').toBe(0)
  expect(text()).toContain('多选')
  expect(sent('doubt/exam').at(-1)!.fields).toEqual({ exam_id: '12', node_id: '705' })
  await tap('笔记')
  await type('[placeholder*=笔记]', '记住了')
  await tap('发送')
  // Answers the second request, the one for question 12, before the other. The text that comes
  // later must not replace it while question 12 is on screen.
  teacher.waiting[1]!({ info: { explain: '先止血', explain_image: '/b.png', explain_video: '/c.mp4' } })
  teacher.next({ info: { explain: '先吸氧' } })
  await settle()
  expect(text(), 'who writes a note sees the answer').toContain('先止血')

  await tap('纠错')
  await tap('解析')
  await type('[placeholder*=错误]', '少一句')
  await tap('提交')
  await tap('向老师提问')
  await type('[placeholder*=疑问]', '为什么？')
  await tap('提交')
  expect(text()).toContain('为什么？')
  await tap('.notes')
  await tap('收藏')
  const paths = [
    'doubt/question',
    'talk/exam_comment',
    'talk/exam_collect',
    'talk/comment_action',
    'talk/exam_rectify',
  ]
  // Question 11 was on screen first, so a page that kept the old id would send 11. A request that
  // was not sent at all shows up as undefined.
  expect(paths.map(path => sent(path)[0]?.fields.exam_id)).toEqual([12, '12', 12, 12, 12])
  await tap('答疑图片')
  expect(root.innerHTML).toContain('"/b.png"')
  await tap('答疑视频')
  expect(root.querySelector('video')!.getAttribute('src')).toBe('/c.mp4')
  // The position in the list is the type in the address: 0 for the first button and 1 for the
  // second. In this loop `type` is that number and hides the function that types text.
  for (const [type, button] of ['我的答疑', '答疑题库'].entries()) {
    await tap(button)
    expect(stack().at(-1)).toBe(`/pages/answerQuestion/index?type=${type}`)
    back()
    await settle()
  }
})

test('a restart clears all answers, even if the questions can’t be loaded again', async () => {
  let online = true
  const lists = [question(11, 1, 'A'), question(12, 1, 'A')]
  const { tap, text, dialog, sent, toast } = await open({
    'exam/exams': () => (online ? { info: { chapter_id: 705 }, lists } : 'offline'),
    'cache/practice_del': {},
  })
  await tap('选项A')
  await tap('重头做题')
  await tap('取消')
  // Cancelling must not delete anything on the server.
  expect(sent('cache/practice_del')).toEqual([])
  online = false
  await tap('重头做题')
  await tap('确定')
  expect(sent('cache/practice_del')[0]!.fields).toEqual({ chapter_id: 705 })
  dialog()!.answer('ok')
  // The answers are gone even though the new load has failed, and the attempt to hand in confirms
  // that none is left behind the screen.
  expect(text()).not.toContain('正确答案')
  await tap('提交')
  expect(toast()).toBe('请至少做完一题')
})

// A failed load says nothing about whether answers are saved, so a restart deletes them to be
// sure. Code 401 marks a guest, for whom no deletion is sent.
test.each([
  [
    'deletes the answers saved on the server, even if they couldn’t be loaded',
    { code: 0, msg: '请稍后再试' },
    1,
  ],
  ['deletes nothing on the server for a guest', { code: 401 }, 0],
])('a practice that is begun anew %s', async (_, cache, deletions) => {
  const { tap, sent } = await open({ 'cache/practice': cache, 'cache/practice_del': {} })
  await tap('重头做题')
  await tap('确定')
  expect(sent('cache/practice_del')).toHaveLength(deletions)
})

test('a practice restarts even if the server never confirms that an answer was saved', async () => {
  vi.useFakeTimers()
  const { tap, text, settle } = await open({
    'cache/practice': ({ method }: { method: string }) =>
      method === 'POST' ? new Promise(() => {}) : { lists: null },
    'cache/practice_del': {},
  })
  await tap('选项A')
  expect(text()).toContain('正确答案')
  await tap('重头做题')
  await tap('确定')
  // Moves the clock past the time for which a restart waits for a save. After that it must go on
  // by itself.
  vi.advanceTimersByTime(2000)
  await settle()
  expect(text()).not.toContain('正确答案')
})
