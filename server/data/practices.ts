import { atStart, remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { checkinsOf, streakOf } from './checkins'
import { dayNumber, dayText, isDay, today } from './dates'
import { topicsOn } from './plans'
import { type Question, questionOf } from './questions'
import { chapterWith } from './records'
import { type HandedIn, noteWrong } from './results'
import { searchable } from './searchable'

/** A finished set of a day's practice. */
interface Practice extends HandedIn {
  id: number
  user: User
  day: string
  /** The day on which the user has done it. `day` is the day that the questions are for. */
  handedIn: string
  /** The set's number within its day, from 0. Each set has ten questions. */
  turn: number
}

const bank = searchable.map(({ topic }, i) => ({ topic, question: questionOf(i + 1)! }))
const singles = bank.filter(
  ({ question: { type, iv_type, file_type } }) => type === 1 && !iv_type && !file_type,
)
const multiples = bank.filter(({ question }) => question.type === 2)

const turnsADay = 3

/**
 * Ten questions on the subjects that a user practises. In the second set of a day, the last one is a multiple choice,
 * if these subjects have any.
 */
export function dailySet(user: User, day: string, turn: number): Question[] {
  const date = dayNumber(day)
  const topics = topicsOn(user, day)
  const [single, multiple] = [singles, multiples].map(questions =>
    questions.filter(({ topic }) => topics.includes(topic)).map(({ question }) => question),
  ) as [Question[], Question[]]
  const questions = Array.from({ length: 10 }, (_, i) => single[(date * 7 + turn * 10 + i) % single.length]!)
  const last = turn === 1 && multiple[date % multiple.length]
  return last ? [...questions.slice(0, 9), last] : questions
}

let practices: Practice[] = []

/** What the sample user did yesterday: three of ten were wrong. */
function yesterdays(): Practice {
  const day = dayText(new Date(), -1)
  const questions = dailySet(sampleUser, day, 0)
  const answers = questions.map(({ id, answer }, i): [number, string] => [
    id,
    i % 4 === 1 ? (answer === 'A' ? 'B' : 'A') : answer,
  ])
  return { id: 15, user: sampleUser, day, handedIn: day, turn: 0, questions, answers: new Map(answers) }
}

atStart(() => {
  practices = [yesterdays()]
})

export const practicesOf = (user: User) => practices.filter(practice => practice.user === user)

export const practiceOf = (user: User, id: unknown) =>
  practicesOf(user).find(practice => practice.id === Number(id))

const turnsDone = (user: User, day: string) =>
  Math.max(0, ...practicesOf(user).map(practice => (practice.day === day ? practice.turn + 1 : 0)))

/** The number of the set that a user does next on a day, or with `again` the number of the set done last. */
export const turnOf = (user: User, day: string, { again = false } = {}) =>
  Math.max(0, turnsDone(user, day) - (again ? 1 : 0))

export const offersMore = (user: User, day: string) => turnsDone(user, day) < turnsADay

/** Why a user can't practise on a day. Undefined when the day is open. */
export function closedDay(user: User, day: string): string | undefined {
  if (!isDay(day)) return '日期有误'
  if (day > today()) return '还没到这一天'
  if (day < dayText(checkinsOf(user).joined)) return '该天您未注册'
  return undefined
}

/**
 * Today's date, if the user has loaded today's practice. It is kept after midnight, until the user loads another
 * practice.
 */
const begun = (user: User) => remembered(user, 'practice begun', () => ({ day: '' }))

export function noteBegun(user: User, day: string) {
  begun(user).day = day === today() ? day : ''
}

/** Whether a set is handed in on its own day. One that was begun before midnight still counts. */
export const isInTime = (user: User, day: string) => day === today() || day === begun(user).day

/** Saves a finished set. The user is checked in for its day only if the set is handed in on time. */
export function handInPractice(
  user: User,
  practice: Pick<Practice, 'day' | 'turn' | 'questions' | 'answers'>,
) {
  const id = Math.max(...practices.map(({ id }) => id)) + 1
  practices.push({ id, user, handedIn: today(), subject: user.subject, ...practice })
  noteWrong(user, practice, chapterWith)
  if (isInTime(user, practice.day)) checkinsOf(user).days.add(practice.day)
  return id
}

/** The sets that a user has finished since the server began. */
export const newPractices = (user: User) => practicesOf(user).filter(({ id }) => id !== 15)

/** Rewards for checking in several days in a row. */
const chests = [
  { id: 1, name: '连续打卡3天', value: 3, score: 5 },
  { id: 2, name: '连续打卡5天', value: 5, score: 10 },
  { id: 3, name: '连续打卡15天', value: 15, score: 30 },
]

const claimedChests = (user: User) =>
  remembered(user, 'practice chests', () => new Set(user === sampleUser ? [1] : []))

/** `status`: 0 to be earned, 1 can be claimed, 2 claimed. */
export const chestsOf = (user: User) =>
  chests.map(chest => {
    const isEarned = streakOf(checkinsOf(user).days) >= chest.value
    return { ...chest, status: claimedChests(user).has(chest.id) ? 2 : isEarned ? 1 : 0 }
  })

export const claimChest = (user: User, id: number) => claimedChests(user).add(id)

/** Whether a user has shared the daily practice, which opens the analysis for good. */
export const sharingOf = (user: User) => remembered(user, 'practice sharing', () => ({ done: false }))
