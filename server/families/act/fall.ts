import { campaignShare } from '../../data/campaignOffers'
import { catalogueVisits } from '../../data/catalogue'
import { checkinsOf } from '../../data/checkins'
import { giveCourse } from '../../data/courses'
import { campaignDays, today } from '../../data/dates'
import { extendMembership } from '../../data/memberships'
import { satMonthlyExam } from '../../data/mockExams'
import { watchedBy } from '../../data/watched'
import { picture, qrPicture } from '../../pictures'
import { answer, atStart, morePages, refuse, remembered, success } from '../../respond'
import { companions, type User } from '../../users'

interface Gift {
  id: number
  name: string
  num: number
  /** If the gift is a course: the courses from which the user chooses one. */
  items?: { title: string; course_id: number }[]
}

/**
 * What users can buy with the points of this campaign, at the price `num`. The 100 points that everybody starts with,
 * seven days of study and the first five tasks are just enough for all gifts.
 */
const gifts: Gift[] = [
  {
    id: 1,
    name: '专业精讲课',
    num: 60,
    items: [
      { title: '护士资格', course_id: 222 },
      { title: '初级护师', course_id: 430 },
      { title: '主管护师', course_id: 440 },
    ],
  },
  { id: 2, name: '体验会员7天', num: 40 },
  {
    id: 3,
    name: '考前题库',
    num: 100,
    items: [
      { title: '护士资格', course_id: 179 },
      { title: '初级护师', course_id: 104 },
      { title: '主管护师', course_id: 103 },
    ],
  },
  {
    id: 4,
    name: '考前押题课',
    num: 35,
    items: [
      { title: '护士资格', course_id: 426 },
      { title: '初级护师', course_id: 436 },
      { title: '主管护师', course_id: 446 },
    ],
  },
]

/** The task "学习一节视频课" asks for a lesson of this course. */
const taskCourse = 213

const tasks = [
  { name: '分享活动给好友', num: 10, btn: '去分享' },
  { name: '关注公众号', num: 20, btn: '去关注' },
  { name: '逛逛备考笔记', num: 10, btn: '去看看' },
  { name: '学习一节视频课', num: 30, btn: '去学习' },
  { name: '参加本月模考', num: 30, btn: '去模考' },
  { name: '看看精选资料', num: 10, btn: '去逛逛' },
]

/** How many persimmons (the points of this campaign) a user earns on each day of study. */
const perDay = 5

const stateOf = (user: User) =>
  remembered(user, 'fall', () => ({
    done: new Set<number>(),
    exchanged: new Set<number>(),
    claimed: new Set<number>(),
    /**
     * Whether the app has already asked the server if the user follows the official account. The sample server can't
     * find out who follows the account, so it answers no the first time and yes from then on.
     */
    asked: false,
  }))

/** When the server starts, it is the fourth of the campaign's seven days, so the page shows past and future days. */
const studyDays = campaignDays(7, 3)

/** For tasks that users do on other pages: whether a user has done them. The keys are the tasks' indexes in `tasks`. */
const doneElsewhere: Record<number, (user: User) => boolean> = {
  3: user => [...watchedBy(user).keys()].some(lesson => Math.floor(lesson / 100) === taskCourse),
  4: user => satMonthlyExam(user, studyDays()[0]!),
  5: user => catalogueVisits(user).made,
}

const isDone = (user: User, task: number) => stateOf(user).done.has(task) || !!doneElsewhere[task]?.(user)

/** The persimmons (the points of this campaign) that a user has earned and not spent yet. */
function persimmons(user: User) {
  const days = studyDays().filter(day => checkinsOf(user).days.has(day)).length
  const earned = tasks.reduce((sum, { num }, i) => sum + (isDone(user, i) ? num : 0), 0)
  const spent = gifts.reduce((sum, { id, num }) => sum + (stateOf(user).exchanged.has(id) ? num : 0), 0)
  return 100 + perDay * days + earned - spent
}

const giftPicture = ({ name }: { name: string }) => picture('goods', name)

interface Exchange {
  user: User
  gift_name: string
}

/** The gifts that users got for their persimmons (the points of this campaign), the newest first. */
let log: Exchange[] = []
atStart(() => {
  log = companions.slice(0, 23).map((user, i) => ({ user, gift_name: gifts[(i * i) % 3]!.name }))
})

answer('act/fall/index', ({ user, request }) =>
  success({
    info: {
      persimmon_num: persimmons(user),
      er_code: qrPicture('https://example.com/fall/gifts'),
      gzh_code: qrPicture('https://example.com/fall/account'),
      xhs_url: new URL('/act/camp/rules', request.url).href,
      create_time: today(),
    },
    gifts: gifts.map(gift => ({
      ...gift,
      icon: giftPicture(gift),
      status: stateOf(user).exchanged.has(gift.id) ? 1 : 0,
    })),
    everyday: studyDays().map((day, i) => ({
      name: `第${i + 1}天`,
      status: checkinsOf(user).days.has(day) ? 1 : 0,
      num: perDay,
    })),
    tasks: tasks.map((task, i) => ({
      ...task,
      status: isDone(user, i) ? 1 : 0,
      course_id: i === 3 ? taskCourse : 0,
    })),
    share: campaignShare(user, '学习得柿子，好礼换不停'),
  }),
)

answer('act/fall/logs', ({ user, fields }) => {
  const shown = log.filter(entry => Number(fields.type) !== 1 || entry.user === user)
  const rows = shown.map(({ user, gift_name }) => ({ nickname: user.nickname, gift_name }))
  return success(morePages(rows, fields))
})

answer('act/fall/share_action', ({ user }) => {
  stateOf(user).done.add(0)
  return success({ persimmon_num: persimmons(user) })
})

answer('act/fall/gzh', ({ user }) => {
  const state = stateOf(user)
  const subscribe = state.asked ? 1 : 0
  state.asked = true
  if (subscribe) state.done.add(1)
  return success({ subscribe, persimmon_num: subscribe && tasks[1]!.num })
})

answer('act/fall/xhs', ({ user }) => {
  const isNew = !isDone(user, 2)
  stateOf(user).done.add(2)
  return success({ persimmon_num: isNew ? tasks[2]!.num : 0 })
})

answer('act/fall/exchange', ({ user, fields }) => {
  const gift = gifts.find(({ id }) => id === Number(fields.id))
  if (!gift) return refuse('礼物不存在')
  const state = stateOf(user)
  if (state.exchanged.has(gift.id)) return refuse('您已兑换过了')
  const course = Number(fields.course_id)
  if (gift.items ? !gift.items.some(({ course_id }) => course_id === course) : course)
    return refuse('请选择你的专业')
  if (persimmons(user) < gift.num) return refuse('柿子不足，快去做任务吧')
  state.exchanged.add(gift.id)
  log.unshift({ user, gift_name: gift.name })
  if (course) giveCourse(user, course)
  else extendMembership(user, user.level || 1, 7)
  return success()
})

const rewards = [
  { id: 11, name: '备考公开课', receive_num: 2310 },
  { id: 12, name: '体验会员3天', receive_num: 865 },
  { id: 13, name: '5元返现券', receive_num: 97 },
]

/**
 * The state of a reward. 0: not earned yet, 1: can be claimed, 2: claimed. Only the membership has to be earned: the
 * user must first exchange persimmons for a gift.
 */
const rewardStatus = (user: User, id: number) => {
  const { claimed, exchanged } = stateOf(user)
  if (claimed.has(id)) return 2
  return id === 12 && !exchanged.size ? 0 : 1
}

answer('act/fall/receive', ({ user }) =>
  success({
    lists: rewards.map(reward => ({
      ...reward,
      icon: giftPicture(reward),
      status: rewardStatus(user, reward.id),
    })),
    share: campaignShare(user, '学习得柿子，好礼换不停'),
  }),
)

answer('act/fall/receive_action', ({ user, fields }) => {
  const id = Number(fields.id)
  if (!rewards.some(reward => reward.id === id)) return refuse('奖励不存在')
  const status = rewardStatus(user, id)
  if (status !== 1) return refuse(status ? '您已领取过了' : '先去兑换一份礼物吧')
  stateOf(user).claimed.add(id)
  if (id === 11) giveCourse(user, 1674)
  if (id === 12) extendMembership(user, user.level || 1, 3)
  return success(null, '领取成功')
})
