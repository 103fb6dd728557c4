import { remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { pastTime, timeText } from './dates'

const pointsKinds = { income: 1, spending: 2, expired: 3 }

interface PointsEntry {
  id: number
  type: number
  remark: string
  create_time: string
  /** The number of points, never negative: `type` tells whether the user got or lost them. */
  score: number
}

/** The points that the sample user got or lost before today. */
const past: [daysAgo: number, score: number, remark: string, expired?: true][] = [
  [1, 20, '每日签到'],
  [1.2, 10, '复习一道错题'],
  [2, 10, '每日签到'],
  [2, 20, '纠错被采纳'],
  [2.1, 5, '每日一练宝箱'],
  [3, -300, '兑换商品：不锈钢护士剪刀'],
  [3, 10, '每日签到'],
  [4, 20, '完成每日一练'],
  [5, 20, '完成每日一练'],
  [6, 20, '完成每日一练'],
  [8, -10, '每日一练补卡'],
  [9, 30, '邀请好友加入小组'],
  [13, 5, '阅读考点'],
  [17, 50, '完善个人资料'],
  [20, 10, '搜索考点'],
  [25, 300, '打卡挑战赛奖励'],
  [31, -40, '未使用积分到期', true],
  [40, 300, '模考优秀奖励'],
  [47, 50, '每日一练升级奖励'],
  [55, 245, '打卡挑战赛奖励'],
  [62, -15, '未使用积分到期', true],
]

/** All changes of a user's points, the newest first. They add up to the points that the user has. */
export const pointsEntries = (user: User): PointsEntry[] =>
  remembered(user, 'points', () => {
    const known = user === sampleUser ? past : []
    const first = user.points - known.reduce((sum, [, score]) => sum + score, 0)
    const all: typeof past = first ? [...known, [90, first, '新人礼包']] : known
    return all
      .map(([daysAgo, score, remark, expired]) => ({
        type: expired ? pointsKinds.expired : score > 0 ? pointsKinds.income : pointsKinds.spending,
        remark,
        // Users do the daily check-in early in the morning, not at the time of day that `pastTime` gives.
        create_time:
          remark === '每日签到'
            ? `${pastTime(daysAgo).slice(0, 10)} 06:${40 + 4 * daysAgo}:17`
            : pastTime(daysAgo),
        score: Math.abs(score),
      }))
      .sort((a, b) => b.create_time.localeCompare(a.create_time))
      .map((entry, i) => ({ id: all.length - i, ...entry }))
  })

/**
 * When a cancelled or refunded order gives points back, the remark on this change begins with this text. `pointsEarned`
 * recognises these points by it, so as not to count them a second time.
 */
export const refundRemark = '退回积分'

/** How many points a user has ever earned, including those that were spent later. */
export const pointsEarned = (user: User) =>
  pointsEntries(user)
    .filter(({ type, remark }) => type === pointsKinds.income && !remark.startsWith(refundRemark))
    .reduce((sum, { score }) => sum + score, 0)

/** Gives a user points, or takes them when `score` is negative. */
export function changePoints(user: User, score: number, remark: string) {
  if (!score) return
  const entries = pointsEntries(user)
  entries.unshift({
    id: entries.length + 1,
    type: score > 0 ? pointsKinds.income : pointsKinds.spending,
    remark,
    create_time: timeText(),
    score: Math.abs(score),
  })
  user.points += score
}
