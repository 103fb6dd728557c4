/*
 * Checks how the list, course, catalog and trial pages of a question bank decide whether a chapter
 * opens, asks for a purchase or leads to another page. `open` mounts one of these four real pages
 * with canned chapters, while the pages they lead to are blank, so a test reads the outcome from
 * the page stack or from the purchase prompt. Chapters are built by spreading small overrides over
 * `set` and `parent`. Some tests change the canned answers between two taps, which stands for a
 * change on the server while the page is open.
 */
import { expect, test, vi } from 'vitest'
import { pressBack } from '@/runtime/backKey'
import { back, push } from '@/runtime/stack'
import { openPage, type PageOptions } from '../../../tests/openPage'

/**
 * A destination only has to exist for navigation to reach it, so rendering nothing is enough and
 * keeps its requests out of the test.
 */
const blank = async () => ({ default: { render: () => null } })
const others = [
  'index/index',
  'project/project',
  'vip-subject/detail',
  'vip-subject/examDetail',
  'examination_mock/detail',
  'examination_mock/opening',
  'record/detail',
  'record/record',
  'course_purchase/course',
]

const pages = {
  './pages/vip-subject/course.vue': () => import('./course.vue'),
  './pages/vip-subject/list.vue': () => import('./list.vue'),
  './pages/vip-subject/catalog.vue': () => import('./catalog.vue'),
  './pages/vip-subject/try.vue': () => import('./try.vue'),
  ...Object.fromEntries(others.map(route => [`./pages/${route}.vue`, blank])),
}

/**
 * A chapter that holds questions, locked and without trials. Unless a row overrides something,
 * tapping it asks for a purchase.
 */
const set = { id: 5, name: '第一章', node_type: 0, lock_status: '0', try_num: '0' }
/**
 * A chapter with subchapters, marked by `node_type` 1. It has trials, so tests that need it locked
 * set `try_num` to 0.
 */
const parent = { id: 9, name: '第一篇', node_type: 1, lock_status: 0, try_num: 2 }

/**
 * `info` is merged into the course data of both answers, whereas an entry in `answers` replaces a
 * whole answer. A test that overrides 'course/chapter_child' must therefore supply its own `info`.
 */
const open = (url: string, lists: unknown[], info: object = {}, answers: PageOptions['answers'] = {}) =>
  openPage(`/pages/vip-subject/${url}`, {
    edition: 'web',
    pages,
    answers: {
      'course/chapter': { lists, info: { id: 7, title: '题库', type: 1, buy_status: 0, ...info } },
      'course/chapter_child': { lists, info: { id: 7, type: 1, buy_status: 0, ...info } },
      ...answers,
    },
  })

const bank = 'course_id=7&chapter_id=5'
const trial = { try_num: '2' }
const opened = { lock_status: '1' }
/**
 * Spreading an undefined value over `set` overrides its '0', so the chapter has no known lock
 * state. That differs from '0', which means locked.
 */
const noLock = { lock_status: undefined }
const mock = { type: '6' }
const bought = { buy_status: '1' }
/**
 * Stands in the place of a route when the purchase prompt is expected instead of a page.
 */
const sells = 'sells'

// In each row: the page, the chapter, its course, the tapped element, and where practice and exam lead.
test.each<[string, object, object, string, string, string]>([
  ['list?id=7', {}, {}, '.row', sells, sells],
  ['list?id=7', trial, {}, '.row', `vip-subject/detail?${bank}`, `vip-subject/examDetail?${bank}`],
  ['list?id=7', opened, {}, '.row', `vip-subject/detail?${bank}`, `vip-subject/examDetail?${bank}`],
  ['list?id=7', {}, {}, '[aria-label=未解锁]', sells, sells],
  [
    'list?id=7',
    trial,
    {},
    '[aria-label=未解锁]',
    `vip-subject/detail?${bank}`,
    `vip-subject/examDetail?${bank}`,
  ],
  ['list?id=7', trial, mock, '.row', 'examination_mock/detail?course_id=7&id=5', sells],
  [
    'catalog?course_id=7&chapter_id=9',
    opened,
    mock,
    '.row',
    'examination_mock/detail?course_id=7&id=5',
    'examination_mock/opening?course_id=7&id=5',
  ],
  ['list?id=7', noLock, bought, '.row', `vip-subject/detail?${bank}`, `vip-subject/examDetail?${bank}`],
  [
    'catalog?course_id=7&chapter_id=9',
    { lock_status: '' },
    { ...mock, ...bought },
    '.row',
    'examination_mock/detail?course_id=7&id=5',
    'examination_mock/opening?course_id=7&id=5',
  ],
  ['course?id=7', {}, bought, '.row', `vip-subject/detail?${bank}`, `vip-subject/examDetail?${bank}`],
  ['try?id=7', {}, {}, '.row', sells, sells],
  ['try?id=7', {}, {}, '[aria-label=未解锁]', sells, sells],
  ['try?id=7', opened, {}, '.row', `vip-subject/detail?${bank}`, `vip-subject/examDetail?${bank}`],
  [
    'try?id=7',
    noLock,
    {},
    '.row',
    `vip-subject/detail?${bank}&type=1`,
    `vip-subject/examDetail?${bank}&type=1`,
  ],
  ['try?id=7', noLock, bought, '.row', `vip-subject/detail?${bank}`, `vip-subject/examDetail?${bank}`],
  [
    'try?id=7',
    trial,
    {},
    '.row',
    `vip-subject/detail?${bank}&type=1`,
    `vip-subject/examDetail?${bank}&type=1`,
  ],
])('%s, chapter %o of course %o: %s opens %s or %s', async (url, chapter, info, target, practice, exam) => {
  // Each mode gets a newly opened page, because the first choice navigates away. For a trial mock
  // exam on the list, practice must end at 'examination_mock/detail?course_id=7&id=5', but the
  // exam at the purchase prompt.
  for (const [mode, wanted] of [
    ['练习模式', practice],
    ['考试模式', exam],
  ] as const) {
    const page = await open(url, [{ ...set, ...chapter }], info)
    await page.tap(target)
    // A refused chapter shows the prompt without offering the modes, so the mode is tapped only if
    // it is there.
    if (page.find(mode)) await page.tap(mode)
    const isAsked = !!page.find('你未购买本课程，无法做题')
    // The prompt takes precedence over the route: while it is shown the page below is still on top
    // of the stack, and its address would say nothing about the refusal.
    expect(isAsked ? sells : page.stack().at(-1)).toBe(wanted === sells ? sells : `/pages/${wanted}`)
  }
})

// `chapter` is the state at loading time, before the unlocking. `taps` is the whole path to
// `wanted`, so a page that needed a second tap to notice the change would fail.
test.each<[string, object, object, string[], string]>([
  ['a question set', set, {}, ['[aria-label=未解锁]', '练习模式'], `vip-subject/detail?${bank}`],
  [
    'a chapter with subchapters',
    { ...parent, try_num: 0 },
    {},
    ['[aria-label=未解锁]'],
    'vip-subject/catalog?course_id=7&chapter_id=9&title=第一篇',
  ],
  [
    'a mock exam',
    { ...set, ...trial },
    mock,
    ['.row', '考试模式'],
    'examination_mock/opening?course_id=7&id=5',
  ],
])('%s opens at the first tap after a friend has unlocked it', async (_, chapter, info, taps, wanted) => {
  const lists = [chapter]
  const { tap, stack } = await open('list?id=7', lists, info)
  // The canned answer holds this same array, so the next request gets the unlocked chapter. A new
  // object is put in because the first row passes `set` itself, and changing that would unlock it
  // for the other tests, too.
  lists[0] = { ...chapter, ...opened }
  for (const target of taps) await tap(target)
  expect(stack().at(-1)).toBe(`/pages/${wanted}`)
})

test('until a question bank is bought, its trial page opens in place of its own page, and going back skips that page', async () => {
  const cases: [object, object, 'course' | 'try'][] = [
    [set, { buy_status: '0' }, 'try'],
    [{ ...set, ...trial }, {}, 'try'],
    [set, bought, 'course'],
    // A course without locks: it is free, or the user is a member.
    [{ ...set, ...opened }, {}, 'course'],
    [{ ...set, lock_status: null }, {}, 'course'],
  ]
  for (const [chapter, info, wanted] of cases) {
    // The second chapter is open in every case. One locked chapter is thus enough to bring up the
    // trial page, as the first two cases show, and the course page stays only if no chapter is
    // locked or the course is bought.
    const { stack, settle } = await open('list?id=7', [chapter, { ...set, ...opened, id: 6 }], info)
    push('/pages/vip-subject/course?id=7')
    await settle()
    // The trial page takes the place of the course page instead of being stacked on it. With three
    // entries here, going back would reach the course page, which would send the user forward
    // again.
    expect(stack()).toEqual(['/pages/vip-subject/list?id=7', `/pages/vip-subject/${wanted}?id=7`])
    back()
    await settle()
    expect(stack()).toEqual(['/pages/vip-subject/list?id=7'])
  }
})

test('on the trial page, too, chapters of both levels open as soon as a friend has unlocked them', async () => {
  const lists = [{ ...parent, try_num: 0 }]
  const below = [{ ...set, id: 10 }]
  // A function is asked anew for each request, so later changes to `below` reach the page.
  const answers = { 'course/chapter_child': () => ({ lists: below, info: {} }) }
  const { tap, top } = await open('try?id=7', lists, {}, answers)
  await tap('[aria-label=未解锁]')
  expect(top().presses, 'it is for sale').toBe(1)
  // Closes the purchase prompt with the back key, so that the next tap starts from the plain page.
  pressBack()
  // Changing the object in place is fine here, since `lists` and `below` hold copies of `parent`
  // and `set`.
  Object.assign(lists[0]!, opened, trial)
  await tap('[aria-label=未解锁]')
  // Vue drops a tap that comes in the same millisecond in which the tapped row appeared.
  await new Promise(resolve => setTimeout(resolve, 5))
  await tap('第一章')
  // Unlocking the parent does not unlock its child: chapter 10 still has lock_status '0' and no
  // trials, so it asks for a purchase until its own state changes.
  expect(top().presses, 'so is what lies in it').toBe(1)
  Object.assign(below[0]!, opened, trial)
  await tap('第一章')
  await tap('练习模式')
  expect(top().query.chapter_id).toBe('10')
})

// On the course page a filled `chapter_id` wins over `last_id`, and an empty one falls back to it.
// On the trial page `last_id` 9 names the parent; 31 isn't among its children, so the first child,
// 6, opens. Without a `last_id`, 31 opens as it is. With no history at all, the first chapter is
// parent 9, which leads to child 6 as well.
test('the main button opens the chapter worked on last, or, if that chapter has sub-chapters, the first of them', async () => {
  const cases: [string, object, string][] = [
    ['course', { chapter_id: '31', last_id: 32 }, '31'],
    ['course', { chapter_id: '', last_id: 32 }, '32'],
    ['course', {}, '6'],
    ['try', { chapter_id: 31, last_id: '9' }, '6'],
    ['try', { chapter_id: 31 }, '31'],
  ]
  for (const [route, info, wanted] of cases) {
    // The course page needs a bought course, as otherwise the trial page would replace it and the
    // button would have another label.
    const owned = route === 'course' ? bought : {}
    const { tap, top } = await open(
      `${route}?id=7`,
      [parent, set],
      { ...info, ...owned },
      {
        'course/chapter_child': { lists: [{ ...set, ...trial, id: 6 }], info: {} },
      },
    )
    await tap(route === 'try' ? '开始做题' : '继续做题')
    await tap('练习模式')
    // The message names the route and the history, since the loop would otherwise not tell which
    // case failed.
    expect(top().query.chapter_id, `${route} ${JSON.stringify(info)}`).toBe(wanted)
  }
})

test('the trial page opens the wrong answers of the last chapter, or of the first one; the course page opens all', async () => {
  // With both ids empty, the first chapter in the list decides, which is `set` with id 5.
  const cases: [object, string][] = [
    [{ chapter_id: 31, last_id: 9 }, '31'],
    [{ chapter_id: '', last_id: '' }, '5'],
  ]
  for (const [info, wanted] of cases) {
    const { tap, top } = await open('try?id=7', [set, parent], info)
    await tap('查看错题')
    expect([top().route, top().query.chapter_id]).toEqual(['pages/record/detail', wanted])
  }
  // Bought, so that the course page stays. Its button leads to the record of all wrong answers and
  // not to that of one chapter.
  const { tap, top } = await open('course?id=7', [set], bought)
  await tap('查看错题')
  expect(top().route).toBe('pages/record/record')
})

test('the trial page opens the wrong answers of the set handed in last, even if another was opened since', async () => {
  // Both sets have trials, so they open without a purchase and the test can go through a real
  // practice.
  const sets = [10, 11].map(id => ({ ...set, ...trial, id, name: `第${id}章` }))
  const option = [{ name: 'A', value: 'A', text: '选项A' }]
  // `open` would use the blank practice page. Here the real one is spread over it, because the
  // later key wins, and only the result page stays blank.
  const { tap, top, settle } = await openPage('/pages/vip-subject/try?id=7', {
    edition: 'web',
    pages: {
      ...pages,
      './pages/vip-subject/detail.vue': () => import('./detail.vue'),
      './pages/vip-subject/result.vue': blank,
    },
    answers: {
      'course/chapter': { lists: [set, parent], info: { id: 7, title: '题库', type: 1, buy_status: 0 } },
      'course/chapter_child': { lists: sets, info: {} },
      'exam/exams': { info: { id: 7 }, lists: [{ id: 1, name: '题干', type: 1, answer: 'B', option }] },
      'exam/practise_action': { practise_id: 8 },
    },
  })
  // Opens a set of questions from the trial page, performs the further taps in it and returns to
  // the trial page.
  async function practise(name: string, ...taps: string[]) {
    for (const target of [name, '练习模式', ...taps]) {
      // Vue drops a tap that comes in the same millisecond in which the tapped row appeared.
      await new Promise(resolve => setTimeout(resolve, 5))
      await tap(target)
    }
    // One step back is enough in either case, because the result page takes the place of the
    // practice on the stack.
    back()
    await settle()
  }
  await tap('第一篇')
  await practise('第10章', '选项A', '提交')
  // This set is opened but not handed in, so it must not displace chapter 10. In `bankSet`, too,
  // `handedIn` changes only when a hand-in is answered with code 1.
  await practise('第11章')
  await tap('查看错题')
  // The title is the name of the parent chapter, although the id is that of the set within it.
  expect(top().query).toMatchObject({ chapter_id: '10', title: '第一篇' })
})

test('on the trial page, chapters that open without buying show no lock', async () => {
  // Of these four only '第二章' may show a lock: the first has trials, the parent has trials of its
  // own, and the last has no lock state.
  const lists = [
    { ...set, ...trial },
    parent,
    { ...set, id: 6, name: '第二章' },
    { ...set, ...noLock, id: 7, name: '第三章' },
  ]
  const children = [
    { ...set, id: 10, name: '第一节' },
    { ...set, ...trial, id: 11, name: '第二节' },
  ]
  const answers = { 'course/chapter_child': { lists: children, info: {} } }
  expect((await open('try?id=7', lists, bought)).find('去购买')).toBeUndefined()
  const { tap, root, stack } = await open('try?id=7', lists, {}, answers)
  await tap('第一篇')
  const locked = [...root.querySelectorAll('.row')].filter(row => row.querySelector('.van-icon-lock'))
  // Rows come in document order, and the children stand below their parent, hence '第一节' before
  // '第二章'. '第二节' has trials and shows no lock.
  expect(locked.map(row => row.querySelector('.name')?.textContent)).toEqual(['第一节', '第二章'])
  // Counts the icons on the whole page, so a lock drawn outside a row, for example at a chapter
  // with subchapters, would be noticed, too.
  expect(root.querySelectorAll('.van-icon-lock')).toHaveLength(2)
  await tap('去购买')
  expect(stack()).toEqual(['/pages/course_purchase/course?id=7'])
})

test('the trial page refuses only chapters that are known to be locked', async () => {
  const children = [
    { ...set, id: 6 },
    { ...set, ...trial, id: 8 },
  ]
  // The children of chapter 9 are 6, which is locked, and 8, which has trials. Each case gives the
  // last position, the answer for the children and the chapter that must open; undefined means
  // that the purchase prompt must come up instead.
  const cases: [object, unknown, string | undefined][] = [
    [{ last_id: 9, chapter_id: 8 }, { lists: children, info: {} }, '8'],
    [{ last_id: 9, chapter_id: 6 }, { lists: children, info: {} }, undefined],
    // The user was last at the parent chapter, which holds no questions itself. Its first child is locked.
    [{ last_id: 9, chapter_id: 9 }, { lists: children, info: {} }, undefined],
    // The user was last at a chapter that the page hasn't loaded yet, so the page can't know whether it is locked.
    [{ last_id: '', chapter_id: 8 }, { lists: children, info: {} }, '8'],
  ]
  for (const [info, answer, wanted] of cases) {
    const { tap, top, find } = await open('try?id=7', [parent, set], info, { 'course/chapter_child': answer })
    await tap('开始做题')
    if (wanted) await tap('练习模式')
    // Compares both facts at once: either a chapter opened and there is no prompt, or the prompt
    // is shown and the page on top is still the trial page, whose address has no `chapter_id`.
    expect([top().query.chapter_id, !!find('你未购买本课程，无法做题')]).toEqual([wanted, !wanted])
  }
  // If the children can't be loaded, it isn't known whether they are locked. The user must see the
  // error and not an invitation to buy.
  const { tap, dialog, find } = await open(
    'try?id=7',
    [parent, set],
    {},
    { 'course/chapter_child': 'offline' },
  )
  await tap('开始做题')
  expect(dialog()).toBeDefined()
  expect(find('你未购买本课程，无法做题')).toBeUndefined()
})

test('the chapter tapped last is the one that opens', async () => {
  for (const route of ['course', 'try']) {
    // Does nothing until the children are requested. From then on it delivers them, which lets the
    // test choose the moment.
    let arrive = () => {}
    const { tap, top, settle } = await open(
      `${route}?id=7`,
      [parent, { ...set, ...trial }],
      route === 'course' ? bought : {},
      {
        'course/chapter_child': () =>
          new Promise(
            resolve => (arrive = () => resolve({ lists: [{ ...set, ...trial, id: 6 }], info: {} })),
          ),
      },
    )
    await tap(route === 'try' ? '开始做题' : '继续做题')
    // The main button is still waiting for the children of chapter 9 when chapter 5 is tapped.
    // When they arrive, child 6 must not take over the choice, so the practice has to open with 5.
    await tap('第一章')
    arrive()
    await settle()
    await tap('练习模式')
    expect(top().query.chapter_id).toBe('5')
  }
})

test('a purchase that starts at a chapter keeps the campaign named in the link', async () => {
  const { tap, stack } = await open('catalog?course_id=7&chapter_id=9&sce=s', [set])
  // The only chapter is locked, so this tap brings up the prompt from which the purchase starts.
  await tap('.row')
  await tap('立即购买')
  // The purchase page has replaced the catalog, and its `id` is the catalog's `course_id`.
  expect(stack()).toEqual(['/pages/course_purchase/course?id=7&sce=s'])
})

test('the list of chapters closes only if the server refuses the course, not if the network fails', async () => {
  // The page may leave with a delay after a refusal. The test moves the clock by 1500 ms instead
  // of waiting for it.
  vi.useFakeTimers()
  // A refusal with code 0 leads home and code 301 to the project page, while undefined means that
  // the page stays. Staying matters when the network fails, since the course may well exist.
  const cases = [
    [{ code: 0, msg: '课程不存在' }, '/pages/index/index'],
    [{ code: 301 }, '/pages/project/project'],
    ['offline', undefined],
  ] as const
  for (const route of ['list', 'course'])
    for (const [answer, wanted] of cases) {
      const url = `/pages/vip-subject/${route}?id=7`
      const { stack, settle } = await open(`${route}?id=7`, [], {}, { 'course/chapter': answer })
      await vi.advanceTimersByTimeAsync(1500)
      await settle()
      expect(stack()).toEqual([wanted ?? url])
    }
})

test('for each course, only the chapter that was opened last is stored', async () => {
  // The ids differ in type on purpose: the stored '7' must be recognised as course 7 and replaced,
  // not joined by a second entry.
  const corseList = [
    { id: '7', chapter_id: 3, last_id: 4 },
    { id: 8, chapter_id: 1 },
  ]
  const { tap, storage, stack, settle, find } = await openPage('/pages/vip-subject/list?id=7&sce=s', {
    edition: 'web',
    pages,
    storage: { corseList },
    answers: {
      'course/chapter': { lists: [{ ...parent, ...opened }], info: { id: 7 } },
      'course/chapter_child': {
        lists: [
          { ...set, ...opened },
          { ...parent, id: 19, name: '第二节' },
        ],
        info: { id: 7 },
      },
    },
  })
  await tap('第一篇')
  await settle()
  const url = '/pages/vip-subject/catalog?course_id=7&chapter_id='
  expect(stack().at(-1)).toBe(`${url}9&title=第一篇&sce=s`)
  // Neither a subchapter opened from the catalog nor the wrong answers may change the stored
  // entry, so both are visited before storage is read.
  for (const [target, page] of [
    ['第二节', `${url}19&title=第二节`],
    ['我的错题', '/pages/record/record'],
  ] as const) {
    await tap(target)
    expect(stack().at(-1)).toBe(page)
    back()
    await settle()
  }
  // Chapter 9 was opened from the list and replaces 3. The old `last_id` 4 belonged to chapter 3
  // and is gone, and 19 has left no trace. The entry of course 8 is unchanged.
  expect(storage.get('corseList')).toEqual([{ id: 7, chapter_id: 9 }, corseList[1]])
  await tap('第一章')
  await tap('练习模式')
  // Only starting a practice adds `last_id`, here the set 5 within chapter 9.
  expect(storage.get('corseList')).toEqual([{ id: 7, chapter_id: 9, last_id: 5 }, corseList[1]])
  // Goes back twice, from the practice to the catalog and from there to the list, which must now
  // mark the chapter without being loaded from scratch.
  for (const _ of ['the practice', 'the chapters of the part']) {
    back()
    await settle()
  }
  expect(find('[aria-label=上次学习]')).toBeDefined()
})
