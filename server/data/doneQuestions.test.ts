/*
 * Checks that the modules which report a user's practice agree on its figures, and that a
 * handed-in practice raises them by its number of questions. The first test compares them with
 * `practiceFigures` and `doneThisWeek` instead of fixed totals. The last one checks where daily
 * questions come from.
 */
import { beforeEach, expect, test } from 'vitest'
import { startAnew } from '../respond'
import { regulars, users } from '../users'
import { dayText, today } from './dates'
import { doneThisWeek, practiceFigures } from './doneQuestions'
import { groupOf, groupRecord, memberRows, placeOf } from './groups'
import { practiceLevel } from './practiceLevels'
import { dailySet, handInPractice } from './practices'
import { rankingFor } from './ranking'
import { chapterWith } from './records'
import { studyReport } from './studyReport'

beforeEach(startAnew)

const total = (numbers: number[]) => numbers.reduce((sum, number) => sum + number, 0)

test('study report, ranking and group show the same figures for each user', () => {
  for (const user of regulars) {
    const { done_num } = practiceFigures(user)
    const week = doneThisWeek(user)
    const { info, days } = studyReport(user, 7)
    expect(info.done_num).toBe(done_num)
    // `doneThisWeek` covers today and the six days before it, not a calendar week, so it matches a
    // report of 7 days.
    expect(total(days.map(({ num }) => num))).toBe(week.done)
    // Some sample users have a fixed total in `doneBefore`, which must not be smaller than the sum
    // of their days.
    expect(week.done).toBeLessThanOrEqual(done_num)
    expect(rankingFor(user, 1).mine).toMatchObject({ correct_num: week.correct })

    const group = groupOf(user)
    if (!group) continue
    const members = users.filter(({ id }) => group.members.includes(id))
    expect(memberRows(group).find(({ id }) => id === user.id)?.done_num).toBe(done_num)
    expect(groupRecord(user, group).total_done_num).toBe(
      total(members.map(member => practiceFigures(member).done_num)),
    )
    expect(placeOf(group, 'week').done_num).toBe(total(members.map(member => doneThisWeek(member).done)))
  }
})

test("each right answer adds one to the user's figures", () => {
  const [user] = regulars
  const day = today()
  const before = practiceLevel(user!)
  const questions = dailySet(user!, day, 0)
  handInPractice(user!, {
    day,
    turn: 0,
    questions,
    answers: new Map(questions.map(({ id, answer }) => [id, answer])),
  })
  expect(practiceLevel(user!).correct_num).toBe(before.correct_num + 10)
  // `before` comes from `practiceLevel`, so this also fails if its total differs from that of
  // `practiceFigures`.
  expect(practiceFigures(user!).done_num).toBe(before.done_num + 10)
})

test('the daily practice takes its questions from its own bank', () => {
  const month = Array.from({ length: 30 }, (_, i) =>
    dailySet(regulars[0]!, dayText(new Date(), -i), 0),
  ).flat()
  // A question without a chapter would add undefined to the set and fail the test.
  expect(new Set(month.map(({ id }) => chapterWith(id)?.course_id))).toEqual(new Set([101]))
})
