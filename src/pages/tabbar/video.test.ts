/*
 * Opens the video page with a `guide_status` of 1 and checks that it loads its list once and shows
 * no guide image.
 */
import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

test('the guide to the videos is not shown a second time', async () => {
  const page = await openPage('/pages/tabbar/video?type=1', {
    answers: { 'vod/index_play': { info: { guide_status: 1 }, lists: [], more: 0 } },
  })
  expect(page.sent('vod/index_play')).toHaveLength(1)
  expect(page.find('.guide img')).toBeUndefined()
})
