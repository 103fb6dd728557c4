import { computed, reactive, ref, shallowRef } from 'vue'
import { useOwnNote } from '@/modules/notes/useOwnNote'
import { isWrong, restoreHandedIn } from '@/modules/questions/answers'
import { type QuestionItem, questionsIn } from '@/modules/questions/questions'
import { useCollect } from '@/modules/questions/useCollect'
import { useErrorReport } from '@/modules/questions/useErrorReport'
import { useMedia } from '@/modules/questions/useMedia'
import type { Http, ServerAnswer } from '@/request/api'
import { useReload } from '@/request/reload'
import { msg } from '@/runtime/feedback'
import { usePager } from './usePager'

/** The fields of a question set that `useAnalysis` needs. */
export interface AnalysedSet {
  course_id?: number | string
  chapter_id: number | string
  chapter_name: string
}

interface Options<Info> {
  request: (ask: Http) => Promise<ServerAnswer<{ info: Info; lists: QuestionItem[] }>>
  report?: Parameters<typeof useErrorReport>[1] & {
    /**
     * The course id that is sent when the user reports an error in a question. By default, it is the id of the question
     * set's course.
     */
    course_id?: string
  }
}

/** Loads a question set that was handed in, with the right answers and explanations. `QuestionAnalysis` shows it. */
export function useAnalysis<Info extends AnalysedSet>({ request, report = {} }: Options<Info>) {
  const info = shallowRef<Info>()
  const questions = ref<QuestionItem[]>([])
  const wrongOnes = computed(() => questions.value.filter(isWrong))
  /** Whether "只看错题" is on, which shows only the questions that were answered wrong or not at all. */
  const onlyWrong = ref(false)

  const pager = usePager<QuestionItem>()
  const ids = ({ id }: QuestionItem) => ({
    course_id: info.value?.course_id,
    chapter_id: info.value?.chapter_id,
    exam_id: id,
  })

  const load = useReload(
    async ask => questionsIn(await request(ask)),
    set => {
      const { lists } = set
      restoreHandedIn(lists)
      info.value = set.info
      questions.value = lists
      pager.open(questions.value)
    },
    { once: true, renews: false },
  )

  function toggleOnlyWrong() {
    if (!onlyWrong.value && !wrongOnes.value.length) return msg('没有错题')
    onlyWrong.value = !onlyWrong.value
    pager.open(onlyWrong.value ? wrongOnes.value : questions.value)
  }

  return reactive({
    info,
    load,
    pager,
    questions,
    wrongNumber: computed(() => wrongOnes.value.length),
    onlyWrong,
    toggleOnlyWrong,
    media: useMedia({ question: () => pager.current }),
    collect: useCollect(ids),
    note: useOwnNote(ids),
    report: useErrorReport(
      ({ id }) => ({ course_id: report.course_id || info.value?.course_id, exam_id: id }),
      report,
    ),
  })
}

export type Analysis = ReturnType<typeof useAnalysis<AnalysedSet>>
