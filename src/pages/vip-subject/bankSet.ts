import { shallowRef } from 'vue'
import type { AnswerSheet, QuestionSet } from '@/modules/questions/questions'
import { $http, apis, type Http } from '@/request/api'
import type { Query } from '@/runtime/url'

/** The id of the chapter whose questions were handed in last. */
export const handedIn = shallowRef<number>()

/**
 * Returns the functions that load a question set of a question bank and hand in its answers. With `exam_id`, the set
 * holds the questions that were answered wrongly in that exam.
 */
export function bankSet<Result>(action: string, query: Query) {
  const { course_id = 0, chapter_id = 0, exam_id, type = 0 } = query
  return {
    request: (ask: Http) =>
      exam_id
        ? ask<QuestionSet>(apis.examWrongExams, { exam_id, type })
        : ask<QuestionSet>(apis.courseExams, { course_id, chapter_id, type }),
    async handIn(sheet: AnswerSheet) {
      const res = await $http<Result>(action, { chapter_id, ...sheet }, { type: 'post', showLoading: true })
      if (res?.code === 1) handedIn.value = Number(chapter_id)
      return res
    },
  }
}
