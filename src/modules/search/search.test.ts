/*
 * Checks which search page shows the stored `historyCache`, and that its first text survives
 * there.
 */
import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

test.each([
  ['/pages/serch2/serch2', true],
  ['/pages/short_video/searchvideo', false],
])('%s shows the first of eleven texts that were searched in the question bank: %s', async (url, isShown) => {
  // The string spreads into ten texts of one character each.
  const historyCache = ['心力衰竭', ...'甲乙丙丁戊己庚辛壬癸']
  const page = await openPage(url, { storage: { historyCache } })
  expect(!!page.find('心力衰竭')).toBe(isShown)
})
