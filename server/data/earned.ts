import { remembered } from '../answers'
import { picture } from '../pictures'
import { sampleUser, type User, users } from '../users'
import { checkinsOf } from './checkins'

const contents = [
  '右心衰看体循环，左心衰看肺循环，记住这句就不会错了。',
  '题干里的时间和诱因圈出来，答案就出来一半。',
  '夜班后先补觉再做题，效率高得多。',
]

/** Likes that a user's notes have received, newest first. */
export const likesOf = (user: User) =>
  remembered(user, 'likes', () => {
    const likers = users.filter(({ id, mobile }) => id !== user.id && mobile)
    return Array.from({ length: user === sampleUser ? 23 : user.level * 4 }, (_, i) => {
      const { id, avatar, nickname } = likers[i % likers.length]!
      return {
        member_id: id,
        avatar,
        nickname,
        create_time: `${i + 1}天前`,
        content: contents[i % contents.length]!,
      }
    })
  })

/** All medals, with the stars that a user has earned. */
export function medalsOf(user: User) {
  const medals: [name: string, reached: number, unit: string, stars: number[]][] = [
    ['打卡达人', checkinsOf(user).days.size, '天打卡', [7, 30, 100]],
    ['人气之星', likesOf(user).length, '次获赞', [1, 10, 50]],
    ['积分大户', user.points, '积分', [100, 1000, 10_000]],
  ]
  return medals.map(([name, reached, unit, stars]) => ({
    name,
    icon: picture('avatar', name[0]!),
    star: stars.filter(star => reached >= star).length,
    items: stars.map(star => ({ desc: `累计${star}${unit}` })),
  }))
}
