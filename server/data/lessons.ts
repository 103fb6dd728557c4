import { picture, qrPicture } from '../pictures'
import { remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { dayNumber, pastTime, today } from './dates'

type Hours = [nickname: string, from: number, to: number]

const timeOf = (hour: number) => `${String(Math.floor(hour)).padStart(2, '0')}:${hour % 1 ? '30' : '00'}`

/** A live lesson. `place` is a number that no other lesson of the same day has. */
function lesson(day: number, place: number, [nickname, from, to]: Hours) {
  const hour = 24 * (dayNumber(today()) - day) + new Date().getHours() + new Date().getMinutes() / 60
  const id = 100 * day + place
  return {
    id,
    avatar: picture('teacher', nickname[0]!),
    nickname,
    play_time: `${timeOf(from)} - ${timeOf(to)}`,
    /** Whether the lesson has begun. 0: not yet, 1: live now, 2: over */
    status: hour < from ? 0 : hour < to ? 1 : 2,
    er_code: qrPicture(`https://live.example.com/room/${id}`),
  }
}

/**
 * The live lessons of three days: teacher, beginning and end of each. After the third day, the first day's lessons
 * follow.
 */
const programme: Hours[][] = [
  [
    ['李文博老师', 10, 11.5],
    ['孙晓燕老师', 19.5, 21],
  ],
  [['欧阳慧敏老师', 9, 12]],
  [['周敏老师', 14, 16]],
]

const lessonsOn = (day: number) => programme[day % programme.length]!.map((hours, i) => lesson(day, i, hours))

/**
 * A lesson that is always live: a new one begins every two hours. With it, the app can show a live lesson even at
 * hours for which `programme` has none.
 */
export function liveLesson() {
  const from = 2 * Math.floor(new Date().getHours() / 2)
  return lesson(dayNumber(today()), 10 + from, ['陈静老师', from, from + 2])
}

/** The days for which a user wants to be reminded of the live lessons, as numbers from `dayNumber`. */
const reminders = (user: User) =>
  remembered(
    user,
    'reminders',
    () => new Set(user === sampleUser ? [dayNumber(pastTime(0).slice(0, 10))] : []),
  )

const titleOf = (day: number) =>
  ['今天', '明天'][day - dayNumber(today())] ?? `周${'日一二三四五六'[new Date(86_400_000 * day).getDay()]}`

/** Today, tomorrow and the day after, with their lessons. */
export const timetableFor = (user: User) =>
  [0, 1, 2].map(ahead => {
    const day = dayNumber(today()) + ahead
    return {
      id: day,
      title: titleOf(day),
      items: [...lessonsOn(day), ...(ahead ? [] : [liveLesson()])].sort((one, other) =>
        one.play_time.localeCompare(other.play_time),
      ),
      subscribe_status: reminders(user).has(day) ? 1 : 0,
    }
  })

/** Turns the reminder for a day on or off. False when the timetable has no such day. */
export function toggleReminder(user: User, id: number): boolean {
  if (!timetableFor(user).some(day => day.id === id)) return false
  if (!reminders(user).delete(id)) reminders(user).add(id)
  return true
}

export const followCode = qrPicture('https://weixin.example.com/follow')
