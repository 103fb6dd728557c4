import { reactive } from 'vue'
import { usePaperCover } from '@/modules/mock/usePaperCover'
import { rememberRoute } from '@/modules/session/user'
import type { Http, ServerAnswer } from '@/request/api'
import { asOfNow } from '@/request/reload'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { onLoad, usePage } from '@/runtime/page'
import { push, topPage } from '@/runtime/stack'
import type { NationalCoverAnswer, NationalPaper } from './nationalExams'
import { useRegistration } from './useRegistration'

interface Options {
  ask: (request: Http) => Promise<ServerAnswer<NationalCoverAnswer>>
  /** The route of the exam, for registered candidates. */
  examRoute: (paper: NationalPaper) => string
  /** The route that shows the score of an exam handed in. */
  resultRoute: (exam_id: number) => string
}

/** The cover page of a national mock exam: its data, and what its buttons do. `PaperEntry` shows the page. */
export function useNationalCover({ ask, examRoute, resultRoute }: Options) {
  const page = usePage()
  const { busy: asking, alone } = oneAtATime()

  onLoad(rememberRoute)

  const cover = usePaperCover(ask)
  const registration = useRegistration()

  async function startExam() {
    const paper = await asOfNow(
      cover.load,
      () => cover.paper.value,
      ({ status }) => status === 0,
    )
    if (!paper) return
    if (paper.status === 0) return msg('考试未开始')
    const isKnown = await alone(registration.load)
    if (!isKnown || page !== topPage()) return
    if (registration.isDone()) push(examRoute(paper))
    else registration.shown = true
  }

  function openResult({ exam_id }: NationalPaper) {
    if (exam_id) push(resultRoute(exam_id))
    else msg('暂无考试结果，请先进行考试！')
  }

  return reactive({ ...cover, asking, registration, startExam, openResult })
}

export type NationalCover = ReturnType<typeof useNationalCover>
