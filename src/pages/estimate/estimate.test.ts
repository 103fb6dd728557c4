/*
 * Taps the `.live` element on the estimate page and expects the list of live lessons on top of the
 * stack.
 */
import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

test('the page for estimating one’s exam score leads to the live lessons about it', async () => {
  const page = await openPage('/pages/estimate/estimate')
  await page.tap('.live')
  expect(page.stack().at(-1)).toBe('/pages/estimate/live-list/live-list')
  expect(page.text()).toContain('考后估分直播')
})
