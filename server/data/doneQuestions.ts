import { remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { checkinsOf, goesOnUntil, streakOf } from './checkins'
import { dayText } from './dates'
import { newMocks } from './mockExams'
import { newPractices, practicesOf } from './practices'
import { answeredIn, type HandedIn, percent, type Result, resultsOf } from './results'
import { subjectOf } from './subjects'

/** How many questions a user has answered, and how many answers were right. */
interface Figures {
  done: number
  correct: number
}

/** What a user did on a day: in the daily practice, and in question banks and mock exams. */
interface Day {
  practice: Figures
  sets: Figures
}

export const sum = (figures: Figures[]): Figures => ({
  done: figures.reduce((sum, { done }) => sum + done, 0),
  correct: figures.reduce((sum, { correct }) => sum + correct, 0),
})

const nothing: Figures = { done: 0, correct: 0 }

/**
 * Sample data: about how many questions a user did in a day besides the daily practice. Each day takes the next number;
 * after the last one, it begins again with the first.
 */
const habit = [12, 0, 30, 8, 46, 5]

const chapterResults = (user: User): Result[] => [...resultsOf(user, 'exam'), ...resultsOf(user, 'practise')]
/** Ids up to 100 belong to sample results, which are there from the server's start. */
const isNew = ({ id }: Result) => id > 100
const newResults = (user: User) => [...chapterResults(user).filter(isNew), ...newMocks(user)]

/** Answers count for the exam subject that the user had chosen when handing them in. */
const countsFor =
  (chosen: number) =>
  ({ subject }: HandedIn) =>
    subject === chosen

const dayOf = ({ submit_time }: Pick<Result, 'submit_time'>) => submit_time.slice(0, 10)

/**
 * Sample data: how many questions a user answered on each day. They all count for the first exam subject. Some sample
 * users only fill lists, and nobody signs in as them. For these, the server also invents the days after its start.
 */
const daysBefore = (user: User) =>
  remembered(user, `days before ${goesOnUntil(user)}`, () => {
    const results = chapterResults(user).filter(result => !isNew(result))
    const { before } = checkinsOf(user)
    const [kept] = practicesOf(user)
    return new Map(
      [...new Set([...before, ...results.map(dayOf)])].map((day, i): [string, Day] => {
        const more = before.has(day) ? habit[(i + user.id) % habit.length]! + (user.id % 13) : 0
        const practice = before.has(day) ? { done: 10, correct: 8 } : nothing
        return [
          day,
          {
            practice: kept?.day === day ? answeredIn([kept]) : practice,
            sets: sum([
              answeredIn(results.filter(result => dayOf(result) === day)),
              { done: more, correct: Math.round(more * 0.8) },
            ]),
          },
        ]
      }),
    )
  })

const firstSubject = 11

/** How many questions a user answered on a day, for their current exam subject. `day` is written "YYYY-MM-DD". */
export function doneOn(user: User, day: string): Day {
  const before = (user.subject === firstSubject && daysBefore(user).get(day)) || {
    practice: nothing,
    sets: nothing,
  }
  const isHere = countsFor(user.subject)
  const results = newResults(user).filter(result => isHere(result) && dayOf(result) === day)
  return {
    practice: sum([
      before.practice,
      answeredIn(newPractices(user).filter(practice => isHere(practice) && practice.handedIn === day)),
    ]),
    sets: sum([before.sets, answeredIn(results)]),
  }
}

/** How many questions a user did, and how many correctly, in the `days` days that ended `daysAgo` days ago. */
const doneIn = (user: User, days: number, daysAgo = 0) =>
  sum(
    Array.from({ length: days }, (_, i) =>
      Object.values(doneOn(user, dayText(new Date(), -daysAgo - i))),
    ).flat(),
  )

export const doneToday = (user: User) => doneIn(user, 1)

export const doneThisWeek = (user: User) => doneIn(user, 7)

/** How many questions a user did in the week that ended last Sunday, and how many of them were answered correctly. */
export const doneLastWeek = (user: User) => doneIn(user, 7, new Date().getDay() || 7)

/**
 * What a user has done for an exam subject according to the sample data. Two sample users have fixed totals. For the
 * others, the figures of all days are added up.
 */
function doneBefore(user: User, subject: number): Figures {
  const { done_num, correct_rate } = (user === sampleUser && subjectOf(subject)) || {
    done_num: user.id === 10005 && subject === firstSubject ? 5210 : 0,
    correct_rate: 92,
  }
  if (done_num || user === sampleUser)
    return { done: done_num, correct: Math.round((done_num * correct_rate) / 100) }
  if (subject !== firstSubject) return nothing
  return sum([...daysBefore(user).values()].flatMap(day => Object.values(day)))
}

/** What a user has done for an exam subject so far. All pages take their figures from here, so that they agree. */
export function practiceFigures(user: User, subject = user.subject) {
  const { days } = checkinsOf(user)
  const { done, correct } = sum([
    doneBefore(user, subject),
    answeredIn([...newPractices(user), ...newResults(user)].filter(countsFor(subject))),
  ])
  return {
    continua_day: streakOf(days),
    done_day: days.size,
    done_num: done,
    correct_num: correct,
    correct_rate: percent(correct, done),
  }
}
