/*
 * Builds a study report's figures from the user's answered questions, mistakes, notes and likes.
 * The days are worked out first, oldest first, and the first one then bounds the counts in `info`,
 * so `length` must be at least 1.
 */
import type { User } from '../users'
import { dayText } from './dates'
import { doneOn, practiceFigures, sum } from './doneQuestions'
import { likesOf } from './earned'
import { notesBy } from './questionNotes'
import { percent, wrongBook } from './results'

/** What a user did on each of the last `length` days, today included, and on all these days together. */
export function studyReport(user: User, length: number) {
  const period = Array.from({ length }, (_, i) => {
    const date = new Date()
    // With a `length` of 7, `i` = 0 goes back 6 days and `i` = 6 stays on today. `setDate` carries
    // over month ends.
    date.setDate(date.getDate() - (length - 1 - i))
    return { date, day: dayText(date), ...doneOn(user, dayText(date)) }
  })
  const days = period.map(({ date, day, practice, sets }) => {
    const { done, correct } = sum([practice, sets])
    return {
      date: day,
      week: date.getDay(),
      day: date.getDate(),
      num: done,
      correct_rate: percent(correct, done),
    }
  })
  // Leaves out `sets`, which the daily figures include.
  const every = sum(period.map(({ practice }) => practice))
  // These two don't depend on `length`.
  const { done_num, correct_rate } = practiceFigures(user)
  return {
    days,
    info: {
      done_num,
      correct_rate,
      day_section: `${days[0]!.date}至${days.at(-1)!.date}`,
      wrong_num: [...wrongBook(user).values()].filter(({ day }) => day >= days[0]!.date).length,
      note_num: notesBy(user).filter(({ create_time }) => create_time >= days[0]!.date).length,
      like_num: likesOf(user).filter(({ day }) => day >= days[0]!.date).length,
      every_num: every.done,
      every_rate: percent(every.correct, every.done),
    },
  }
}
