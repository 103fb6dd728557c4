import { picture, qrPicture } from '../pictures'
import { remembered } from '../respond'
import { sampleUser, type User } from '../users'

const lesson = (id: number, nickname: string, play_time: string, status: number) => ({
  id,
  avatar: picture('teacher', nickname[0]!),
  nickname,
  play_time,
  status,
  er_code: qrPicture(`https://live.example.com/room/${id}`),
})

/** One lesson is always live: each lasts two hours. */
const liveSince = () => 2 * Math.floor(new Date().getHours() / 2)

const hours = (start: number) => `${start}:00 - ${start + 2}:00`

export const liveLesson = () => lesson(3, '陈静老师', hours(liveSince()), 1)

/** Ids of the days on which a user wants to be reminded. */
const reminders = (user: User) =>
  remembered(user, 'reminders', () => new Set<number>(user === sampleUser ? [1] : []))

const weekday = (daysAhead: number) => `周${'日一二三四五六'[(new Date().getDay() + daysAhead) % 7]}`

/** Days with their lessons: ended (status 2), live now (1), to come (0). */
export const timetableFor = (user: User) =>
  [
    {
      title: '今天',
      items: [...(liveSince() ? [lesson(2, '周敏老师', hours(liveSince() - 2), 2)] : []), liveLesson()],
    },
    {
      title: '明天',
      items: [lesson(4, '李文博老师', '10:00 - 11:30', 0), lesson(5, '孙晓燕老师', '19:30 - 21:00', 0)],
    },
    { title: weekday(2), items: [lesson(6, '欧阳慧敏老师', '9:00 - 12:00', 0)] },
  ].map((day, i) => ({ id: i + 1, ...day, subscribe_status: reminders(user).has(i + 1) ? 1 : 0 }))

/** Sets the reminder of a day or takes it off; false: there is no such day. */
export function toggleReminder(user: User, id: number): boolean {
  if (!timetableFor(user).some(day => day.id === id)) return false
  if (!reminders(user).delete(id)) reminders(user).add(id)
  return true
}

export const followCode = qrPicture('https://weixin.example.com/follow')
