/*
 * Mounts the study pages through `openPage` with made-up server answers, then taps and types like
 * a user and checks the page text, the requests sent and the page stack. An answer may be a plain
 * object or a function. A function runs anew for a request, so a test can change a variable to
 * alter what the server says next, or return a promise to hold an answer back. Several tests leave
 * a page with `push` and return with `back` to check when its list is requested again.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { placeOrder } from '@/modules/checkout/payment'
import { studyChanged } from '@/modules/study/studyChanged'
import { percentOf } from '@/modules/study/studyItem'
import { back, push } from '@/runtime/stack'
import { emptyPages, openPage, type SentRequest } from '../../../tests/openPage'

/**
 * Each name ends in its own type number, so a test can tap category 4 by the text 类别4.
 */
const types = [1, 4, 5, 6].map(type => ({ name: `类别${type}`, type }))
/**
 * The entries after the spread win over equal keys from `emptyPages`, so these four routes load
 * their real components.
 */
const pages = {
  ...emptyPages,
  './pages/study/study.vue': () => import('./study.vue'),
  './pages/study/studyList.vue': () => import('./studyList.vue'),
  './pages/study/classPackage.vue': () => import('./classPackage.vue'),
  './pages/me/learn_evaluation.vue': () => import('@/pages/me/learn_evaluation.vue'),
}

/**
 * The answers of a test come last and replace a default as a whole. A test that passes its own
 * `study/index` therefore has to include `info` itself.
 */
const open = (route: string, answers: Record<string, unknown>) =>
  openPage(`/pages/study/${route}`, {
    pages,
    answers: { 'study/index': { info: {} }, 'study/classes': { info: {} }, ...answers },
  })

// Runs after a failed test too, so a fake clock can't leak into the tests that follow.
afterEach(() => vi.useRealTimers())

const bank = {
  id: 1,
  course_id: 7,
  course_type: 1,
  temp_type: 1,
  course_title: '护理',
  buy_status: 1,
  evaluation_status: 0,
  everyday_status: 1,
  effective_day: '明年',
  exercise_num: 29,
  exam_num: 200,
  exercise_rate: 80,
  done_num: 0,
  done_rate: 0,
}
/**
 * Keeps `id` 1, `course_id` 7 and the titles of `bank`, which is why the links expected for it
 * also hold id=7. With `buy_status` 0 it offers 去购买.
 */
const film = {
  ...bank,
  course_type: 3,
  buy_status: 0,
  everyday_status: 0,
  study_num: 3,
  class_num: 9,
  study_rate: 33,
}
const point = { id: 3, material_id: 5, course_title: '心衰', title: '体位', course_type: 5 }
const classes = { id: 4, name: '全科班', effective_day: '明年', video_course_num: 12, exam_course_num: 3 }

/**
 * Builds the absolute address, with the route behind the hash, that is expected for targets shown
 * in the webview page.
 */
const web = (link: string) => `${location.origin}/#/pages/${link}`
/**
 * The expected web links carry this part. Targets inside the app, such as /pages/point/point, are
 * expected without it.
 */
const session = 'code=qadusample-user'

// Columns: page, category, the item served, its text without white space, and the target of a tap.
// The same item may read differently on the two pages: `point` is 体位 on `study` but 心衰体位 on
// `studyList`.
test.each([
  [
    'study',
    1,
    bank,
    '题库护理练习模式：29/200正确率：80%考试模式：0/200正确率：0%有效期：明年人机模拟去评价',
    web(`vip-subject/list?id=7&${session}&avatar=/a.png`),
  ],
  [
    'study',
    1,
    film,
    '视频护理已学课时：3/9进度：33%有效期：明年去购买',
    '/pages/course_purchase/course?id=7',
  ],
  ['study', 4, point, '体位', '/pages/point/point?id=5&course_title=心衰'],
  [
    'study',
    5,
    { ...film, buy_status: 1 },
    '视频护理已学课时：3/9进度：33%',
    web(`video_class/video_class?id=7&${session}`),
  ],
  ['study', 6, classes, '全科班班级有效期：明年课程：12题库：3', '/pages/study/classPackage?id=4'],
  [
    'studyList',
    1,
    { ...bank, temp_type: 2 },
    '护理人机模拟练习：29/20080%考试：0/2000%有效期：明年去评价',
    web(`vip-subject/course?id=7&course_title=护理&${session}`),
  ],
  ['studyList', 4, point, '心衰体位', '/pages/point/point?id=5&course_title=心衰'],
  ['studyList', 5, film, '护理已学：3课时33%去购买', '/pages/course_purchase/course?id=7'],
])('%s, category %i: an item shows its figures, a tap opens it', async (route, type, item, shown, target) => {
  // The item is served for its own category alone, so it can't appear by way of a request for
  // another one. `Number` makes the comparison work for a type sent as text.
  const page = await open(route, {
    'study/studies': ({ fields }: SentRequest) => ({
      types,
      lists: Number(fields.type) === type ? [item] : [],
    }),
  })
  // Category 1 is reached by way of 4, whose list is empty here. This checks that the item appears
  // after a switch from an empty category.
  for (const tapped of type === 1 ? [4, 1] : [type]) await page.tap(`类别${tapped}`)
  const entry = page.find('.van-list .card')!
  // White space is removed so that line breaks and indents in the template don't matter.
  expect(entry.textContent?.replace(/\s/g, '')).toBe(shown)
  entry.click()
  await page.settle()
  const opened = page.stack().at(-1)
  // A web link opens the webview page, and the stack then shows just that page's route. The real
  // address is in storage under `jump_url`; for other targets the stack entry itself is compared.
  expect(opened === '/pages/webview/index' ? page.storage.get('jump_url') : opened).toBe(target)
})

// The ids in the targets tell which item and which of its ids was used. The film has `id` 2 and
// `course_id` 8, the bank `id` 1 and `course_id` 7, so 去购买 leads to the course id 8 and 去评价 to the
// item id 1.
test.each([
  ['study', '去购买', '/pages/course_purchase/course?id=8'],
  ['study', '去评价', '/pages/me/learn_evaluation?id=1'],
  ['study', '人机模拟', `/#/pages/examination_mock/examination_mock?${session}&avatar=/a.png`],
  ['studyList', '人机模拟', '/pages/examination_mock/examination_mock'],
  ['study', '笔记', `/#/pages/record/record?type=1&${session}&avatar=/a.png`],
  ['study', '前往考试', '/pages/examination_mock/month'],
  ['study', '答疑', '/pages/answerQuestion/index'],
  ['study', '更多', `/#/pages/study/studyList?type=4&${session}`],
  ['study', '看课', `/#/pages/video_class/video_class?id=12&sce=s1&${session}`],
  ['study', '刷题', `/#/pages/vip-subject/course?id=11&course_title=护理&sce=s1&${session}`],
  ['study', '[alt=活动推荐]', '/pages/free/free'],
])('%s: "%s" opens %s', async (route, button, target) => {
  // The value of `sce` comes back as sce=s1 in the links of 看课 and 刷题, the two course shortcuts.
  const info = { doubt_status: 1, advert_img: '/a.png', advert_url: '/pages/free/free', sce: 's1' }
  const page = await open(route, {
    'study/index': {
      info,
      courses: [
        { title: '刷题', course_id: 11, course_type: 1, temp_type: 2, course_title: '护理' },
        { title: '看课', course_id: 12, course_type: 3 },
      ],
    },
    'study/studies': { types, lists: [{ ...film, id: 2, course_id: 8 }, bank] },
  })
  // The link behind 更多 is expected with type=4, so that category has to be chosen first.
  if (button === '更多') await page.tap('类别4')
  await page.tap(button)
  expect(page.opened()).toBe(target)
  // Exactly one page lies above the first. A tap on a button that also opened the card around it
  // would leave three.
  expect(page.stack()).toHaveLength(2)
})

test('a percentage is rounded to a whole number, and is 0 if there is no total', () => {
  // Halves are rounded up: 29 of 200 is 14.5 and gives 15, 1 of 8 is 12.5 and gives 13. A total of
  // 0 and a missing count give 0 instead of Infinity or NaN.
  expect([
    percentOf(29, 200),
    percentOf(2, 3),
    percentOf(1, 8),
    percentOf(3, 0),
    percentOf(undefined, 5),
  ]).toEqual([15, 67, 13, 0, 0])
})

test('the category named in the link is marked as soon as the categories are loaded', async () => {
  const lists = [{ ...classes, cover_img: '/class.png' }]
  // Nothing is tapped afterwards, so the mark can come from the type=6 in the link alone.
  const page = await open('studyList?type=6', { 'study/studies': { types, lists } })
  expect(page.find('.current')?.textContent?.trim()).toBe('类别6')
  expect(page.text()).toContain('课程：12')
  expect(page.find('img[src="/class.png"]')).toBeDefined()
})

test('the study tab shows the user’s progress and gift, and its advert can be closed', async () => {
  const page = await open('study', {
    'study/index': {
      info: {
        nickname: '阿宁',
        avatar: '/ning.png',
        vip_icon: '黄金会员',
        msg: '明天开课',
        day_num: 12,
        scores: [81, 77],
        advert_img: '/a.png',
      },
      courses: [
        { title: '刷题', label_type: 0 },
        { title: '看课', label_type: 1 },
      ],
      welfare: { title: '急救包' },
    },
  })
  // The scores 81 and 77 directly follow each other in the text, hence 8177.
  expect(page.text()).toMatch(/阿宁黄金会员.*12天累计学习.*本期模考分数 8177分.*明天开课.*急救包/)
  expect(page.find('[src="/ning.png"]')).toBeDefined()
  expect(page.find('[alt=热门]')?.closest('button')?.textContent).toBe('看课')
  await page.tap('[aria-label=关闭]')
  expect(page.find('[alt=活动推荐]')).toBeUndefined()
})

test('a double tap pins a course only once, and the list is loaded again', async () => {
  // Has to run before the page opens, so that timers the page starts are under the test's control.
  vi.useFakeTimers()
  let answer: unknown = { code: 0, msg: '稍后再试' }
  const page = await open('study', {
    'study/studies': { types, lists: [{ ...bank, id: 2, top_num: 1 }, bank] },
    'study/top_action': () => answer,
  })
  await page.tap('[aria-label=更多操作]')
  // A tap on the layer closes the menu without a request.
  await page.tap('.layer')
  expect([page.find('.choice'), page.sent('study/top_action')]).toEqual([undefined, []])
  await page.tap('.van-icon-ellipsis')
  await page.tap('置顶')
  expect(page.text(), 'refused: the choice stays').toContain('置顶')

  answer = { code: 1, msg: '置顶成功' }
  // The element is clicked directly, twice in a row and without waiting, so the second click comes
  // before the server has answered the first.
  const choice = page.find('置顶')!
  choice.click()
  choice.click()
  await page.settle()
  // The first entry is the refused attempt. The two clicks together add one more, not two.
  expect(page.sent('study/top_action').map(({ fields }) => fields)).toEqual([{ id: 1 }, { id: 1 }])
  expect(page.toast()).toBe('置顶成功')
  expect([page.find('.choice'), page.loading()]).toEqual([undefined, undefined])

  // The message is already shown, but the list has still been requested just once. The second
  // request follows within the next 1500 ms and starts again at page 1.
  expect(page.sent('study/studies')).toHaveLength(1)
  vi.advanceTimersByTime(1500)
  await page.settle()
  expect(page.sent('study/studies').map(({ fields }) => fields.page)).toEqual(['1', '1'])
})

test('on return to the study tab, its list is loaded again only if it may have changed', async () => {
  let day_num = 12
  const page = await open('study', {
    'study/index': () => ({ info: { day_num } }),
    'study/studies': { types, lists: [bank] },
  })
  const asked = () => page.sent('study/studies').length
  // Leaves the study tab, runs `act` on the other page, comes back and returns how many list
  // requests the return caused. The count is taken right before `back`, so requests made while
  // away don't add to it.
  async function visit(act?: () => Promise<unknown>) {
    push('/pages/course_purchase/course')
    await act?.()
    await page.settle()
    const before = asked()
    back()
    await page.settle()
    return asked() - before
  }
  // The new figure shows up although the list isn't requested, so the progress is loaded on return
  // independently of the list.
  day_num++
  expect(await visit()).toBe(0)
  expect(page.text()).toContain('13天累计学习')
  // A placed order marks the list as changed. The next visit gives 0 again, so one reload uses up
  // the mark.
  expect(
    await visit(() => placeOrder(async () => ({ code: 1, msg: '', data: { order_id: 1, type: 2 } }))),
  ).toBe(1)
  expect(await visit()).toBe(0)
  // The user has claimed a gift, and the server's answer comes only now that they are back on the study tab.
  studyChanged()
  await page.settle()
  // Three requests: the first load, the return after the order, and this one, made at once because
  // the tab is on screen.
  expect(asked()).toBe(3)
  // Opening a course may change the user's progress, so the list is loaded again on the way back.
  await page.tap('护理')
  expect(asked()).toBe(3)
  back()
  await page.settle()
  expect(asked()).toBe(4)
})

test.each([false, true])(
  'the study tab shows what was reviewed or pinned on other pages; the user left before the answer: %s',
  async isLate => {
    // Stands for the server's record. The list answer copies it, so a later change can't reach
    // rows the page already holds.
    const item = { ...bank, top_num: 0 }
    let answer = () => {}
    // Puts the `resolve` of the newest request into `answer`, so the test decides when the server
    // replies. Only one request can be held at a time.
    const answerLater = () => new Promise<void>(resolve => (answer = resolve))
    const page = await open('study', {
      'study/studies': () => ({ types, lists: [{ ...item }] }),
      'center/evaluation': { info: { id: 1, course_title: '护理' } },
      'center/evaluation_submit': answerLater,
      'study/top_action': answerLater,
    })
    // In the late case the user goes back first and the answer arrives on the study tab; otherwise
    // the answer comes before the return. The record is changed before `answer()` in both cases,
    // so a reload started by the answer already finds the new state.
    async function goBack(change: Partial<typeof item>) {
      if (isLate) back()
      await page.settle()
      Object.assign(item, change)
      answer()
      await page.settle()
      if (!isLate) back()
      await page.settle()
    }
    await page.tap('去评价')
    await page.type('textarea', '很实用')
    await page.tap('提交')
    await goBack({ evaluation_status: 1 })
    expect(page.find('去评价')).toBeUndefined()

    push('/pages/study/studyList')
    await page.settle()
    await page.tap('.frame:last-of-type .menu .icon')
    await page.tap('置顶')
    await goBack({ top_num: 1 })
    await page.tap('.menu .icon')
    // The menu offers to undo the pin, which shows that the study tab has received `top_num` 1.
    expect(page.find('取消置顶')).toBeDefined()
  },
)

test('each page of search results is requested with the trimmed keyword; an emptied field ends the search', async () => {
  const lists = Array.from({ length: 10 }, (_, id) => ({ ...bank, id }))
  const page = await open('studyList', {
    'study/studies': ({ fields }: SentRequest) => ({ types, lists: fields.page === '1' ? lists : [] }),
  })
  await page.type('input', ' 儿科 护理 ')
  await page.tap('搜索')
  await page.type('input', '')
  // Page 1 is full with 10 items, so page 2 is requested as well, and each of the three states
  // appears twice: no search, search, field emptied. Only the outer spaces are cut off. Emptying
  // the field is enough; no tap on 搜索 is needed.
  expect(page.sent('study/studies').map(({ fields }) => fields.keyword)).toEqual([
    undefined,
    undefined,
    '儿科 护理',
    '儿科 护理',
    undefined,
    undefined,
  ])
})

test('when the list is loaded again, each row stays in place and shows its new figures', async () => {
  let done = 29
  // Page 1 holds ids 10 to 19 and page 2 holds 20 and 21, which makes 12 rows with distinct ids.
  const page = await open('study', {
    'study/studies': ({ fields }: SentRequest) => ({
      types,
      lists: Array.from({ length: fields.page === '1' ? 10 : 2 }, (_, i) => ({
        ...bank,
        id: 10 * fields.page + i,
        exercise_num: done,
      })),
    }),
  })
  // These elements are taken before the reload. If the list were cleared and built again, they
  // would no longer be connected to the document.
  const rows = [...page.root.querySelectorAll('.van-list .card')]
  done = 30
  studyChanged()
  await page.settle()
  // All 12 rows must have the new figure, so the second page has to be refreshed too. The bar
  // stands at 30 of 200, which is 15%.
  expect(rows.filter(row => row.isConnected && row.textContent!.includes('30/200'))).toHaveLength(12)
  expect(page.root.querySelector<HTMLElement>('i.bar > i')!.style.width).toBe('15%')
})

test('a search in a class also finds courses that were not loaded yet', async () => {
  // Places the end of the list far below the window. Otherwise the list would load its next page before the search.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function (this: HTMLElement) {
    return new DOMRect(0, this.className === 'van-list__placeholder' ? 5000 : 0, 390, 10)
  })
  // The fourth title is null, so the search has to cope with a course that has no title.
  const videos = Array.from({ length: 12 }, (_, i) => ({
    ...film,
    id: i,
    cover_img: `/${i}.png`,
    course_title: i === 3 ? null : `第${i + 1}课`,
  }))
  // Page 1 holds videos 1 to 10, page 2 the last two. The class ends 后年 and its courses 明年, so the
  // text check can tell the two dates apart.
  const page = await open('classPackage?id=4', {
    'study/classes': ({ fields }: SentRequest) => ({
      info: { ...classes, effective_day: '后年' },
      videos: videos.slice(10 * (Number(fields.page) - 1), 10 * Number(fields.page)),
      exams: [{ ...bank, course_id: 31, course_title: '题库' }],
    }),
  })
  const titles = () => [...page.root.querySelectorAll('h2')].map(title => title.textContent)
  expect(titles()).toHaveLength(10)
  expect(page.text()).toMatch(/有效期：后年课程：12.*已学课时：3\/9.*有效期：明年.*学习进度：33%/)
  expect(page.root.querySelector<HTMLElement>('i.bar > i')!.style.width).toBe('33%')
  await page.type('input', '第12')
  await page.tap('搜索')
  // 第12课 is on page 2, which wasn't loaded before, so the search itself must have fetched it. Its
  // `id` is 11, hence the picture /11.png.
  expect(titles()).toEqual(['第12课'])
  expect(page.find('img[src="/11.png"]')).toBeDefined()
  await page.type('input', '')
  expect(titles()).toHaveLength(12)

  await page.type('input', '第12')
  await page.tap('搜索')
  await page.tap('班级题库')
  // Changing the tab ends the search. With 第12 still in force, 题库 would not match and the list
  // would be empty.
  expect([titles(), page.find('input')]).toMatchObject([['题库'], { value: '' }])
  expect(page.text()).toMatch(/课程：12题库：3.*练习模式：29\/200.*考试模式：0\/200/)
  expect(page.sent('study/classes').at(-1)!.fields).toMatchObject({ page: '1', id: '4' })
  await page.tap('题库')
  expect(page.opened()).toBe(`/#/pages/vip-subject/list?id=31&${session}&avatar=/a.png`)
  back()
  await page.settle()
  await page.tap('班级课程')
  // The search was dropped for the videos as well, so their list starts with the first one again.
  expect(titles()[0]).toBe('第1课')
})
