import { answer, refuse, success } from '../../answers'
import { campaignShare } from '../../data/campaignOffers'
import { campaignExams } from '../../data/courses'
import { claimCourse, courseGifts, coursesFor, examOf, hasCourse, isExam } from '../../data/giveaways'
import type { User } from '../../users'

const words = ['暂未解锁', '立即领取', '立即学习']

/** The last gift opens with the first two. */
function statusOf(user: User, exam: number, course: number) {
  const [first, second, ...others] = coursesFor(exam)
  if (hasCourse(user, course)) return 2
  const isLast = course === others.at(-2)
  return isLast && !(hasCourse(user, first!) && hasCourse(user, second!)) ? 0 : 1
}

answer('act/thanks/receive', ({ user, fields }) => {
  const exam = isExam(fields.type) ? Number(fields.type) : examOf(user)
  return success({
    lists: courseGifts(user, exam, 'harvest').map(({ name, course: cid, ...gift }) => {
      const status = statusOf(user, exam, cid)
      return { ...gift, cid, title: name, status, btn: words[status] }
    }),
    types: campaignExams.map(one => ({ ...one, act_status: one.type === exam ? 1 : 0 })),
    share: campaignShare(user, '感恩有你，好课相送'),
  })
})

answer('act/thanks/receive_action', ({ user, fields }) => {
  const exam = Number(fields.type)
  const course = Number(fields.cid)
  if (!isExam(exam) || !coursesFor(exam).includes(course)) return refuse('该礼物已下架')
  if (!statusOf(user, exam, course)) return refuse('先领取前两份礼物吧')
  return claimCourse(user, coursesFor(exam), course)
})
