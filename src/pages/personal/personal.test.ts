/*
 * Checks the user's own home page, that of another person, and the page of likes. A test taps a
 * row or a button, looks at the address or the request that results, and sometimes comes back to
 * see what is loaded anew. The server's part is played by `answers`, in which a test replaces the
 * paths it is about. Some answers are held back or changed between taps, to check late, repeated
 * and failed requests.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage, type SentRequest } from '../../../tests/openPage'

const own = '/pages/me/personal?id=10001'
const other = '/pages/personal/personal?id=7'

/**
 * The later entries replace those of the same key in `emptyPages`, so these three pages run with
 * their real components.
 */
const homePages = {
  ...emptyPages,
  './pages/me/personal.vue': () => import('../me/personal.vue'),
  './pages/me/fork.vue': () => import('../me/fork.vue'),
  './pages/personal/personal.vue': () => import('./personal.vue'),
}

const info = { id: 7, nickname: '阿美', level_name: '学士', level: 3, followed_num: 5, follow_num: 2 }

/**
 * The server's answer for one page of a tab. It has a single row, whose text names the tab and the page, like "笔记1".
 * Each page claims to be the last, although there are two, as if a note had been added meanwhile.
 */
const written = ({ fields }: SentRequest) => ({
  lists:
    Number(fields.page) > 2
      ? []
      : [
          {
            content: `${fields.type === '1' ? '笔记' : '心得'}${fields.page}`,
            object_id: 31,
            course_id: 202,
            chapter_id: 5,
          },
        ],
  more: 0,
  total_page: 1,
})

const answers = {
  'center/main': { info: { ...info, today_num: 3, week_num: 12, study_num: 40 } },
  'center/comment': written,
  'other/person': { info },
  'other/comment': written,
  'center/like': { total_num: 1, lists: [{ member_id: 9, content: '口诀' }], more: 0 },
}

// Both home pages get the same row, so the address shows which of its fields a page used: a 心得
// leads to course 202, chapter 5 on the user's own page, but to object 31 on another person's.
test.each([
  [own, '笔记', '笔记1', '/pages/analysis_one/analysis_one?id=31'],
  [own, '心得', '心得1', '/pages/video_class/detail?course_id=202&chapter_id=5'],
  [other, '笔记', '笔记1', '/pages/analysis_one/analysis_one?id=31'],
  [other, '心得', '心得1', '/pages/analysis_one/analysis_one?id=31'],
  ['/pages/me/fork', '获赞', '.card img', '/pages/personal/personal?id=9'],
])(
  '%s, tab %s: a row opens the page where it was written, a face that person’s home page',
  async (url, tab, row, opened) => {
    const page = await openPage(url, { answers, pages: homePages })
    await page.tap(tab)
    await page.tap(row)
    expect(page.opened()).toBe(opened)
  },
)

test.each([
  ['/pages/me/fork', 'center/like', ['12次', '口诀1', '口诀2']],
  [own, 'center/comment', ['口诀1', '口诀2']],
  [other, 'other/comment', ['口诀1', '口诀2']],
])('%s: likes and notes come page by page', async (url, path, shown) => {
  // Unlike the shared `written`, this one tells the truth about further pages: `more` is true for
  // page 1 and false for page 2. No step scrolls, so the second page has to come by itself.
  const written = ({ fields }: SentRequest) => ({
    total_num: 12,
    lists: [{ member_id: 9, content: `口诀${fields.page}` }],
    more: Number(fields.page) < 2,
    total_page: 2,
  })
  const page = await openPage(url, { answers: { ...answers, [path]: written }, pages: homePages })
  await vi.waitFor(() => expect(page.text().match(/12次|口诀\d/g)).toEqual(shown))
})

test('coming back loads the header again and looks for further notes, even after the last page', async () => {
  const page = await openPage(own, { answers, pages: homePages })
  const asked = () => page.sent('center/comment').map(({ fields }) => `${fields.type}:${fields.page}`)
  // Page 1 came at the start. The first return asks for page 2 and gets a row, the second asks for
  // page 3 and gets none. An empty page doesn't count as loaded, so the third return asks for page
  // 3 again.
  for (const last of [2, 3, 3]) {
    await page.tap('编辑')
    back()
    await page.settle()
    expect(asked().at(-1)).toBe(`1:${last}`)
  }
  expect(page.sent('center/main')).toHaveLength(4)
  expect(page.text()).toMatch(/5\s*关注我的人\s*2\s*我关注的人/)
  expect(page.text()).toMatch(/3题\s*今日做题\s*12题\s*本周做题\s*40天\s*累计学习/)
  expect(page.text().match(/笔记\d/g)).toEqual(['笔记1', '笔记2'])
})

test('a late answer for a tab that the user has left is dropped', async () => {
  // Does nothing until the request for type 1 arrives and puts its own `resolve` here. Requests
  // for the other tab are answered without waiting.
  let release = () => {}
  const page = await openPage(own, {
    pages: homePages,
    answers: {
      ...answers,
      'center/comment': async (request: SentRequest) => {
        if (request.fields.type === '1') await new Promise<void>(resolve => (release = resolve))
        return written(request)
      },
    },
  })
  await page.tap('心得')
  release()
  await page.settle()
  expect(page.text().match(/(笔记|心得)\d/g)).toEqual(['心得1'])
})

test.each(['心得', '加载失败，点击重试'])(
  'what did not come, the person or the notes of a tab, is asked for again by a tap on "%s"',
  async again => {
    // The test changes this object while the page is open, and the next request gets the new
    // answer. With `null` the page is left without the person.
    const changing: Record<string, unknown> = { ...answers, 'center/main': null }
    const page = await openPage(own, { pages: homePages, answers: changing })
    changing['center/main'] = answers['center/main']
    await page.tap('加载失败，点击重试')
    expect(page.text()).toContain('笔记1')
    changing['center/comment'] = 'offline'
    await page.tap('心得')
    expect(page.text()).not.toMatch(/笔记\d|暂无更多/)
    changing['center/comment'] = written
    await page.tap(again)
    expect(page.text().match(/(笔记|心得)\d/g)).toEqual(['心得1'])
  },
)

test('a second tap on the follow button before the server has answered doesn’t undo the first', async () => {
  let answer: unknown = { status: 1 }
  let release = () => {}
  const page = await openPage(other, {
    pages: homePages,
    answers: {
      ...answers,
      'other/person': { info: { ...info, follow_status: 0 } },
      'center/follow_action': () =>
        new Promise<void>(resolve => {
          release = resolve
        }).then(() => answer),
    },
  })
  await page.tap('关注')
  await page.tap('关注')
  release()
  await vi.waitFor(() => expect(page.find('已关注')).toBeDefined())
  expect(page.sent('center/follow_action').map(({ fields }) => fields)).toEqual([{ member_id: '7' }])

  // A refusal leaves the button at 已关注, so the second round can tap the same word. Its `status: 0`
  // then ends the following.
  for (const [next, word] of [
    [{ code: 0 }, '已关注'],
    [{ status: 0 }, '关注'],
  ] as const) {
    answer = next
    await page.tap('已关注')
    release()
    await page.settle()
    expect(page.find(word)).toBeDefined()
  }
})

// In the first case the server sends a course although `study_status` is missing; the page must go
// by the status and keep the course hidden.
test.each([
  ['hides their courses', {}, [{ id: 1, title: '内科精讲' }], ['关注TA的人'], ['最近学习', '内科精讲']],
  ['has no courses', { study_status: 1 }, [], ['最近学习', '暂无数据'], []],
  [
    'shows their courses',
    { study_status: 1 },
    [{ id: 1, title: '内科精讲', cover_img: '/c.png' }],
    ['内科精讲'],
    ['暂无数据'],
  ],
  ['is the user', { follow_status: 2 }, [], ['关注我的人', '我关注的人'], ['关注', '已关注']],
])('the home page shows only what fits a person who %s', async (_, more, studies, seen, unseen) => {
  const page = await openPage(other, {
    pages: homePages,
    edition: 'web',
    answers: { ...answers, 'other/person': { info: { ...info, ...more }, studies } },
  })
  expect(page.sent('other/person')[0]!.fields).toEqual({ member_id: '7' })
  for (const text of seen) expect(page.text()).toContain(text)
  expect(!!page.find('img[src$="/c.png"]')).toBe(seen.includes('内科精讲'))
  // This needs `find`, not `text()`: in the last case 关注 must not stand alone, as on the button,
  // yet it is part of 关注我的人, which must be there.
  for (const text of unseen) expect(page.find(text), text).toBeUndefined()
  expect(page.storage.get('page')).toBe(other)
})
