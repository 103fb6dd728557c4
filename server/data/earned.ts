import { picture } from '../pictures'
import { remembered } from '../respond'
import { regulars, sampleUser, type User } from '../users'
import { notify } from './channels'
import { checkinsOf } from './checkins'
import { dayNumber, pastTime, today } from './dates'
import { practiceFigures } from './doneQuestions'
import { pointsEarned } from './points'
import { notedQuestions, notesBy } from './questionNotes'

const levelNames = ['学徒', '学士', '硕士', '博士']

/** A user's level and its name. The level rises with the days on which the user has practised. */
export function levelOf(user: User) {
  const level = Math.min(9, 1 + Math.floor(checkinsOf(user).days.size / 20))
  return { level, level_name: levelNames[Math.floor(level / 3)]! }
}

interface Like {
  liker: User
  day: string
  /** The text that was liked. */
  content: string
}

/** Likes that a user's notes have received, newest first. */
export const likesOf = (user: User): Like[] =>
  remembered(user, 'likes', () => {
    const likers = regulars.filter(({ id }) => id !== user.id)
    const notes = notesBy(user)
    const length = user === sampleUser ? 23 : regulars.includes(user) ? 4 * user.level : 0
    return Array.from({ length }, (_, i) => ({
      liker: likers[i % likers.length]!,
      day: pastTime(1 + i).slice(0, 10),
      content: notes[i % notes.length]!.content,
    }))
  })

export function likeRecord({ liker, day, content }: Like) {
  const daysAgo = dayNumber(today()) - dayNumber(day)
  return {
    member_id: liker.id,
    avatar: liker.avatar,
    nickname: liker.nickname,
    create_time: daysAgo ? `${daysAgo}天前` : '今天',
    content,
  }
}

/** Saves that `liker` likes one of the user's notes or, if not `isLiked`, no longer does. `content`: the note's text */
export function noteLike(user: User, liker: User, content: string, isLiked: boolean) {
  const likes = likesOf(user)
  if (!isLiked) {
    const latest = likes.findIndex(like => like.liker === liker && like.content === content)
    likes.splice(latest, 1)
    return
  }
  likes.unshift({ liker, day: today(), content })
  notify(user, '获赞', `${liker.nickname} 赞了你的内容`)
}

/** All medals, with the stars that a user has earned. */
export function medalsOf(user: User) {
  const medals: [name: string, reached: number, unit: string, stars: number[]][] = [
    ['打卡达人', checkinsOf(user).days.size, '天打卡', [7, 30, 100]],
    ['人气之星', likesOf(user).length, '次获赞', [1, 10, 50]],
    ['积分大户', pointsEarned(user), '积分', [100, 1000, 10_000]],
    ['题库学霸', practiceFigures(user).done_num, '道题', [100, 1000, 5000]],
    ['笔记能手', notedQuestions(user).length, '条笔记', [1, 5, 20, 100]],
    ['分享使者', 0, '次分享', [1, 10, 50]],
  ]
  return medals.map(([name, reached, unit, stars]) => ({
    name,
    icon: picture('medal', name[0]!),
    star: Math.min(3, stars.filter(star => reached >= star).length),
    items: stars.map(star => ({ desc: `累计${star}${unit}` })),
  }))
}
