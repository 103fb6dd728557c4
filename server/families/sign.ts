/*
 * Runs the daily sign-in: the page with its round of boxes, the sign-in that brings points, and
 * the log of points. The page and the sign-in both use `todaysBox`, so the box that is shown and
 * the score that is given follow from the same streak.
 */
import { streakOf } from '../data/checkins'
import { today } from '../data/dates'
import { changePoints, pointsEntries } from '../data/points'
import { taskRows } from '../data/pointsTasks'
import { signedToday, signInScores, signInsOf } from '../data/signIns'
import { qrPicture } from '../pictures'
import { answer, pageOf, refuse, success } from '../respond'
import type { User } from '../users'

/** Which day of the seven-day round today is, counted from 0. The page shows a box for each of these days. */
function todaysBox(user: User) {
  // Today's own sign-in is subtracted, so only the days before today count. With seven scores, a
  // streak of 9 that includes today gives 8, and 8 % 7 is box 1.
  const before = streakOf(signInsOf(user)) - (signedToday(user) ? 1 : 0)
  return before % signInScores.length
}

const sign_rule = `<p>1. 每天可签到一次，连续签到7天为一轮，第七天可得礼盒。</p>
<p>2. 中断签到后，从第一天重新开始。</p>
<p>3. 积分可在<b>积分商城</b>兑换好物，或在购买课程时抵扣。</p>`

answer(
  'sign/index',
  ({ user }) =>
    success({
      info: {
        num: todaysBox(user),
        score: user.points,
        day_num: streakOf(signInsOf(user)),
        sign_status: signedToday(user) ? 1 : 0,
        sign_rule,
      },
      box: signInScores.map(score => ({ score })),
      lists: taskRows(user).map(task => ({ ...task, gzh_icon: qrPicture('岚川护理 公众号') })),
    }),
  'user',
)

answer(
  'sign/sign_action',
  ({ user }) => {
    // This check comes before any change. Without it, a second request on the same day would add
    // points again.
    if (signedToday(user)) return refuse('今天已经签到过了')
    const score = signInScores[todaysBox(user)]!
    signInsOf(user).add(today())
    changePoints(user, score, '每日签到')
    return success({ score })
  },
  'user',
)

const rule = `<p>1. 签到、每日一练、阅读考点和邀请好友都能获得积分。</p>
<p>2. 积分可在<b>积分商城</b>兑换好物，购买商品时100积分可抵扣1元。</p>
<p>3. 积分自获得之日起一年内有效，过期自动清零。</p>`

answer(
  'sign/details',
  ({ user, fields }) => {
    // Filtering comes before paging, so the pages count only entries of the requested type.
    // Without a `type`, the comparison is with NaN and the list is empty.
    const entries = pointsEntries(user).filter(({ type }) => type === Number(fields.type))
    return success({ ...pageOf(entries, fields), rule })
  },
  'user',
)
