import { answer, refuse, success } from '../answers'
import { ask, doubtOn } from '../data/doubts'

answer('doubt/exam', ({ fields, user }) => success(doubtOn(user, Number(fields.exam_id))))

answer('doubt/question', ({ fields, user }) => {
  if (doubtOn(user, Number(fields.exam_id)).dl) return refuse('你已经问过这道题了')
  ask(user, Number(fields.exam_id), String(fields.question))
  return success()
})
