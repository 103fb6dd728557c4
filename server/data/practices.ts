import { atStart, remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { checkinsOf, streakOf } from './checkins'
import { dayNumber, dayText, isDay, today } from './dates'
import { topicsOn } from './plans'
import { type Question, questionOf } from './questions'
import { chapterWith } from './records'
import { type HandedIn, noteWrong } from './results'
import { searchable } from './searchable'

/** A set of questions from the daily practice that a user has finished. */
interface Practice extends HandedIn {
  id: number
  user: User
  day: string
  /**
   * The day on which the user handed the set in. It can be later than `day`, the day for which the questions were set.
   */
  handedIn: string
  /** Users can do several sets a day. This tells which of the day's sets it is: 0 is the first. */
  turn: number
}

const bank = searchable.map(({ topic }, i) => ({ topic, question: questionOf(i + 1)! }))
const singles = bank.filter(
  ({ question: { type, iv_type, file_type } }) => type === 1 && !iv_type && !file_type,
)
const multiples = bank.filter(({ question }) => question.type === 2)

const turnsADay = 3

/**
 * The ten questions of a set in a user's daily practice. `turn` counts the sets of a day from 0. In the second set, the
 * last question has several right answers, if the user's subjects have such a question.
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

/** The set that the sample user did yesterday. Three of its ten answers were wrong. */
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

/**
 * A day's practice has several question sets, numbered from 0. Returns the number of the one that the user does next.
 * With `again`, the user repeats the last finished set.
 */
export const turnOf = (user: User, day: string, { again = false } = {}) =>
  Math.max(0, turnsDone(user, day) - (again ? 1 : 0))

export const offersMore = (user: User, day: string) => turnsDone(user, day) < turnsADay

/** The message that tells why a user can't do the practice of a certain day. Undefined if the user can do it. */
export function closedDay(user: User, day: string): string | undefined {
  if (!isDay(day)) return '日期有误'
  if (day > today()) return '还没到这一天'
  if (day < dayText(checkinsOf(user).joined)) return '该天您未注册'
  return undefined
}

/**
 * The day of the practice that the user loaded last. Empty if that was the practice of an earlier day, which users can
 * load, too. The day is kept after midnight, so that questions begun before midnight still count as done in time.
 */
const begun = (user: User) => remembered(user, 'practice begun', () => ({ day: '' }))

export function noteBegun(user: User, day: string) {
  begun(user).day = day === today() ? day : ''
}

/** Whether the practice of `day` is handed in on time: on that day, or later if the user began it before midnight. */
export const isInTime = (user: User, day: string) => day === today() || day === begun(user).day

/**
 * Saves a finished set of the daily practice. `practice.day`, the day that the set is for, counts as a day on which the
 * user has practised only if they began the set on that day.
 */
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

/** The sets that a user has finished since the server started: all but the sample set, which has the id 15. */
export const newPractices = (user: User) => practicesOf(user).filter(({ id }) => id !== 15)

/** Treasure chests with points for users who practise several days in a row. `value` is the number of days. */
const chests = [
  { id: 1, name: '连续打卡3天', value: 3, score: 5 },
  { id: 2, name: '连续打卡5天', value: 5, score: 10 },
  { id: 3, name: '连续打卡15天', value: 15, score: 30 },
]

const claimedChests = (user: User) =>
  remembered(user, 'practice chests', () => new Set(user === sampleUser ? [1] : []))

/** The treasure chests as a user sees them. `status` 0: not earned yet, 1: can be opened, 2: already opened. */
export const chestsOf = (user: User) =>
  chests.map(chest => {
    const isEarned = streakOf(checkinsOf(user).days) >= chest.value
    return { ...chest, status: claimedChests(user).has(chest.id) ? 2 : isEarned ? 1 : 0 }
  })

export const claimChest = (user: User, id: number) => claimedChests(user).add(id)

/** Whether a user has ever shared the daily practice. Only then does the app show the explained answers. */
export const sharingOf = (user: User) => remembered(user, 'practice sharing', () => ({ done: false }))
