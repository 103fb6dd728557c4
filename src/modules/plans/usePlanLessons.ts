import { questionsIn } from '@/modules/questions/questions'
import { handInQuiz } from '@/modules/quiz/handInQuiz'
import { useQuiz } from '@/modules/quiz/useQuiz'
import { $http, apis } from '@/request/api'
import { push } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'
import { isVideo, type PlanLesson } from './plans'

export interface PlanOptions {
  /** Returns the id of the plan's course. A function, as the id is known only once the plan is loaded. */
  courseId: () => number
  handIn?: typeof handInQuiz
}

/** Opens a lesson of a study plan: a video on its own page, a quiz in a sheet over the current page. */
export function usePlanLessons({ courseId, handIn = handInQuiz }: PlanOptions) {
  let last: PlanLesson | undefined

  const quiz = useQuiz<PlanLesson>({
    async load(lesson) {
      const fields = { course_id: courseId(), chapter_id: lesson.id }
      const res = await $http(apis.courseDetect, fields, { showLoading: true, loadingTitle: '加载中...' })
      // If the user has opened another lesson while this quiz was loading, the quiz must not appear any more.
      if (res?.code !== 1 || lesson !== last) return undefined
      return questionsIn(res)?.lists ?? []
    },
    handIn: ({ id }, sheet) => handIn({ chapter_id: id, ...sheet }),
    opensEmpty: true,
  })

  function open(lesson: PlanLesson) {
    last = lesson
    if (isVideo(lesson)) push(buildUrl('/pages/course_share/video', { id: lesson.id }))
    else quiz.open(lesson)
  }

  return { open, quiz }
}
