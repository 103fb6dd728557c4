import { useAnswerCache } from '@/modules/answering/useAnswerCache'
import type { AnswerSheet, QuestionItem, QuestionSet } from '@/modules/questions/questions'
import { $http, apis, type Http } from '@/request/api'
import { usePage } from '@/runtime/page'
import { buildUrl } from '@/runtime/url'

/** The ways to do a set, as the server and the result page number them. */
const modes = { practice: 1, exam: 2 }

/**
 * How a composed set is asked for, kept, handed in and named. `exam_id` in the page's address: what was wrong in an
 * earlier exam.
 */
export function composedSet(way: keyof typeof modes, loadingTitle?: string) {
  const mode = modes[way]
  const page = usePage()
  const { course_id = 0, exam_id, type = 0 } = page.query

  async function handIn({ exams }: AnswerSheet, seconds: number) {
    const endLoading = page.showLoading(loadingTitle)
    // Whoever leaves never sees the score: the first press of the back key still waits for it.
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
