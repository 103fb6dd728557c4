/*
 * Checks that places are kept per document. Nothing was stored for "c", so it gets page 1.
 */
import { expect, test } from 'vitest'
import { keepPlace, placeIn } from './places'

test('each document opens where the user left it, a new one at its beginning', () => {
  keepPlace('a', 3.5)
  keepPlace('b', 7)
  expect(['a', 'b', 'c'].map(placeIn)).toEqual([3.5, 7, 1])
})
