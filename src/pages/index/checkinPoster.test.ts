/*
 * Opens the home page in its daily practice section, taps through to the poster and saves it, with
 * the drawing and the phone's host replaced by mocks.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { drawPoster, type PosterBoard } from '@/components/poster/drawPoster'
import { emptyPages, openPage } from '../../../tests/openPage'

// Nothing is painted: the mock returns a fixed path, and the board it was called with tells what
// the poster would contain.
vi.mock('@/components/poster/drawPoster', () => ({ drawPoster: vi.fn(async () => '/poster.jpg') }))

afterEach(() => {
  delete window.phoneHost
})

test('the check-in poster shows the user’s name and figures, and can be saved', async () => {
  const savePicture = vi.fn(async () => true)
  window.phoneHost = { savePicture }
  const info = { continua_day: 7, done_day: 12, done_num: 340, correct_rate: 81 }
  const page = await openPage('/pages/index/index?navName=每日一练', {
    pages: { ...emptyPages, './pages/index/index.vue': () => import('./index.vue') },
    answers: { 'home/other': { info: { guide_status: 1 } }, 'home/every': { info } },
  })
  await vi.waitFor(() => page.tap('打卡海报'))
  await vi.waitFor(() => page.tap('.save'))
  const { views } = vi.mocked(drawPoster).mock.lastCall![0] as PosterBoard
  const texts = views.map(view => (view.type === 'text' ? view.text : ''))
  expect(texts).toEqual(expect.arrayContaining(['小林同学', '已连续签到7天', '12天', '340题', '81%']))
  // `flat` joins the arguments of all calls, so this also checks that the picture is saved just
  // once, by its full address.
  await vi.waitFor(() => expect(savePicture.mock.calls.flat()).toEqual([`${location.origin}/poster.jpg`]))
})
