/*
 * Walks through lists of recorded questions as a user would, by swiping, answering and deleting.
 * `recordServer` shortens its list as questions are solved or removed, while the page loads that
 * list in portions of ten, so the tests check that no question is skipped or repeated when
 * positions shift. `openList` opens the list on top of the overview and returns helpers that drive
 * the page under fake timers. Other tests delay, refuse or lose answers, and check what is shared.
 */
import { expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()
const hub = '/pages/record/record'

/**
 * A stand-in for the server's lists of questions. A question leaves its list when the user deletes it, takes away its
 * star, or answers it right in a request with `status` 1. The questions behind it then move up.
 */
function recordServer(length: number, type = 1) {
  // Question n has the `exam_id` n, the `id` 499 + n and the number n in its name. Question 3, for
  // example, is 502 in its list. The full stop after the number lets `question` find it in the
  // page's text.
  let lists = Array.from({ length }, (_, i) => ({
    id: 500 + i,
    exam_id: 1 + i,
    course_id: 101,
    chapter_id: 5,
    name: `题干${i + 1}。`,
    type,
    answer: 'A',
    star: 0,
    collect_status: 1,
    option: ['A', 'B'].map(name => ({ name, value: name, text: `选项${name}` })),
  }))
  const drop = (id: unknown) => {
    lists = lists.filter(entry => entry.id !== id)
  }
  // Pages are cut from the list as it is now. Once questions 1 to 9 are solved, question 10 is
  // first, and page 2 starts with question 20. A client that simply asked for page 2 would then
  // miss questions 11 to 19.
  const read = ({ fields: { page } }: SentRequest) => ({
    lists: lists.slice(10 * (page - 1), 10 * page),
    more: lists.length > 10 * page,
    total_num: lists.length,
  })
  return {
    'record/wrong_exams': read,
    'record/collect_exams': read,
    'talk/exam_collect': ({ fields: { exam_id } }: SentRequest) => {
      // This request names the question by its `exam_id`, whereas `drop` needs the `id`.
      drop(499 + exam_id)
      return { type: 0 }
    },
    'record/wrong_action': ({ fields: { id, answer, status } }: SentRequest) =>
      status === 1 && answer === 'A' && drop(id),
    'record/wrong_del': ({ fields: { id } }: SentRequest) => drop(id),
  }
}

async function openList(answers: PageOptions['answers'], showType = 0, answerType = 1) {
  // The timers have to be faked before the page opens, so that the page's own delays run only when
  // `wait` moves the clock.
  vi.useFakeTimers()
  const opened = await openPage(hub, {
    edition: 'web',
    answers: {
      'record/index': { years: [2026], lists: [], tops: [] },
      'talk/exam_comment': { total: 0, total_page: 1, lists: [] },
      ...answers,
    },
  })
  // `showType` chooses the list: 0 for wrong questions, 1 for notes, 2 for the collection. With
  // `answerType` 2 the answers are shown at once. The overview lies beneath, so leaving the list
  // has somewhere to lead.
  push(
    `./detail?course_id=101&chapter_id=5&showType=${showType}&answerType=${answerType}&year=2026&title=第5章`,
  )
  await opened.settle()
  const { root, settle, text, tap, dialog } = opened
  const wait = async (ms: number) => {
    vi.advanceTimersByTime(ms)
    await settle()
  }
  return {
    ...opened,
    wait,
    // The number in the question's name, or NaN if no such name is on the page.
    question: () => Number(text().match(/题干(\d+)。/)?.[1]),
    place: () => root.querySelector('.place')?.textContent,
    async swipe() {
      const pager = root.querySelector<HTMLElement>('.pager')!
      // Supplies an empty method where the test's DOM has no pointer capture, so that the pager
      // can call it.
      pager.setPointerCapture ??= () => {}
      // The pointer moves 200 pixels to the left, which leads to the next question. The waits
      // afterwards let the movement finish before the test reads the page.
      for (const [type, clientX] of [
        ['pointerdown', 300],
        ['pointermove', 200],
        ['pointerup', 100],
      ] as const)
        pager.dispatchEvent(new PointerEvent(type, { clientX, isPrimary: true, bubbles: true }))
      await wait(300)
      await wait(400)
    },
    async remove() {
      await tap('删除')
      dialog()!.answer('ok')
      await settle()
    },
  }
}

// Each function turns a question's number into the action for it. In the last row the remainder of
// a division by 5 chooses: 0 fails, 1 and 3 solve, 2 removes. A remainder of 4 finds no entry, so
// the question is only swiped past.
test.each<[string, (n: number) => string | undefined]>([
  ['none leaves it', () => ''],
  ['nine of ten are solved', n => (n % 10 ? 'solve' : '')],
  ['some are removed', n => (n % 5 === 2 ? 'remove' : '')],
  ['some are solved, others removed', n => ['fail', 'solve', 'remove', 'solve'][n % 5]],
])(
  'solved and removed questions leave the list, but each question is shown exactly once: %s',
  async (_, actionFor) => {
    const { tap, question, swipe, toast, remove, place } = await openList(recordServer(34))
    // Switches on the removal of questions that are answered right, which has to be confirmed.
    await tap('[role=switch]')
    await tap('确定')
    const met: number[] = []
    let removed = 0
    // The toast marks the end of the list. The limit of 50 stops the loop if the page never gets
    // there.
    while (toast() !== '已经是最后一题' && met.length < 50) {
      met.push(question())
      const action = actionFor(question())
      if (action === 'solve') await tap('选项A')
      if (action === 'fail') await tap('选项B')
      // A removal already brings up the next question, so a swipe after it would skip one.
      if (action === 'remove') {
        await remove()
        removed++
      } else await swipe()
    }
    expect(met).toEqual(Array.from({ length: 34 }, (_, i) => i + 1))
    // Removed questions are taken off the total, solved ones aren't. Removing 2, 7, 12, 17, 22, 27
    // and 32 gives "27 / 27"; solving alone leaves "34 / 34".
    expect(place()).toBe(`${34 - removed} / ${34 - removed}`)
  },
)

test('questions that the user removes from the collection stay on screen, and no other question is skipped', async () => {
  const { tap, question, swipe, toast, place } = await openList(recordServer(24), 2)
  expect(place()).toBe('1 / 24')
  const met: number[] = []
  while (toast() !== '已经是最后一题' && met.length < 30) {
    met.push(question())
    // The server drops every odd question at once, but the page keeps counting 24.
    if (question() % 2) await tap('收藏')
    await swipe()
  }
  expect(met).toEqual(Array.from({ length: 24 }, (_, i) => i + 1))
  expect(place()).toBe('24 / 24')
})

test('while answers are being sent, the user can go on, and only the next page of the list waits for them', async () => {
  const server = recordServer(24)
  const late: (() => void)[] = []
  const { tap, question, swipe, remove, sent, settle } = await openList({
    ...server,
    'record/wrong_action': (request: SentRequest) =>
      new Promise(resolve => late.push(() => resolve(server['record/wrong_action'](request)))),
  })
  await tap('[role=switch]')
  await tap('确定')
  await tap('选项A')
  await swipe()
  await tap('选项A')
  await remove()
  expect([question(), sent('record/wrong_action').length]).toEqual([3, 2])
  // Seven swipes lead from question 3 to question 10, the last one loaded. The next page must not
  // be requested yet, because the two pending answers can still move the questions behind it.
  for (let i = 3; i < 10; i++) await swipe()
  expect(sent('record/wrong_exams')).toHaveLength(1)
  for (const answer of late) answer()
  await settle()
  await swipe()
  expect(question()).toBe(11)
})

test('if the server confirms a deletion late, the question that the user reads by then isn’t drawn anew', async () => {
  let confirmIt = () => {}
  // This replaces the handler that would drop the question, so the server's list stays at four.
  // The total of 3 below is therefore the page's own count.
  const { root, question, place, swipe, remove, settle } = await openList({
    ...recordServer(4),
    'record/wrong_del': () => new Promise(resolve => (confirmIt = () => resolve(null))),
  })
  await remove()
  await swipe()
  const drawn = root.querySelector('.stem')
  confirmIt()
  await settle()
  expect([question(), place()]).toEqual([2, '1 / 3'])
  // `toBe` compares the DOM nodes themselves: a new element with the same text would fail.
  expect(root.querySelector('.stem')).toBe(drawn)
})

test('a typed answer is sent and the right answer shown; the question stays in the list unless the user wants it removed', async () => {
  const { type, tap, sent, text, wait } = await openList(recordServer(1, 4))
  expect(sent('record/wrong_exams')[0]!.fields).toMatchObject({
    course_id: '101',
    chapter_id: '5',
    year: '2026',
  })
  // Cancelling leaves the setting off, confirming switches it on, and the third tap switches it
  // off again without a question. That's why the answer goes out with `status` 0.
  await tap('[role=switch]')
  await tap('取消')
  await wait(500)
  await tap('[role=switch]')
  await tap('确定')
  await wait(500)
  await tap('[role=switch]')
  await type('.typed input', '右心')
  // No dialog is open any more, so this "确定" sends the typed answer.
  await tap('确定')
  expect(sent('record/wrong_action')[0]!.fields).toMatchObject({ id: 500, answer: '右心', status: 0 })
  expect(text()).toContain('正确答案 A')
})

test.each([
  [1, 'note'],
  [2, 'collect'],
])('list %i of the records sends answers and removals to its own endpoints', async (showType, kind) => {
  const { 'record/wrong_exams': read, 'record/wrong_del': drop } = recordServer(3)
  const { tap, swipe, remove, sent, find, question } = await openList(
    { [`record/${kind}_exams`]: read, 'record/note_del': drop },
    showType,
  )
  expect(question()).toBe(1)
  await swipe()
  // The shared link carries the `exam_id` 2, while the answer below is sent for the same
  // question's `id`, 501.
  expect(wechat.offered.link).toMatch(/%3Fid%3D2$/)
  await tap('选项B')
  expect(sent(`record/${kind}_action`)[0]!.fields).toMatchObject({ id: 501, answer: 'B', year: '2026' })
  // The collection has no button for deleting, so its case ends here.
  if (kind === 'collect') return expect(find('删除')).toBeUndefined()
  await remove()
  expect([sent('record/note_del')[0]!.fields, question()]).toEqual([{ id: 501 }, 3])
})

test('the mode for learning by heart shows the answers, and what the user chose before', async () => {
  const question = { id: 500, exam_id: 7, name: '', type: 1, answer: 'A', done_answer: 'B', option: [] }
  const { text } = await openList({ 'record/wrong_exams': { lists: [question] } }, 0, 2)
  expect(text()).toContain('第5章')
  expect(text()).toContain('你选择 B')
  expect(text()).toContain('正确答案 A')
})

test('after a network failure, the next swipe loads the rest of the list', async () => {
  const server = recordServer(12)
  let isOffline = false
  const { swipe, question, toast, dialog, sent, loading } = await openList({
    ...server,
    'record/wrong_exams': (request: SentRequest) =>
      isOffline ? 'offline' : server['record/wrong_exams'](request),
  })
  for (let i = 1; i < 6; i++) await swipe()
  expect(sent('record/wrong_exams')).toHaveLength(1)
  isOffline = true
  // Question 6 is on screen. Four swipes reach question 10, and the other two fail to go further.
  // Without the rest of the list, the page must not claim that this was the last question.
  for (let i = 6; i < 12; i++) {
    await swipe()
    dialog()?.answer('ok')
  }
  expect(question()).toBe(10)
  expect(toast()).toBeUndefined()
  isOffline = false
  await swipe()
  expect([question(), loading()]).toEqual([11, undefined])
})

test('without a network, the user is told so once, not after each answer', async () => {
  const { tap, swipe, dialog } = await openList({ ...recordServer(4), 'record/wrong_action': 'offline' })
  const told: boolean[] = []
  for (let i = 0; i < 3; i++) {
    await tap('选项A')
    told.push(!!dialog())
    dialog()?.answer('ok')
    await swipe()
  }
  expect(told).toEqual([true, false, false])
})

test('a question leaves the list only when the server has deleted it', async () => {
  // Each deletion request takes the next answer: a refusal, a network failure, then two successes.
  // The cancelled deletion sends nothing and so uses none up.
  const answers: unknown[] = [{ code: 0, msg: '请稍后再试' }, 'offline', null, null]
  const { remove, question, place, toast, dialog, wait, stack, tap, sent } = await openList({
    ...recordServer(2),
    'record/wrong_del': () => answers.shift(),
  })
  await tap('删除')
  dialog()!.answer('cancel')
  await wait(0)
  expect(sent('record/wrong_del')).toHaveLength(0)
  await remove()
  expect(toast()).toBe('请稍后再试')
  expect(sent('record/wrong_del')[0]!.fields).toEqual({ id: 500, year: '2026' })
  await remove()
  // `remove` has already confirmed the deletion. The dialog closed here is the one about the
  // network.
  dialog()!.answer('ok')
  expect([question(), place()]).toEqual([1, '1 / 2'])

  await remove()
  expect(toast()).toBe('删除成功!')
  expect([question(), place()]).toEqual([2, '1 / 1'])
  await remove()
  // The last question is gone, so the page goes back to the overview by itself after a moment.
  await wait(500)
  expect(stack()).toEqual([hub])
})

test('from an empty list, the user returns to the overview of lists, by the back key or after a while', async () => {
  for (const leave of [(wait: (ms: number) => unknown) => wait(2000), () => back()]) {
    const { stack, toast, wait, settle } = await openList(recordServer(0))
    await settle()
    // Besides the overview and the list there is one more entry. Both ways of leaving have to
    // clear the two upper ones.
    expect(stack()).toHaveLength(3)
    expect(toast()).toBe('暂无错题')
    await leave(wait)
    await settle()
    expect(stack()).toEqual([hub])
  }
})

test('a question is shared under its own id, and the shared link doesn’t contain the user’s session', async () => {
  const code = 'code=qadusample-user&nickname=阿敏'
  const question = { id: 500, exam_id: 7, name: '题干', type: 1, answer: 'A', option: [] }
  const answers = {
    'record/wrong_exams': { lists: [question], more: false, total_num: 1 },
    'exam/wrong_exams': { lists: [question] },
  }
  const { origin } = location
  const redirect = `${origin}/static/html/redirect.html?app3Redirect=`
  const target = (id: number) => `${origin}/#/pages/analysis_one/analysis_one?id=${id}`
  // The first two cases share the `exam_id` 7. The list of a single exam shares the `id` 500
  // instead, through the redirect page and therefore encoded. The nickname in the address appears
  // in the title, but the link is compared as a whole, so any leftover parameter would fail.
  const cases = [
    [`/pages/record/detail?type=1&answerType=1&${code}`, '阿敏邀请你来答题', target(7)],
    ['/pages/record/detail?type=1&answerType=1', '小林同学邀请你来答题', target(7)],
    [
      '/pages/vip-subject/error_list?exam_id=3&answerType=1',
      '小林同学邀请你来答题',
      redirect + encodeURIComponent(target(500)),
    ],
  ] as const
  for (const [url, title, link] of cases) {
    const { tap, find } = await openPage(url, { edition: 'web', answers })
    await tap('问朋友')
    expect(wechat.offered).toMatchObject({ title, link })
    expect(find('对这道题有疑问')).toBeDefined()
  }
})
