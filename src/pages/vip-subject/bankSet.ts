import { shallowRef } from 'vue'
import type { AnswerSheet, QuestionSet } from '@/modules/questions/questions'
import { $http, apis, type Http } from '@/request/api'
import type { Query } from '@/runtime/url'

/** The chapter of the set that was handed in last. */
export const handedIn = shallowRef<number>()

/** How a set of a question bank is asked for and handed in. `exam_id`: what was wrong in an earlier exam. */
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
