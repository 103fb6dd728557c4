import { remembered } from '../answers'
import { regulars, type User } from '../users'

/** What teachers explained, by question. */
const explained: Record<number, { explain: string; explain_image: string; explain_video: string }> = {
  1: {
    explain:
      '心肌梗死的题先找“首先”两个字。发病早期每多走一步路，心肌就多耗一份氧，所以卧床和吸氧永远排在检查、饮食和宣教前面。心电图的看法我画在图里，抢救的顺序见视频。',
    explain_image: '/files/media/ecg.svg',
    explain_video: '/files/media/ecg.webm',
  },
}

/** What a user asked, by question. */
const asked = (user: User) =>
  remembered(
    user,
    'doubts',
    () =>
      new Map(
        regulars.includes(user)
          ? [[2, '夜间阵发性呼吸困难不是更典型吗，为什么最早出现的是劳力性呼吸困难？']]
          : [],
      ),
  )

export function doubtOn(user: User, question: number) {
  const own = asked(user).get(question)
  const answer = explained[question]
  return {
    dl: own ? { question: own } : null,
    info: answer ? { id: question, exam_id: question, ...answer } : null,
  }
}

export const ask = (user: User, question: number, text: string) => asked(user).set(question, text)
