import { picture, prizePicture, qrPicture } from '../pictures'
import { atStart, morePages, refuse, remembered, success } from '../respond'
import { companions, sampleUser, type User } from '../users'
import { campaignShare, examType } from './campaignOffers'
import { giveCourse } from './courses'
import { pastTime, timeText, today } from './dates'
import { extendMembership } from './memberships'

interface Award {
  id: string
  name: string
  /** Gives the prize to the user who has scanned the prize's QR code. Missing for prizes that come by post. */
  hand?: (user: User) => void
}

const noWin: Award = { id: '64e856de8a4db177a25889b5', name: '谢谢参与' }

const awards: Award[] = [
  {
    id: '64e856de8a4db177a25889b0',
    name: '体验会员7天',
    hand: user => extendMembership(user, user.level || 1, 7),
  },
  // Prizes without `hand`, like this mug, come by post. Users get the others by scanning a QR code.
  { id: '64e856de8a4db177a25889b1', name: '夜班保温杯' },
  { id: '64e856de8a4db177a25889b2', name: '护理管理课', hand: user => giveCourse(user, 222) },
  { id: '64e856de8a4db177a25889b3', name: '备考笔记本' },
  noWin,
  {
    id: '64e856de8a4db177a25889b4',
    name: '体验会员3天',
    hand: user => extendMembership(user, user.level || 1, 3),
  },
]

/** The order in which each user draws the awards, over and over. Each number is an index in the list `awards`. */
const turns = [0, 4, 1, 2, 5, 3]

interface Draw {
  id: number
  user: User
  award: Award
  time: string
  handed?: boolean
}

/** What all users have drawn at the prize wheel, the newest first. */
let draws: Draw[] = []

atStart(() => {
  const winning = awards.filter(award => award !== noWin)
  draws = [...companions.slice(0, 24), sampleUser].map((user, i) => ({
    id: 9125 - i,
    user,
    award: winning[(i * i + 1) % winning.length]!,
    time: pastTime((i + 1) / 9 + ((3 * i) % 5) / 97),
  }))
})

const chances = (user: User) => remembered(user, 'wheel', () => ({ left: 3, shared: '', drawn: 0 }))

const codeOf = ({ id, award }: Draw, site: string) =>
  award.hand ? qrPicture(new URL(`/#/pages/activity/weekLottery/get?id=${id}`, site).href) : ''

const rowOf = (draw: Draw, site: string) => ({
  nickname: draw.user.nickname,
  lottery_name: draw.award.name,
  create_time: draw.time,
  er_code: codeOf(draw, site),
})

export const wheelPage = (user: User) =>
  success({
    info: { lottery_num: chances(user).left, type: examType(user, 'summer').type },
    awards: awards.map(award => ({ id: award.id, name: award.name, icon: prizePicture(award.name) })),
    share: campaignShare(user, '转一转，好礼到手'),
  })

export function drawOnWheel(user: User, site: string) {
  const chance = chances(user)
  if (!chance.left) return refuse('抽奖次数已用完')
  chance.left--
  const award = awards[turns[chance.drawn++ % turns.length]!]!
  const draw = { id: 9101 + draws.length, user, award, time: timeText() }
  draws.unshift(draw)
  return success({ info: { lottery_id: award.id, ...rowOf(draw, site) } })
}

export function wheelLog(user: User, { type, page, limit }: Record<string, unknown>, site: string) {
  const isOwn = Number(type) === 1
  const shown = draws.filter(draw => draw.award !== noWin && (!isOwn || draw.user === user))
  const rows = shown.map(draw => ({ ...rowOf(draw, site), er_code: isOwn ? codeOf(draw, site) : undefined }))
  return success(morePages(rows, { page, limit }))
}

/** Lets a user turn the prize wheel once more because they have shared its page. This works once a day. */
export function shareWheel(user: User) {
  const chance = chances(user)
  if (chance.shared === today()) return success({ status: 0 }, '今天已经领过分享机会了，明天再来')
  chance.shared = today()
  chance.left++
  return success({ status: 1 })
}

/**
 * Answers the request of the page that a prize's QR code opens. Only the user who has won the prize receives it, and
 * only once.
 */
export function receivePrize(user: User, id: unknown) {
  const draw = draws.find(draw => draw.id === Number(id))
  if (!draw?.award.hand) return refuse('奖品不存在')
  if (draw.user !== user) return success({ status: 0 }, '这是别人的奖品，自己来抽一个吧')
  if (!draw.handed) draw.award.hand(user)
  draw.handed = true
  return success({ status: 1, info: { title: draw.award.name, image: picture('goods', draw.award.name) } })
}
