import { remembered } from '../answers'
import { picture, qrPicture } from '../pictures'
import { sampleUser, type User } from '../users'

const lesson = (id: number, nickname: string, play_time: string, status: number) => ({
  id,
  avatar: picture('teacher', nickname[0]!),
  nickname,
  play_time,
  status,
  er_code: qrPicture(`https://live.example.com/room/${id}`),
})

export const liveLesson = lesson(3, '陈静老师', '19:30 - 21:00', 1)

/** Days with their lessons: ended (status 2), live now (1), to come (0). */
export const timetableFor = (user: User) =>
  remembered(user, 'timetable', () => [
    {
      id: 1,
      title: '今天',
      subscribe_status: user === sampleUser ? 1 : 0,
      items: [lesson(2, '周敏老师', '14:00 - 15:30', 2), liveLesson],
    },
    {
      id: 2,
      title: '明天',
      subscribe_status: 0,
      items: [lesson(4, '李文博老师', '10:00 - 11:30', 0), lesson(5, '孙晓燕老师', '19:30 - 21:00', 0)],
    },
    {
      id: 3,
      title: '周六',
      subscribe_status: 0,
      items: [lesson(6, '欧阳慧敏老师', '9:00 - 12:00', 0)],
    },
  ])

export const followCode = qrPicture('https://weixin.example.com/follow')
