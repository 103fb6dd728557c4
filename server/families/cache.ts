import { answer, success } from '../answers'
import { answersOf, type CacheKind, clearAnswers, keepAnswers } from '../data/answerCache'
import { workedOn } from '../data/chapterTree'

for (const kind of ['practice', 'examination'] satisfies CacheKind[]) {
  answer(`cache/${kind}`, ({ fields, user, request }) => {
    const set = Number(fields.chapter_id)
    if (request.method !== 'POST') return success({ lists: answersOf(user, kind, set) ?? null })
    const { exam_id, answer, exam_time } = fields
    keepAnswers(user, kind, set, { [exam_id]: answer, ...(exam_time !== undefined && { exam_time }) })
    workedOn(user, set)
    return success()
  })

  answer(`cache/${kind}_del`, ({ fields, user }) => {
    clearAnswers(user, kind, Number(fields.chapter_id))
    return success()
  })
}
