/*
 * Follows a user through the spring campaign: from the page of days to a day's video, quiz or
 * course and back, and through the choice of an exam. The campaign and video pages are loaded for
 * real and the other routes come from `emptyPages`, so links to those are checked by address
 * alone. Ids are built from the day and the kind of lesson, so an address or a request shows which
 * lesson it came from.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage } from '../../../../tests/openPage'

const url = '/pages/activity/spring/index?sce=s'

/**
 * Day 2 has lessons 21 (video) and 22 (quiz) and course 102. Lesson 12, day 1's quiz, is the only
 * one with `can_status` 0, so it is the locked one.
 */
const day = (n: number) => ({
  name: `第${n}天`,
  image: `/course${n}`,
  image_id: 100 + n,
  children: [1, 2].map(kind => ({
    id: 10 * n + kind,
    status: kind === 1 ? '1' : '0',
    can_status: n === 1 && kind === 2 ? 0 : 1,
    section_name: '2027-04-05',
  })),
})

const open = () =>
  openPage(url, {
    edition: 'web',
    pages: {
      ...emptyPages,
      './pages/activity/spring/index.vue': () => import('./index.vue'),
      './pages/activity/spring/video.vue': () => import('./video.vue'),
    },
    answers: {
      'act/dragon/index': ({ fields: { type } }: any) => ({
        type: type === '0' ? 2 : type,
        types: [
          { type: 2, title: '护士资格' },
          { type: 4, title: '主管护师' },
        ],
        lists: [day(1), day(2)],
        share: { er_code: '/group', top_img: '/head', text: '清明不打烊' },
      }),
      'act/dragon/video': { info: { video_url: '/v.mp4' } },
    },
  })

test('each day has its own video, quiz and course; a video watched to its end counts as completed', async () => {
  const page = await open()
  expect(page.text()).toMatch(/清明不打烊.*第1天.*04-05号解锁第2天.*已学习.*立即免费刷题/)
  for (const picture of ['/head?1', '/group', '/course1', '/course2'])
    expect(page.find(`img[src="${picture}"]`), picture).toBeDefined()
  await page.tap('04-05号解锁')
  // The button shortens the date to 04-05, while the message gives it in full; the stack still
  // holds the campaign alone.
  expect([page.toast(), page.stack()]).toEqual(['该课程将于2027-04-05更新', [url]])
  // Both targets belong to day 2: day 1's quiz button shows its unlock date instead of 测试题, so the
  // first tap leads to 22.
  for (const [target, opened] of [
    ['测试题', '/pages/activity/spring/problem_spring?id=22'],
    ['.content article:last-child .course', '/pages/course_purchase/course?id=102&sce=s'],
  ] as const) {
    await page.tap(target)
    expect(page.opened()).toBe(opened)
    // The next target is on the campaign page, so each opened page has to be left first.
    back()
    await page.settle()
  }
  await page.tap('视频精讲')
  await page.settle()
  // No film plays in the test, so the event that a browser fires at the end of a video is sent by
  // hand.
  page.root.querySelector('video')!.dispatchEvent(new Event('ended'))
  expect(page.sent('dragon/video')[0]!.fields).toEqual({ id: '21' })
  expect(page.sent('dragon/complete').map(({ fields }) => fields)).toEqual([{ id: '21' }])
})

test('the lessons are those of the chosen exam, also when the page is opened anew', async () => {
  const page = await open()
  const asked = () => page.sent('dragon/index').map(({ fields }) => fields.type)
  await page.tap('护士资格')
  await page.tap('主管护师')
  await page.tap('确定')
  // The first request asks for type '0', before any choice, and the server answers with exam 2.
  // Choosing 主管护师 then asks for '4'.
  await vi.waitFor(() => expect(asked()).toEqual(['0', '4']))
  // Even if the user confirms the same exam again, its lessons are loaded again.
  await page.tap('.type')
  await page.tap('确定')
  await vi.waitFor(() => expect(asked()).toEqual(['0', '4', '4']))
  // A newly opened page starts with '4' and not '0', so the choice must outlive the page on which
  // it was made.
  expect((await open()).sent('dragon/index')[0]!.fields.type).toBe('4')
})
