import { expect, test } from 'vitest'
import { fabulous } from './numbers'

test.each([
  [999, '999'],
  [1000, '1.0k'],
  [1250, '1.3k'],
  [9999, '10.0k'],
  [10_000, '1.0w'],
  ['12345', '1.2w'],
  [9_999_999, '1000.0w'],
  [10_000_000, '1.0kw'],
])('%s in short is %s', (count, text) => {
  expect(fabulous(count)).toBe(text)
})
