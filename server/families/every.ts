import { answer, refuse, success } from '../answers'
import { checkinsOf, dayText } from '../data/checkins'

const patchCost = 10

const rules = `<p>1. 每天完成10道练习题即打卡成功。</p>
<p>2. 漏打的日子可以补卡，每补一天消耗 <span style="color: #ff83a8">${patchCost}积分</span>。</p>
<p>3. 加入之前的日子不能补卡。</p>`

answer(
  'every/calendar',
  ({ user, fields }) => {
    const { joined, days } = checkinsOf(user)
    const year = Number(fields.year)
    const month = Number(fields.month)
    const first = dayText(new Date(year, month - 1, 1))
    // The last week of a calendar page reaches into the next month.
    const last = dayText(new Date(year, month, 6))
    return success({
      info: {
        join_day_num: Math.floor((Date.now() - joined.getTime()) / 86_400_000) + 1,
        do_day_num: days.size,
        join_time: Math.floor(joined.getTime() / 1000),
        score: user.points,
        bk_score: patchCost,
        bk_desc: rules,
      },
      lists: [...days].filter(day => day >= first && day <= last).sort(),
    })
  },
  'user',
)

answer('every/patch_action', ({ user, fields }) => {
  const { joined, days } = checkinsOf(user)
  const day = String(fields.day)
  if (!/^\d{4}-\d\d-\d\d$/.test(day) || day >= dayText(new Date())) return refuse('只能补以前的日子')
  if (day < dayText(joined)) return refuse('该天未注册，无法补卡！')
  if (days.has(day)) return refuse('该天已打卡')
  if (user.points < patchCost) return refuse('您积分不足！')
  user.points -= patchCost
  days.add(day)
  return success()
})

/** The exam subject decides where today's practice stands: to do, done, or one that the server names. */
answer('every/basic', ({ user }) => {
  const doneToday = checkinsOf(user).days.has(dayText(new Date()))
  if (user.subject === 13) return success({ status: 0, id: 15 })
  return success({ status: doneToday || user.subject === 12 ? 2 : 1, id: 0 })
})
