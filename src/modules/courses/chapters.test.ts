/*
 * These tests drive the pages of a question bank: its chapter lists, the trial page, the locks,
 * the sharing and the mark on the set opened last. Most of them go through `openBank`, which
 * builds one small bank whose ids and numbers the expectations rely on. Pages opened inside
 * another app are checked by the messages they post to it, other pages by their text, the page
 * stack and the storage.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { emptyPages, openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'

// Vue ignores a tap in the same millisecond in which a row was rendered. So each call of `Date.now` gives a later time.
beforeEach(() => {
  let time = Date.now()
  vi.spyOn(Date, 'now').mockImplementation(() => ++time)
})

const pages = {
  ...emptyPages,
  './pages/vip-subject/list.vue': () => import('@/pages/vip-subject/list.vue'),
  './pages/vip-subject/catalog.vue': () => import('@/pages/vip-subject/catalog.vue'),
  './pages/vip-subject/course.vue': () => import('@/pages/vip-subject/course.vue'),
  './pages/vip-subject/try.vue': () => import('@/pages/vip-subject/try.vue'),
}

/**
 * Opens a page of a question bank. Its chapter 8 contains the question sets 85 to 87, and its chapter 9 the sets 95 to
 * 97. `chapter_id`: the chapter or set with which the user goes on.
 */
function openBank(
  url: string,
  buy_status: 0 | 1,
  { chapter_id = 9, ...options }: PageOptions & { chapter_id?: number } = {},
) {
  const info = { id: 7, title: '题库', type: 1, buy_status, chapter_id }
  const parents = [8, 9].map(id => ({
    id,
    name: `第${id}篇`,
    node_type: 1,
    progress_rate: id * 5,
    share_status: 1,
  }))
  // The id is built from the chapter, so set 6 of chapter 9 is 10 * 9 + 6 = 96. In each chapter,
  // set 6 alone can be shared and set 7 alone is free to try. As `lock_status` takes the value of
  // `buy_status`, every set is locked until the bank is bought.
  const setsOf = (chapter: number) =>
    [5, 6, 7].map(n => ({
      id: 10 * chapter + n,
      name: `第${chapter}${n}章`,
      lock_status: buy_status,
      share_status: n === 6 ? 1 : 0,
      try_num: n === 7 ? 1 : 0,
      exam_num: 9,
      exercise_num: 5,
      exercise_rate: 55,
      done_num: 3,
      done_rate: 66,
    }))
  // The list page gets the sets of chapter 9 at once, the others get the two parent chapters.
  // `options` is spread last, so a test that passes its own `answers` replaces this whole object;
  // nothing is merged.
  return openPage(`/pages/vip-subject/${url}`, {
    edition: 'web',
    pages,
    answers: {
      'course/chapter': {
        info: { ...info, last_id: 9 },
        lists: url.startsWith('list') ? setsOf(9) : parents,
      },
      'course/chapter_child': ({ fields }: SentRequest) => ({ info, lists: setsOf(fields.chapter_id) }),
    },
    ...options,
  })
}

test.each([
  ['list?id=7&sce=s', [], ['活动内跳转购买', { type: 1, id: '7', sce: 's' }]],
  ['try?id=7', ['第9篇'], ['购买课程', { id: '7' }]],
])('on %s, locked question sets can be shared, and their lock offers the course', async (url, way, sale) => {
  const { tap, find, posted } = await openBank(url, 0, { insideApp: true })
  for (const chapter of way) await tap(chapter)
  // Rows that unfold are left out, so this is the share button of a question set. Only set 96 has
  // one among the sets on show, hence `cid=96` in the link.
  await tap('.row:not(:has([aria-expanded])) [aria-label=分享]')
  expect(find('你未购买本课程，无法做题')).toBeUndefined()
  for (const target of ['[aria-label=未解锁]', '取消', '第96章', '立即购买', '去购买']) await tap(target)
  // The list is exact: sharing posts one message, 立即购买 and 去购买 one each, and cancelling the offer
  // posts nothing.
  expect(posted().map(({ title, data }) => [title, JSON.parse(data)])).toEqual([
    [
      '分享参数',
      expect.objectContaining({
        title: expect.stringContaining('小林同学'),
        summary: '题库',
        href: 'pages/course_purchase/course?pid=10001&cid=96&id=7',
      }),
    ],
    sale,
    sale,
  ])
})

// The stored entry has a different shape for each page. The list page finds the set in
// `chapter_id`, the catalog page in `last_id`, next to its own chapter 9.
test.each([
  ['list?id=7', { id: 7, chapter_id: 96 }],
  ['catalog?course_id=7&chapter_id=9', { id: 7, chapter_id: 9, last_id: 96 }],
])('%s marks the set that was opened last, and a tap on a set opens it', async (url, last) => {
  // The server's answer names chapter 9, which is no row among these sets, so the mark on set 96
  // must come from the storage.
  const { tap, text, find, stack } = await openBank(url, 1, { storage: { corseList: [last] } })
  const marked = find('[aria-label=上次学习]')!.closest('.row')!
  expect(marked.textContent).toMatch(/第96章.*练习：5\/9\s*55%.*考试：3\/9\s*66%/)
  expect(text()).not.toContain('去购买')
  await tap('第96章')
  await tap('取消')
  // The choice of modes may take a moment to close. Without this wait, the next steps could find
  // the old one still on the page.
  await vi.waitFor(() => expect(find('考试模式')).toBeUndefined())
  expect(stack()).toHaveLength(1)
  await tap('第96章')
  await tap('考试模式')
  expect(stack().at(-1)).toBe('/pages/vip-subject/examDetail?course_id=7&chapter_id=96')
})

test('a question bank shows the progress in the last chapter, and a tap on a chapter unfolds its sets', async () => {
  const { tap, text, find, sent, top } = await openBank('course?id=7', 1)
  expect(top().title.value).toBe('题库')
  expect(sent('course/chapter')[0]!.fields).toEqual({ id: '7' })
  expect(find('.band')!.textContent).toBe('题库')
  // Chapter 9 has a `progress_rate` of 9 * 5 = 45.
  expect(find('.summary')!.textContent).toMatch(/第9篇.*45%/)
  await tap('第9篇')
  expect(text()).toContain('第96章')
  await tap('第9篇')
  expect(text()).not.toContain('第96章')
})

test('a question bank marks the set where the user goes on, and the chapter that contains this set', async () => {
  // The user goes on with set 96, while `last_id` is still 9. That is how the parent row gets its
  // mark as well, though its id differs from `chapter_id`.
  const { tap, root } = await openBank('course?id=7', 1, { chapter_id: 96 })
  await tap('第9篇')
  const marked = [...root.querySelectorAll('.row:has([aria-label=上次学习]) .name')]
  expect(marked.map(name => name.textContent)).toEqual(['第9篇', '第96章'])
})

test('the trial page shows which sets are free and how much was done, and shares the tapped chapter', async () => {
  const { tap, text, root, posted } = await openBank('try?id=7', 0, { insideApp: true })
  await tap('第9篇')
  // Three of nine comes from `done_num` and `exam_num`, not from the five questions practised.
  // Only set 97 is offered as a trial, as its `try_num` is above 0.
  expect(text()).toMatch(/第96章题数：3\/9试做第97章题数：3\/9/)
  // Index 1 is the second parent row, chapter 9. Its link must carry the chapter's own id, even
  // though its sets are unfolded below it.
  root.querySelectorAll<HTMLElement>('.row:has([aria-expanded]) [aria-label=分享]')[1]!.click()
  expect(JSON.parse(posted()[0].data).href).toContain('&cid=9&')
})

test('a parent chapter opens without being bought, but a tap on its lock asks the user to buy it', async () => {
  const info = { id: 7, title: '题库', buy_status: 0 }
  // By its lock and `try_num` this chapter is locked, but `node_type: 1` makes it a parent, and a
  // tap on its name must still lead to its sets.
  const lists = [{ id: 9, name: '第9篇', node_type: 1, lock_status: 0, try_num: 0 }]
  const { tap, find, stack } = await openBank('list?id=7', 0, {
    answers: { 'course/chapter': { info, lists } },
  })
  await tap('[aria-label=未解锁]')
  expect(find('你未购买本课程，无法做题')).toBeDefined()
  await tap('取消')
  await tap('第9篇')
  expect(stack().at(-1)).toContain('/pages/vip-subject/catalog?course_id=7&chapter_id=9')
})

test.each([
  'vip-subject/list?id=7',
  'vip-subject/catalog?course_id=7&chapter_id=9',
  'vip-subject/course?id=7',
  'video_class/video_class?id=7',
  'books_index/books_index?id=7',
])('%s says so if the course has no chapters yet', async url => {
  // The pages load their chapters from different paths, so the same empty answer is given for all
  // of them.
  const answer = { info: { id: 7, title: '题库', buy_status: 1 }, lists: [] }
  const paths = ['course/chapter', 'course/chapter_child', 'course/chapter_video', 'ebook/chapter']
  const { text } = await openPage(`/pages/${url}`, {
    edition: 'web',
    answers: Object.fromEntries(paths.map(path => [path, answer])),
  })
  expect(text()).toMatch(/暂无(章节|课程内容|内容)/)
})

test('starting a set in one question bank keeps the last chapters remembered for other banks', async () => {
  const others = [{ id: 8, chapter_id: 3 }]
  const options = { storage: { corseList: others } }
  const { tap, storage } = await openBank('catalog?course_id=7&chapter_id=9', 1, options)
  await tap('第96章')
  await tap('练习模式')
  // The entry of bank 8 stays first and unchanged. The new one takes `chapter_id` from the page's
  // address and `last_id` from the tapped set.
  expect(storage.get('corseList')).toEqual([...others, { id: 7, chapter_id: 9, last_id: 96 }])
})
