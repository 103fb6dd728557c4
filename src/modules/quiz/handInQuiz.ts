import type { AnswerSheet } from '@/modules/questions/questions'
import { $http, apis, recordOf } from '@/request/api'
import type { QuizResult } from './useQuiz'

/** The answers to the quiz of a lesson. `chapter_id` is the id of the lesson. */
type QuizAnswers = AnswerSheet & { chapter_id: number }

export const handInQuiz = async (answers: QuizAnswers) =>
  recordOf(
    await $http<QuizResult>(apis.courseDetectAction, { ...answers }, { type: 'post', showLoading: true }),
  )
