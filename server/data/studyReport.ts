import { sampleUser, type User } from '../users'
import { checkinsOf, dayText } from './checkins'
import { likesOf } from './earned'
import { practiceFigures } from './home'
import { practicesOf } from './practices'
import { notedQuestions } from './questionNotes'
import { answeredIn, percent, type Result, resultsOf } from './results'

interface Figures {
  done: number
  correct: number
}

const sum = (figures: Figures[]): Figures => ({
  done: figures.reduce((sum, { done }) => sum + done, 0),
  correct: figures.reduce((sum, { correct }) => sum + correct, 0),
})

const chapterResults = (user: User): Result[] => [...resultsOf(user, 'exam'), ...resultsOf(user, 'practise')]

const dayOf = ({ submit_time }: Result) => submit_time.slice(0, 10)

/** Of a day's practice. Only the newest are kept whole. */
function practised(user: User, day: string): Figures {
  const kept = practicesOf(user).filter(practice => practice.day === day)
  if (kept.length) return answeredIn(kept)
  return checkinsOf(user).days.has(day) ? { done: 10, correct: 8 } : { done: 0, correct: 0 }
}

/** What the sample user did besides, on days with a daily practice. */
const extras = [24, 0, 46, 8, 70, 15]

function doneOn(user: User, ago: number): Figures {
  const day = dayText(new Date(), -ago)
  const practice = practised(user, day)
  const extra = user === sampleUser && ago && practice.done ? extras[ago % extras.length]! : 0
  return sum([
    practice,
    answeredIn(chapterResults(user).filter(result => dayOf(result) === day)),
    { done: extra, correct: Math.round(extra * 0.8) },
  ])
}

export const doneToday = (user: User) => doneOn(user, 0)

/** Since Monday. */
export function doneThisWeek(user: User): Figures {
  const sinceMonday = (new Date().getDay() + 6) % 7
  return sum(Array.from({ length: sinceMonday + 1 }, (_, ago) => doneOn(user, ago)))
}

/** The last days, today included, and what they add up to. */
export function studyReport(user: User, length: number) {
  const agos = Array.from({ length }, (_, i) => length - 1 - i)
  const days = agos.map(ago => {
    const date = new Date()
    date.setDate(date.getDate() - ago)
    const { done, correct } = doneOn(user, ago)
    return {
      date: dayText(date),
      week: date.getDay(),
      day: date.getDate(),
      num: done,
      correct_rate: percent(correct, done),
    }
  })
  const period = sum(agos.map(ago => doneOn(user, ago)))
  const every = sum(days.map(({ date }) => practised(user, date)))

  const { done_num, correct_rate } = practiceFigures(user)
  return {
    days,
    info: {
      done_num,
      correct_rate,
      day_section: `${days[0]!.date}至${days.at(-1)!.date}`,
      wrong_num: period.done - period.correct,
      note_num: notedQuestions(user).length,
      like_num: likesOf(user).filter(({ daysAgo }) => daysAgo <= length).length,
      every_num: every.done,
      every_rate: percent(every.correct, every.done),
    },
  }
}
