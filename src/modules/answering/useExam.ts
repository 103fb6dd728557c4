import { reactive } from 'vue'
import { choose, isSingleChoice, unanswered } from '@/modules/questions/answers'
import type { IdsOf, QuestionItem } from '@/modules/questions/questions'
import { useErrorReport } from '@/modules/questions/useErrorReport'
import { useMedia } from '@/modules/questions/useMedia'
import { confirm, msg } from '@/runtime/feedback'
import { confirmHandIn } from './confirmHandIn'
import { usePager } from './usePager'
import { type SetOptions, useQuestionSet } from './useQuestionSet'

interface ExamOptions<Result> extends SetOptions<Result> {
  /** Returns the ids that tell the server in which question the user has found an error. */
  ids: IdsOf
  /**
   * Whether "提交" (hand in) asks the user to confirm even if no question is answered. By default, a toast then tells
   * them at once that they must answer at least one.
   */
  asksFirst?: boolean
}

/**
 * A question set that is answered as an exam: a clock runs, and the right answers are shown only after the hand-in.
 * The component `QuestionExam` shows it.
 */
export function useExam<Result>({ ids, asksFirst, ...options }: ExamOptions<Result>) {
  const { cache } = options
  const pager = usePager<QuestionItem>()
  let paused = false

  const set = useQuestionSet(pager, options, ({ cached }) => {
    if (!cached) return
    clock.start(Math.max(Number(cached.exam_time) || 0, clock.seconds.value))
    if (paused) clock.stop()
  })
  const { clock } = set

  const save = (question: QuestionItem) => cache.save(question, { exam_time: clock.seconds.value })

  function answer(question: QuestionItem, value: string) {
    choose(question, value)
    save(question)
    if (!isSingleChoice(question)) return
    if (pager.isLast) msg('已答到最后一题，请提交获取结果！')
    else pager.go(1)
  }

  function typed(question: QuestionItem) {
    if (pager.list.includes(question)) save(question)
  }

  async function pause() {
    // While the answers are being handed in, no dialog opens: it would cover the result, which appears in a moment.
    if (set.sending.value) return
    paused = true
    clock.stop()
    await confirm({
      title: '提示',
      text: `共${pager.list.length}题，还剩${unanswered(pager.list).length}题未做`,
      cancel: false,
      confirmText: '继续做题',
    })
    paused = false
    clock.start()
  }

  /** Runs when the user taps "提交" (hand in). If some questions are unanswered, a dialog asks the user to confirm. */
  async function confirmAndSubmit() {
    if (set.sending.value) return
    const open = unanswered(pager.list).length
    const asks = open && (asksFirst || open < pager.list.length)
    if (!asks || (await confirmHandIn())) set.submit()
  }

  return reactive({
    ...set,
    pager,
    media: useMedia({ question: () => pager.current }),
    report: useErrorReport(ids, { pictures: 'authorization' }),
    answer,
    typed,
    pause,
    confirmAndSubmit,
  })
}

export type Exam = ReturnType<typeof useExam>
