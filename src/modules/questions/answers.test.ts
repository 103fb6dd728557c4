/*
 * Checks how the user's answers are counted and handed in, on questions built from plain answer
 * texts.
 */
import { expect, test } from 'vitest'
import { answerEntries, longestRun } from './answers'
import type { QuestionItem } from './questions'

/**
 * An empty text makes an unanswered question, and the position in the list becomes the id.
 */
const answered = (...answers: string[]) =>
  answers.map(
    (text, id) => ({ id, answer: 'A,C', userAnswer: text ? text.split(',') : [] }) as unknown as QuestionItem,
  )

test('the longest run counts right answers in a row and skips unanswered questions', () => {
  const right = 'A,C'
  // The run goes 1, 0, 1, 2, stays 2 at the gap, then 3, 0, 1.
  expect(longestRun(answered(right, 'B', right, right, '', right, 'B', right))).toBe(3)
  expect(longestRun(answered('', ''))).toBe(0)
  // Answers are compared in the order of the taps, so "C,A" doesn't equal the right answer "A,C".
  expect(longestRun(answered('C,A', right))).toBe(1)
})

test('unanswered questions are handed in only with `withUnanswered`', () => {
  const list = answered('C,A', '')
  expect(answerEntries(list)).toEqual([{ id: 0, answer: 'C,A' }])
  expect(answerEntries(list, { withUnanswered: true })).toHaveLength(2)
})
