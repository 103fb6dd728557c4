import { answersOf, type CacheKind, clearAnswers, keepAnswers } from '../data/answerCache'
import { rememberSet } from '../data/chapterTree'
import { cachedPaper, machinePaper, simulationPaper } from '../data/mockPapers'
import { cachedSet } from '../data/questionSets'
import { isAnswer, setOf } from '../data/questions'
import { answer, refuse, success } from '../respond'
import type { User } from '../users'

/**
 * Finds the set of questions that a user practises, by its id. It is a chapter, a mock exam paper or a set that the
 * user has put together.
 */
const practised = (user: User, id: unknown) => setOf(id) ?? cachedPaper(id) ?? cachedSet(user, id)

const noSet = refuse('章节不存在')

for (const kind of ['practice', 'examination'] satisfies CacheKind[]) {
  answer(`cache/${kind}`, ({ fields, user, request }) => {
    const set = practised(user, fields.chapter_id)
    if (!set) return noSet
    if (request.method !== 'POST') return success({ lists: answersOf(user, kind, set.set_id) ?? null })
    const { exam_id, answer, exam_time } = fields
    const question = set.questions.find(({ id }) => id === Number(exam_id))
    if (!question || !isAnswer(question, answer)) return refuse('答案有误')
    keepAnswers(user, kind, set.set_id, {
      [question.id]: answer,
      ...(exam_time !== undefined && { exam_time }),
    })
    const chapter = setOf(set.set_id)
    if (chapter) rememberSet(user, chapter)
    return success()
  })

  answer(`cache/${kind}_del`, ({ fields, user }) => {
    const set = practised(user, fields.chapter_id)
    if (!set) return noSet
    clearAnswers(user, kind, set.set_id)
    return success()
  })
}

const noPaper = refuse('试卷不存在')

// Together with each answer to a question, the app sends how far the candidate has come in the exam. Both are kept.
answer('cache/simulation', ({ fields, user, request }) => {
  const { chapter_id, exam_id, answer, ...figures } = fields
  const paper = cachedPaper(chapter_id)
  if (!paper) return noPaper
  if (request.method !== 'POST')
    return success({ lists: answersOf(user, 'simulation', paper.set_id) ?? null })
  const question = paper.questions.find(({ id }) => id === Number(exam_id))
  if (!question || !isAnswer(question, answer)) return refuse('答案有误')
  keepAnswers(user, 'simulation', paper.set_id, { ...figures, [question.id]: answer })
  return success()
})

answer('cache/simulation_del', ({ fields, user }) => {
  const paper = machinePaper(fields.chapter_id) ?? simulationPaper(fields.chapter_id)
  if (!paper) return noPaper
  clearAnswers(user, 'simulation', paper.set_id)
  return success()
})
