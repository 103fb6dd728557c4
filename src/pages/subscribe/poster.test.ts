/*
 * Checks the layout of the score poster by calling `posterBoard` directly, then the result pages
 * that show it. Drawing is replaced by a mock, so a test decides whether the picture counts as
 * complete.
 */
import { expect, test, vi } from 'vitest'
import { paintBoard } from '@/components/poster/drawPoster'
import { posterBoard } from '@/modules/nationalMock/posterBoard'
import { openPage } from '../../../tests/openPage'

vi.mock('@/components/poster/drawPoster', () => ({
  paintBoard: vi.fn(),
  pictureOf: () => 'data:image/jpeg;base64,poster',
}))

const record = {
  poster: '/sheet.png',
  avatar: '/a.png',
  title: '一二三四五六七八九十',
  username: '林一',
  name: '专业实务',
  score: 100,
  er_code: '/qr.png',
}

test('the texts on the poster are centred by the number of their letters', () => {
  // Reduces each view to its text or picture and its place, in drawing order.
  const placesOf = (score: number) =>
    posterBoard({ ...record, score }, 375, 750).views.map(view => {
      const { left, top, baseline, width } = view.css
      if (view.type === 'text') return [view.text, left, baseline]
      return [view.type === 'image' && view.src, width, left, top]
    })
  // The middle of 375 is 187.5. Each character of the score shifts its start left by 17.5: '100'
  // starts at 135, '8' at 170, and '85.5' at 117.5, with the point counted as a character.
  expect(placesOf(100)).toEqual([
    ['/sheet.png', 375, 0, 0],
    ['/a.png', 40, 167.5, 180],
    [record.title, 102.5, 150],
    ['林一', 174.5, 250],
    ['专业实务', 161.5, 285],
    ['100', 135, 400],
    ['分', 255, 400],
    ['/qr.png', 60, 70, 580],
  ])
  expect(placesOf(8).slice(5, 7)).toEqual([
    ['8', 170, 400],
    ['分', 210, 400],
  ])
  expect(placesOf(0)[5]![0]).toBe('0')
  expect(placesOf(85.5)[5]).toEqual(['85.5', 117.5, 400])
  const unnamed = { ...record, username: null } as unknown as typeof record
  // A missing name must not break the layout; all eight views remain.
  expect(posterBoard(unnamed, 375, 750).views).toHaveLength(8)
})

test.each([
  ['exam_result?exam_id=31&gid=3', 'examination/exam_result', true],
  ['exam_result2?exam_id=31&tid=5', 'examination/middle_result', true],
  ['exam_result2?exam_id=31&tid=5', 'examination/middle_result', false],
])('%s makes its score poster a savable picture only if it is complete', async (url, path, isComplete) => {
  vi.mocked(paintBoard).mockResolvedValue(isComplete)
  const { root, text, sent } = await openPage(`/pages/subscribe/${url}`, {
    edition: 'web',
    answers: { [path]: { info: { ...record, score: '0' } } },
  })
  expect(sent(path)[0]!.fields).toEqual(Object.fromEntries(new URLSearchParams(url.split('?')[1])))
  expect(!!root.querySelector('img[src^=data]')).toBe(isComplete)
  // An incomplete poster stays a canvas and is not turned into a picture.
  expect(!!root.querySelector('canvas')).toBe(!isComplete)
  expect(text()).toContain('长按保存成绩单')
})
