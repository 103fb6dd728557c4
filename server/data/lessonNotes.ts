import { regulars, sampleUser } from '../users'
import { dayText } from './checkins'
import { noteBoard, written } from './noteBoards'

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

/** What candidates wrote about lessons: everybody once. */
export const lessonNotes = noteBoard(lesson =>
  regulars.map((author, i) => ({
    ...written(author, texts[(i + lesson) % texts.length]!),
    object_id: lesson,
    create_time: dayText(new Date(), -1 - i),
    likes: (i * 3) % 7,
    likedBy: new Set(),
    replies: i % 3 === 1 ? [written(sampleUser, '谢谢分享！')] : [],
  })),
)
