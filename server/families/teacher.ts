/*
 * Lets a user save a teacher's picture and nickname and get a link that carries the teacher's
 * `tid`. The welfare paths take such a `tid` and answer with the study plan.
 */
import { saveTeacher, type Teacher, teacherRecord } from '../data/nationalExams'
import { teacherPlan } from '../data/studyPlans'
import { answer, refuse, success } from '../respond'

const recordOf = ({ tid, img, nickname }: Teacher, request: Request) => ({
  tid,
  img,
  nickname,
  url: new URL(`/#/pages/subscribe/subscribe2?tid=${tid}`, request.url).href,
})

answer('teacher/index', ({ fields: { img, nickname }, user, request }) => {
  // Any method but POST only reads. A user without a saved teacher gets an empty `tid` instead of
  // a refusal.
  if (request.method !== 'POST') {
    const teacher = teacherRecord(user)
    return success(teacher ? recordOf(teacher, request) : { tid: '' })
  }
  if (!img) return refuse('请上传二维码')
  // A nickname of nothing but spaces is refused too, but an accepted one is saved untrimmed.
  if (!nickname?.trim()) return refuse('请输入老师昵称')
  return success(recordOf(saveTeacher(user, { img, nickname }), request))
})

for (const path of ['teacher/welfare', 'teacher/welfare_index'])
  answer(path, ({ user, fields }) => {
    const plan = teacherPlan(user, fields.tid)
    return plan ? success(plan) : refuse('老师的学习计划不存在')
  })
