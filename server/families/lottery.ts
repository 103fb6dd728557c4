import { giveCourse } from '../data/courses'
import { dayText, pastTime, timeText, today } from '../data/dates'
import { extendMembership } from '../data/memberships'
import { changePoints } from '../data/points'
import { prizePicture } from '../pictures'
import { answer, atStart, pageOf, refuse, remembered, success } from '../respond'
import { companions, sampleUser, type User } from '../users'

interface Award {
  id: number
  name: string
  /** Gives the prize to the user who taps "去使用". */
  hand: (user: User) => void
}

const points = (score: number) => (user: User) => changePoints(user, score, '幸运抽奖')
const membership = (days: number) => (user: User) => extendMembership(user, user.level || 1, days)

const noWin: Award = { id: 5, name: '谢谢惠顾', hand() {} }

/** The awards, in the order in which they stand around the draw button. */
const awards: Award[] = [
  { id: 1, name: '100积分', hand: points(100) },
  { id: 2, name: '会员3天', hand: membership(3) },
  { id: 3, name: '20积分', hand: points(20) },
  { id: 4, name: '伦理课', hand: user => giveCourse(user, 222) },
  noWin,
  { id: 6, name: '50积分', hand: points(50) },
  { id: 7, name: '会员7天', hand: membership(7) },
  { id: 8, name: '10积分', hand: points(10) },
]

/** Each user draws these awards in this order, over and over. The numbers are indexes in `awards`. */
const turns = [5, 4, 1, 3, 0, 7]

interface Prize {
  id: number
  award: Award
  time: string
  /** Whether the user has used the prize. 0: not yet, 1: yes */
  status: number
}

/** When a prize expires, three days after it was won. In Unix seconds. */
const endOf = ({ time }: Prize) => Date.parse(time) / 1000 + 3 * 86_400

/** The state of a prize. 0: not used yet, 1: used, -1: expired */
const statusOf = (prize: Prize) => (prize.status || endOf(prize) > Date.now() / 1000 ? prize.status : -1)

const chances = (user: User) => remembered(user, `grid ${today()}`, () => ({ left: 2, shares: 0 }))

const draws = (user: User) => remembered(user, 'grid draws', () => ({ made: 0 }))

/** The prizes of one user, the newest first. */
const prizesOf = (user: User) =>
  remembered<Prize[]>(user, 'grid prizes', () =>
    user === sampleUser
      ? [
          { id: 3, award: awards[6]!, time: pastTime(2), status: 0 },
          { id: 2, award: awards[0]!, time: pastTime(4), status: 1 },
          { id: 1, award: awards[2]!, time: pastTime(9), status: 0 },
        ]
      : [],
  )

interface Win {
  nickname: string
  lottery_name: string
  create_time: string
}

/** What all users have won, the newest first. */
let wins: Win[] = []

atStart(() => {
  const winning = awards.filter(award => award !== noWin)
  wins = companions.slice(0, 25).map(({ nickname }, i) => ({
    nickname,
    lottery_name: winning[(i * i) % winning.length]!.name,
    create_time: dayText(new Date(), -Math.floor(i / 6)),
  }))
})

answer('lottery/index', ({ user }) =>
  success({
    num: chances(user).left,
    log: wins.slice(0, 5).map(({ nickname, lottery_name }) => ({ nickname, remark: `抽中${lottery_name}` })),
    awards: awards.map(award => ({ id: award.id, name: award.name, icon: prizePicture(award.name) })),
  }),
)

answer('lottery/lucky', ({ user, fields }) => {
  if (Number(fields.type) !== 2) return success(pageOf(wins, fields))
  const prizes = prizesOf(user).map(prize => ({
    id: prize.id,
    lottery_icon: prizePicture(prize.award.name),
    lottery_name: prize.award.name,
    create_time: prize.time,
    status: statusOf(prize),
    invalid_time: endOf(prize),
  }))
  return success(pageOf(prizes, fields))
})

answer('lottery/award_action', ({ user }) => {
  const chance = chances(user)
  if (!chance.left) return refuse('抽奖次数已用完，分享给好友可增加次数')
  chance.left--
  const award = awards[turns[draws(user).made++ % turns.length]!]!
  if (award !== noWin) {
    const prizes = prizesOf(user)
    prizes.unshift({ id: prizes.length + 1, award, time: timeText(), status: 0 })
    wins.unshift({ nickname: user.nickname, lottery_name: award.name, create_time: today() })
  }
  return success({ id: award.id })
})

/** The first share of a day earns a draw, the second earns nothing, and further ones are refused. */
answer('lottery/share_action', ({ user }) => {
  const chance = chances(user)
  if (++chance.shares > 2) return refuse('今日分享次数已达上限')
  const num = chance.shares === 1 ? 1 : 0
  chance.left += num
  return success({ num })
})

answer('lottery/use_action', ({ user, fields }) => {
  const prize = prizesOf(user).find(({ id }) => id === Number(fields.id))
  if (!prize) return refuse('奖品不存在')
  if (statusOf(prize)) return refuse(prize.status ? '奖品已使用' : '奖品已失效')
  prize.status = 1
  prize.award.hand(user)
  return success()
})
