import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

test.each([
  ['/pages/serch2/serch2', true],
  ['/pages/short_video/searchvideo', false],
])('%s remembers its own searches alone', async (url, isShown) => {
  const page = await openPage(url, { storage: { historyCache: ['心力衰竭'] } })
  expect(!!page.find('心力衰竭')).toBe(isShown)
})
