/*
 * Mounts the video course page on canned course data and reads the outcome from its text, the page
 * stack, the sent requests and storage. `openChapters` sets whether the course is bought and which
 * chapter was watched before, and each test then compares what the page shows. The play sign
 * depends on both, so it is checked before a chapter is opened and again after coming back.
 */
import { expect, test } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage } from '../../../tests/openPage'

/**
 * The rates cover both formats: '33.3333' must show as 33.33%, and an empty string as 0.00%.
 */
const chapters = [
  { id: 71, name: '第一章', node_num: '4', view_rate: '33.3333', try_num: '2', node_type: '1' },
  { id: 72, name: '第二章', node_num: '1', view_rate: '', try_num: '2', node_type: '2' },
]

const openChapters = (buy_status: string, video?: object[]) =>
  openPage('/pages/video_class/video_class?id=7', {
    storage: video && { video },
    pages: { ...emptyPages, './pages/video_class/video_class.vue': () => import('./video_class.vue') },
    answers: {
      'course/chapter_video': {
        info: {
          id: '7',
          title: '内科护理',
          cover_img: '/c.png',
          node_num: '5',
          virtual_sale_num: '88',
          buy_status,
          single_price: '9.90',
        },
        lists: chapters,
      },
    },
  })

const entry = (course_id: number, chapter: object) => ({ course_id, chapter })

test.each([
  ['no course was watched before', '1', undefined, '第一章', '第二章'],
  ['this course was watched before', '1', [entry(7, { id: 71 })], '第一章', '第二章'],
  ['another course was watched before', '1', [entry(8, { id: 71 })], undefined, undefined],
  ['the course isn’t bought', '0', undefined, '第一章', '第一章'],
])('the play sign marks the chapter watched last: %s', async (_, bought, video, before, after) => {
  const { root, tap, stack, settle, storage } = await openChapters(bought, video)
  // Yields undefined when no chapter carries the sign, which is what the row about another course
  // expects.
  const marked = () => root.querySelector('.mark')?.closest('button')?.textContent?.match(/第.章/)?.[0]
  expect(marked()).toBe(before)
  await tap('第二章')
  expect(stack().at(-1)).toBe('/pages/video_class/detail?course_id=7&chapter_id=72&total_length=2&node_num=5')
  back()
  await settle()
  expect(marked()).toBe(after)
  // This applies to the last two rows: opening a chapter there must leave the stored history as it
  // was, the entry of course 8 or nothing at all.
  if (before === after) expect(storage.get('video')).toEqual(video)
})

test('each chapter shows its lessons, progress and trials, and no offers once the course is bought', async () => {
  const { text, find, sent } = await openChapters('0')
  expect(sent('course/chapter_video')[0]!.fields).toEqual({ id: '7' })
  expect(find('img[src="/c.png"]')).toBeDefined()
  expect(text()).toMatch(/内科护理班级学员：88人共5节.*单节仅9\.90元/)
  expect(text()).toMatch(/第一章\s*4课时.*33\.33%2节可试学.*第二章.*0\.00%1节可试学/)
  expect((await openChapters('1')).text(), 'of what is bought').not.toMatch(/单节仅|可试学|暂无/)
})
