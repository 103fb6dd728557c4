/*
 * Opens the page with the user's question lists against canned server answers and drives it by
 * taps, checking the links it opens, the rows it shows and the requests it sends. Answers given as
 * functions read the request or a variable of the test, so the server's reply can change between
 * two steps. The steps of a test build on each other: going back to the page, changing the year or
 * switching the tab starts from whatever the earlier taps left unfolded or remembered.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage, type SentRequest } from '../../../tests/openPage'

const hub = '/pages/record/record'
const pages = { ...emptyPages, './pages/record/record.vue': () => import('./record.vue') }

test('the overview offers to reopen the list that was opened last, as long as it has questions', async () => {
  // The answer function reads this variable at each request. Emptying it before `back()` makes the
  // returning page learn that the remembered list has no questions left.
  let lists = [{}]
  const { tap, settle, text, storage } = await openPage(hub, {
    edition: 'web',
    pages,
    answers: {
      'record/index': { lists: [], tops: [{ type: 1, title: '全部题目', total_num: 1 }] },
      'record/wrong_exams': () => ({ lists }),
    },
  })
  await tap('.tops button')
  await tap('练习模式')
  back()
  await settle()
  expect(text()).toContain('上次打开：全部题目')
  await tap('打开')
  await tap('练习模式')
  lists = []
  back()
  await settle()
  expect(text()).not.toContain('上次打开')
  expect(storage.get('recordList'), 'nor does it at the next visit, for a moment').toEqual([])
})

test('the overview opens the tapped list, and looks the same when the user comes back', async () => {
  const course = (id: number) => ({ id, title: `题库${id}` })
  const section = (id: number) => ({ id, name: `第${id}节` })
  const top = (type: number) => ({ type, title: `难度${type}`, total_num: 10 + type })
  // The chapter name repeats the request's fields, so the text on the page proves which course,
  // tab and year were asked for: course 102 in the first tab with 2027 gives "102 1 2027".
  const page = await openPage(hub, {
    edition: 'web',
    pages,
    answers: {
      'record/index': { years: [2027, 2026], lists: [course(101), course(102)], tops: [top(3), top(5)] },
      'record/wrong_chapter': ({ fields: { course_id, type, year } }: SentRequest) => ({
        lists: [
          { id: 7, name: `${course_id} ${type} ${year}`, total_num: 9, children: [section(71), section(72)] },
          { ...section(8), total_num: 4 },
        ],
      }),
      'record/wrong_exams': ({ fields: { year } }: SentRequest) => ({ lists: year === '2026' ? [] : [{}] }),
      'record/note': { tops: [top(4)], lists: [] },
      'record/note_exams': { lists: [{}] },
    },
  })
  const { tap, find, settle } = page
  const leads = async (mode: string, query: string) => {
    await tap(mode)
    expect(decodeURIComponent(page.opened()!)).toBe(`/pages/record/detail?${query}`)
    back()
    await settle()
  }
  expect(find('.tops')?.textContent).toMatch(/13\s*难度3.*15\s*难度5/)
  await tap('题库102')
  expect(find('9题')).toBeDefined()
  await tap('.chapter')
  await tap('第72节')
  const section72 = 'course_id=102&chapter_id=72&year=2027'
  // The title joins course, chapter and section. Sections have no `total_num`, so `allNumber` is
  // the 9 of the chapter around them, while `chapter_id` is the section's own 72.
  const counted = 'showType=0&allNumber=9&title=题库102 102 1 2027 第72节'
  await leads('背题模式', `${section72}&answerType=2&${counted}`)
  expect(find('第72节'), 'still open').toBeDefined()
  // Closes from the inside out: once the course is closed, its chapter row is gone and could no
  // longer be tapped.
  for (const [row, inside] of [
    ['.chapter', '第72节'],
    ['题库102', '.chapter'],
  ] as const) {
    await tap(row)
    expect(find(inside)).toBeUndefined()
  }

  await tap('2027年')
  await tap('2026年')
  await tap('.van-picker__confirm')
  await tap('题库101')
  expect(find('101 1 2026')).toBeDefined()
  // After a tap on a list, the user still has to choose a mode. Without that choice, the list isn't remembered as the
  // one opened last.
  await tap('.tops button')
  // The remembered list keeps its own year. The page now shows 2026, but the link must still say
  // 2027.
  await tap('.last')
  await leads('练习模式', `${section72}&answerType=1&${counted}`)

  // A chapter without children is itself a list, so its own id and its `total_num` of 4 go into
  // the link.
  await tap('第8节')
  await leads(
    '练习模式',
    'course_id=101&chapter_id=8&year=2026&answerType=1&showType=0&allNumber=4&title=题库101 第8节',
  )
  await tap('.tops button:last-child')
  await leads('练习模式', 'type=5&answerType=1&showType=0&allNumber=15&title=难度5&year=2026')
  await tap('笔记')
  expect(find('.last'), 'each tab has a list of its own').toBeUndefined()
  // In this tab the tap opens the list at once, without a choice of mode. `showType=1` is the
  // index of the notes in `recordKinds`.
  await tap('.tops button')
  expect(page.opened()).toContain('type=4&answerType=1&showType=1')
  back()
  await settle()
  await tap('错题')
  expect(find('.last')?.textContent).toContain('难度5')
})

test('a course whose chapters failed to load stays closed, and the next tap requests them again', async () => {
  // One answer per request: no network, a refusal, and a success without chapters. `chaptersOf`
  // turns the null of the last one into an empty array, which counts as loaded, so the course
  // opens.
  const answers: unknown[] = ['offline', { code: 0, msg: '稍后再试' }, { lists: null }]
  const { tap, find, sent } = await openPage(hub, {
    edition: 'web',
    answers: {
      'record/index': { years: [2027], lists: [{ id: 101, title: '题库' }] },
      'record/wrong_chapter': () => answers.shift(),
    },
  })
  for (const isOpen of [false, false, true]) {
    // Taps twice before the server answers. The second tap must not send another request.
    find('题库')!.click()
    await tap('题库')
    expect(find('.course button')!.getAttribute('aria-expanded')).toBe(String(isOpen))
  }
  expect(find('暂无章节')).toBeDefined()
  // Six taps, but three requests, because `toggle` ignores a tap while the course is loading.
  expect(sent('wrong_chapter')).toHaveLength(3)
})

test('if the chosen year has no questions, the page says so and offers the other years', async () => {
  const course = { id: 101, title: '章节题库' }
  let isOffline = true
  // The number in the link is an index in `recordKinds`, so 2 opens the starred questions and
  // requests `record/collect`.
  const { tap, find } = await openPage(`${hub}?type=2`, {
    edition: 'web',
    answers: {
      'record/collect': ({ fields: { year } }: SentRequest) =>
        isOffline
          ? 'offline'
          : {
              years: [2027, 2026],
              lists: year === '2026' ? [course] : [],
              // Unlike the courses above, the lists in `tops` don't depend on the year.
              tops: [{ type: 1, title: '全部题目', total_num: 12 }],
            },
    },
  })
  isOffline = false
  await tap('加载失败，点击重试')
  // The message appears although `tops` isn't empty, since those lists say nothing about the year.
  expect(find('2027年暂无记录')).toBeDefined()
  await tap('查看其他年份')
  await tap('2026年')
  await tap('.van-picker__confirm')
  await vi.waitFor(() => expect(find('取消')).toBeUndefined())
  // Confirms without turning the picker. If it started at 2027, the first entry, instead of the
  // year on screen, the course would disappear.
  await tap('.year')
  await tap('.van-picker__confirm')
  expect(find('章节题库'), 'the year on screen was marked').toBeDefined()
})
