import { useAnswerCache } from '@/modules/answering/useAnswerCache'
import type { AnswerSheet, QuestionItem, QuestionSet } from '@/modules/questions/questions'
import { $http, apis, type Http } from '@/request/api'
import { usePage } from '@/runtime/page'
import { buildUrl } from '@/runtime/url'

/** The number that stands for each mode in requests to the server and in the link to the result page. */
const modes = { practice: 1, exam: 2 }

/**
 * Loads a set of questions that the user has put together, for a practice or an exam. Keeps the user's answers and
 * hands them in. If the page's address has an `exam_id`, the set consists of the questions that were answered wrong in
 * that exam.
 */
export function composedSet(way: keyof typeof modes, loadingTitle?: string) {
  const mode = modes[way]
  const page = usePage()
  const { course_id = 0, exam_id, type = 0 } = page.query

  async function handIn({ exams }: AnswerSheet, seconds: number) {
    const endLoading = page.showLoading(loadingTitle)
    // A user who leaves now never sees the score. So the first press of the back key is ignored, the second one leaves.
    const letGo = page.openLayer(() => letGo())
    const res = await $http<{ examine_id: number }>(
      apis.compose_exam_action,
      { type: mode, compose_id: course_id, seconds, exams },
      { type: 'post' },
    )
    letGo()
    endLoading()
    return res
  }

  return {
    request: (ask: Http) =>
      exam_id
        ? ask<QuestionSet>(apis.examWrongExams, { exam_id, type })
        : ask<QuestionSet>(apis.compose_exams, { id: course_id }),
    cache: useAnswerCache(way, exam_id ? `wrong in ${exam_id} ${type}` : course_id),
    beginsAnew: true,
    handIn,
    resultPage: ({ examine_id }: { examine_id?: number }, time: string) =>
      examine_id ? buildUrl('./result', { practise_id: examine_id, time, mode }) : undefined,
    ids: (question: QuestionItem) => ({ course_id, exam_id: question.id }),
  }
}
