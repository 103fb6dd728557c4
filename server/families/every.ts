/*
 * Runs the daily practice and what surrounds it: calendar and make-up days, question sets,
 * results, chests, levels and the reminder plan. A practice starts with every/index, which sends
 * the day's set and its turn number. every/submit_action gets that turn back, rebuilds the same
 * set to check the answers, and returns the id that every/fruit and every/parse need. Days are
 * handled as texts and compared as such. Points are spent on make-up days and earned by chests and
 * levels, in each case after the conditions have been checked.
 */
import { checkinsOf, streakOf } from '../data/checkins'
import { mayUse } from '../data/courses'
import { dayNumber, dayText, isDay, today } from '../data/dates'
import { examCountdown } from '../data/examGuide'
import { groupOf, levelOf, membersOf, openMembers, remindersOf } from '../data/groups'
import { allSubjects, chooseSubjects, chosenSubjects, planSubjects, practisingToday } from '../data/plans'
import { changePoints } from '../data/points'
import { rewardTask } from '../data/pointsTasks'
import { levelScore, levelUp, practiceLevel } from '../data/practiceLevels'
import {
  chestsOf,
  claimChest,
  closedDay,
  dailySet,
  handInPractice,
  isInTime,
  noteBegun,
  offersMore,
  practiceOf,
  practicesOf,
  sharingOf,
  turnOf,
} from '../data/practices'
import { preferencesOf } from '../data/preferences'
import { areAnswers, type Question, questionsFor } from '../data/questions'
import { accuracyOf, checkedAnswers, scoreOf } from '../data/results'
import { qrPicture } from '../pictures'
import { answer, refuse, success } from '../respond'
import { regulars, type User } from '../users'

const patchCost = 10

const rules = `<p>1. 每天的10道练习题交卷即打卡成功，有题没答也算。</p>
<p>2. 漏打的日子可以补卡，每补一天消耗 <span style="color: #ff83a8">${patchCost}积分</span>。</p>
<p>3. 加入之前的日子不能补卡。</p>`

answer(
  'every/calendar',
  ({ user, fields }) => {
    // The day of joining counts as the first one: someone who joined today has a join_day_num of
    // 1, not 0.
    const { joined, days } = checkinsOf(user)
    const year = Number(fields.year)
    const month = Number(fields.month)
    // Months count from 0 in Date, hence the minus 1. Day 0 of the following month is the last day
    // of the wanted one, so 2024 and 2 give February 1 and February 29. The range filter below
    // compares day texts, which works because their alphabetical order is that of the calendar.
    const first = dayText(new Date(year, month - 1, 1))
    const last = dayText(new Date(year, month, 0))
    return success({
      info: {
        join_day_num: dayNumber(today()) - dayNumber(dayText(joined)) + 1,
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
  // Today is excluded too, since a make-up is meant for days that have passed. The format has to
  // be checked first, because the comparisons of texts mean something only for proper days.
  if (!isDay(day) || day >= today()) return refuse('只能补以前的日子')
  if (day < dayText(joined)) return refuse('该天未注册，无法补卡！')
  if (days.has(day)) return refuse('该天已打卡')
  // A user with exactly 10 points can still pay. This comes after the check for a day already
  // done, so nobody pays twice for one day.
  if (user.points < patchCost) return refuse('您积分不足！')
  changePoints(user, -patchCost, '每日一练补卡')
  days.add(day)
  return success()
})

/**
 * Whether today's practice is done. `status` 1: not yet, 2: yes, but there are more sets to do, 3: all sets are done.
 * Only with 3, `id` is the id of the last result.
 */
answer('every/basic', ({ user }) => {
  const day = today()
  if (offersMore(user, day)) return success({ status: checkinsOf(user).days.has(day) ? 2 : 1, id: 0 })
  const todays = practicesOf(user).filter(practice => practice.day === day)
  // Relies on offersMore being true as long as there is no result for today. If that changed,
  // at(-1) would give undefined and reading its id would throw.
  return success({ status: 3, id: todays.at(-1)!.id })
})

/** The question bank that the daily practice belongs to. */
const course_id = 101

/**
 * The daily practice calls the picture of a question `subject_img`. Its path is sent without `/files`, because the app
 * adds this itself, as the address of its picture server.
 */
const dailyQuestion = ({ image, ...question }: Question) => ({
  ...question,
  subject_img: String(image).replace(/^\/files/, ''),
})

const noPractice = refuse('练习记录不存在')

answer('every/index', ({ fields, user, request }) => {
  const day = String(fields.date ?? today())
  const reason = closedDay(user, day)
  if (reason) return refuse(reason)
  // Comes after the refusal, so a closed day isn't noted as begun.
  noteBegun(user, day)
  // Only the text "0" turns "again" off. A missing type, or the number 0, counts as wanting
  // another set.
  const turn = turnOf(user, day, { again: fields.type !== '0' })
  return success({
    info: {
      day,
      /** Which of the day's question sets this is, counted from 0. The app sends it back with the user's answers. */
      may: String(turn),
      course_id,
      index_name: turn ? '' : '名师备考公开课，限时免费领取',
      index_url: turn ? '' : new URL('/#/pages/course_purchase/course?id=1674', request.url).href,
    },
    lists: questionsFor(user, dailySet(user, day, turn).map(dailyQuestion)),
  })
})

answer('every/submit_action', ({ fields, user }) => {
  const { exams } = fields
  const day = String(fields.day)
  const turn = Number(fields.may)
  const reason = closedDay(user, day)
  if (reason) return refuse(reason)
  // Turns up to the current one are accepted, so a set that was opened earlier can still be handed
  // in, but one that hasn't been reached can't. A missing may becomes NaN and fails the integer
  // check.
  if (!Number.isInteger(turn) || turn < 0 || turn > turnOf(user, day)) return refuse('练习不存在')
  const questions = dailySet(user, day, turn)
  // The whole set has to come back, including questions left blank. If exams is missing, its
  // length is undefined and differs as well.
  if (exams?.length !== questions.length || !areAnswers(questions, exams)) return refuse('答案有误')
  const answers = new Map<number, string>(
    exams.map(({ id, answer }: { id: unknown; answer: string }) => [Number(id), answer]),
  )
  // Blank answers are allowed, but not nothing else: for ten questions, nine blanks and one answer
  // pass.
  if (![...answers.values()].some(Boolean)) return refuse('请至少做完一题')
  // Being in time decides only about the reward. A late practice is still handed in below and gets
  // its result.
  if (isInTime(user, day)) rewardTask(user, 'practice')
  return success({ id: handInPractice(user, { day, turn, questions, answers }) })
})

function groupFor(user: User) {
  // Having no group isn't an error: every/fruit then sends null for the group beside the normal
  // result.
  const group = groupOf(user)
  if (!group) return null
  const { name, signature, members } = group
  return {
    name,
    signature,
    level: levelOf(members.length),
    group_desc: '<p>组员每天完成每日一练，小组就能升级，升级后每人可得积分奖励。</p>',
    members: membersOf(group).map(({ id, avatar, nickname }) => ({ id, avatar, nickname })),
    undone_num: openMembers(group).length,
    remind_status: remindersOf(group).sent ? 1 : 0,
  }
}

function praiseFor(score: number) {
  if (score === 100) return '全部答对，太棒了！'
  // 59 gets the advice to read the explanations, and 60 to 99 the encouragement.
  return score < 60 ? '先看解析，再把错题做一遍。' : '离满分只差几道题啦！'
}

answer('every/fruit', ({ fields, user }) => {
  const practice = practiceOf(user, fields.id)
  if (!practice) return noPractice
  return success({
    info: {
      share_status: sharingOf(user).done ? 1 : 0,
      day: practice.day,
      correct_rate: accuracyOf(practice),
      every_tips: `<p>${praiseFor(scoreOf(practice))}扫码进群，<b>每天有老师答疑</b>。</p>`,
      every_er_code: qrPicture('每日一练答疑群'),
      button_name: '/files/home/practice.svg',
      button_url: '/pages/free/free',
    },
    group: groupFor(user),
  })
})

answer('every/share_action', ({ user }) => {
  sharingOf(user).done = true
  return success()
})

answer('every/parse', ({ fields, user }) => {
  const practice = practiceOf(user, fields.id)
  if (!practice) return noPractice
  return success({
    info: {
      basic_name: '护士资格题库',
      day: practice.day,
      step: offersMore(user, practice.day) ? 1 : 0,
      course_id,
      buy_status: mayUse(user, course_id) ? 1 : 0,
    },
    lists: questionsFor(user, checkedAnswers(practice).map(dailyQuestion)),
  })
})

answer('every/box_level', ({ user }) => {
  const streak = streakOf(checkinsOf(user).days)
  // A chest has status 0 until its task is reached, 1 while it can be claimed, and another value
  // once claimed. left_num counts the nonzero ones, so claimed chests stay in the count.
  const chests = chestsOf(user)
  const { icon, percentage } = practiceLevel(user)
  const box_icon = '/static/practice/chest.png'
  return success({
    box: {
      left_num: chests.filter(({ status }) => status).length,
      right_num: chests.length,
      box_icon,
      continua_num: streak,
    },
    level: { icon, percentage },
    tasks: chests.map(({ score, ...task }) => ({ ...task, icon: box_icon })),
  })
})

answer('every/box_action', ({ fields, user }) => {
  const chest = chestsOf(user).find(({ id }) => id === Number(fields.id))
  // An unknown id has no status and gets the same text as a chest whose task isn't reached yet.
  if (chest?.status !== 1) return refuse(chest?.status ? '宝箱已领取' : '还没有达成任务')
  claimChest(user, chest.id)
  changePoints(user, chest.score, '每日一练宝箱')
  return success({ score: chest.score })
})

answer('every/level', ({ user }) => success({ info: practiceLevel(user) }))

answer('every/level_action', ({ user }) => {
  // Status 2 means that the next level has been reached but not yet taken. The level is raised by
  // this call, not by practising, and the points belong to that step.
  if (practiceLevel(user).status !== 2) return refuse('还没有达到下一等级')
  levelUp(user)
  changePoints(user, levelScore, '每日一练升级奖励')
  return success({ score: levelScore })
})

answer('every/plan', ({ user }) => {
  const subjects = chosenSubjects(user)
  const { status, remind_time } = preferencesOf(user).reminder
  const total = planSubjects.reduce((sum, { exam_num }) => sum + exam_num, 0)
  // Comparing the lengths is enough as long as the chosen subjects are distinct ids from the plan.
  const isAll = subjects.length === planSubjects.length
  return success({
    avatars: regulars.slice(5, 10).map(({ avatar }) => avatar),
    info: {
      exam_text: `<p>${examCountdown()}</p>`,
      remind_time,
      remind_status: status,
      person_num: practisingToday,
    },
    lists: [
      { id: 'all', name: '全选', exam_num: total, status: isAll ? 1 : 0 },
      // If the user has chosen all subjects, only the entry "全选" (all subjects) is marked.
      ...planSubjects.map(subject => ({
        ...subject,
        status: !isAll && subjects.includes(subject.id) ? 1 : 0,
      })),
    ],
  })
})

answer('every/plan_action', ({ fields, user }) => {
  // Accepts the word "all" or ids joined by commas. "3,,5" gives 3 and 5, because empty parts are
  // dropped before Number would turn them into 0.
  const ids =
    fields.ids === 'all'
      ? allSubjects()
      : String(fields.ids || '')
          .split(',')
          .filter(Boolean)
          .map(Number)
  if (!ids.length) return refuse('你最少选择一项')
  // An unreadable part has become NaN, which isn't among the subjects, so it is refused here. One
  // bad id rejects the whole choice.
  if (!ids.every(id => allSubjects().includes(id))) return refuse('科目不存在')
  chooseSubjects(user, ids)
  // Changes the stored reminder in place, so other settings in it stay. This comes after the
  // checks, so a refused choice of subjects doesn't alter the reminder either.
  Object.assign(preferencesOf(user).reminder, {
    status: Number(fields.status),
    remind_time: String(fields.remind_time),
  })
  return success()
})
