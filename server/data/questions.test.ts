/*
 * Checks the searchable questions for repeated options.
 */
import { expect, test } from 'vitest'
import { searchable } from './searchable'

test('no question offers the same answer twice', () => {
  const doubtful = searchable.filter(({ options = [] }) => new Set(options).size < options.length)
  // Comparing stems makes a failure name the questions.
  expect(doubtful.map(({ stem }) => stem)).toEqual([])
})
