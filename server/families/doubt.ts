import { answer, refuse, success } from '../answers'
import { ask, doubtOn } from '../data/doubts'
import { onQuestion } from '../data/questions'

answer(
  'doubt/exam',
  onQuestion((id, { user }) => success(doubtOn(user, id))),
)

answer(
  'doubt/question',
  onQuestion((id, { fields, user }) => {
    const question = String(fields.question ?? '').trim()
    if (!question) return refuse('请输入你的问题')
    if (doubtOn(user, id).dl) return refuse('你已经问过这道题了')
    ask(user, id, question)
    return success()
  }),
)
