/*
 * Joins a national paper's cover with the candidate's registration and decides where a tap leads.
 * Starting waits for the registration, then opens the exam or shows the form. Saving the form only
 * closes it, so the candidate has to start again.
 */
import { reactive } from 'vue'
import { usePaperCover } from '@/modules/mock/usePaperCover'
import { rememberRoute } from '@/modules/session/user'
import type { Answer } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { onLoad, usePage } from '@/runtime/page'
import { push, topPage } from '@/runtime/stack'
import type { NationalCover, NationalPaper } from './records'
import { useRegistration } from './useRegistration'

interface Options {
  request: () => Promise<Answer<NationalCover>>
  /** Where a registered candidate begins. */
  exam: (paper: NationalPaper) => string
  /** Where the exam handed in last shows its score. */
  result: (exam_id: number) => string
}

/** The way into a national paper. `PaperEntry` shows it. */
export function useNationalCover({ request, exam, result }: Options) {
  const page = usePage()
  const { busy: asking, alone } = oneAtATime()

  onLoad(rememberRoute)

  const cover = usePaperCover(request)
  const registration = useRegistration()

  async function startExam(paper: NationalPaper) {
    if (paper.status === 0) return msg('考试未开始')
    // `isDone` reads what this load stores. Before that the record is empty, and a registered
    // candidate would get the form again.
    const isKnown = await alone(registration.load)
    // The user may have left during the wait, and `push` would then cover another page.
    if (!isKnown || page !== topPage()) return
    if (registration.isDone()) push(exam(paper))
    else registration.shown = true
  }

  function openResult({ exam_id }: NationalPaper) {
    if (exam_id) push(result(exam_id))
    else msg('暂无考试结果，请先进行考试！')
  }

  // `reactive` unwraps the refs spread from `cover`, so readers need no `.value`.
  return reactive({ ...cover, asking, registration, startExam, openResult })
}

export type Cover = ReturnType<typeof useNationalCover>
