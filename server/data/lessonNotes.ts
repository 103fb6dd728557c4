import { regulars } from '../users'
import { dayText } from './checkins'
import { newId, noteBoard } from './noteBoards'

/** Fifty characters: the longest text that stays unfolded. */
const fifty =
  '这一讲把泵血和血压讲得特别清楚，先看图再记口诀，晚上夜班回来又听了一遍，终于分清左右心衰的表现了呢。'

const texts = [
  fifty,
  `${fifty}！`,
  '1.5倍速刚刚好，记得先看讲义。',
  '最后十分钟的总结一定要听。',
  '病例讲得很细，听完马上做题，正确率上来了。',
]

/** What candidates wrote about lessons: everybody once, the user too. */
export const lessonNotes = noteBoard('lesson notes', (_, lesson) =>
  regulars.map((author, i) => ({
    id: newId(),
    object_id: lesson,
    member_id: author.id,
    nickname: author.nickname,
    unit_school: '',
    avatar: author.avatar,
    create_time: dayText(new Date(), -1 - i),
    content: texts[(i + lesson) % texts.length]!,
    like_num: (i * 3) % 7,
    like_status: 0,
    replies:
      i % 3 === 1
        ? [
            {
              id: newId(),
              content: '谢谢分享！',
              member_id: regulars[0]!.id,
              nickname: regulars[0]!.nickname,
            },
          ]
        : [],
  })),
)
