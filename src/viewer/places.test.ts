import { expect, test } from 'vitest'
import { keepPlace, placeIn } from './places'

test('each document keeps its own place', () => {
  keepPlace('a', 3.5)
  keepPlace('b', 7)
  expect(['a', 'b', 'c'].map(placeIn)).toEqual([3.5, 7, 1])
})
