import { reactive, ref } from 'vue'
import { answerText, choose, isMultipleChoice, isSingleChoice, renew } from '@/modules/questions/answers'
import type { QuestionItem } from '@/modules/questions/questions'
import { $quiet, type Http, refused } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import { usePager } from './usePager'
import { type SetOptions, useQuestionSet } from './useQuestionSet'

interface PracticeOptions<Result> extends SetOptions<Result> {
  /**
   * The first tap on an option reveals the answer, even of a multiple choice, and "确定" works without a choice. "背题模式"
   * marks no options of a multiple choice.
   */
  revealsAtOnce?: boolean
}

/** A set for practice: each question shows its right answer once it is answered. See `PracticeQuestion`. */
export function usePractice<Result>({ revealsAtOnce = false, ...options }: PracticeOptions<Result>) {
  const { cache } = options
  const page = usePage()
  const pager = usePager<QuestionItem>({
    prepare: question => {
      if (answerText(question)) question.showAnswer = true
    },
  })
  const set = useQuestionSet(pager, { ...options, request, beginsAnew: true }, ({ lists, at }) =>
    // `prepare` doesn't run for the question that is shown first.
    lists.forEach((question, place) => {
      question.showAnswer = place === at && answerText(question) !== ''
    }),
  )
  /** "背题模式" is on: all answers are shown. */
  const answersShown = ref(false)
  /** Questions whose right answer was filled in by "背题模式". A tap on an option there begins a new answer. */
  const filled = new WeakSet<QuestionItem>()

  /** Requests the set. If the server refuses, its message is shown twice, so that there is more time to read it. */
  async function request(ask: Http) {
    const res = await options.request(ask)
    if (refused(res) && ask !== $quiet) page.later(500, () => msg(res.msg))
    return res
  }

  function answer(question: QuestionItem, value: string) {
    if (filled.delete(question)) question.userAnswer = []
    choose(question, value)
    if (revealsAtOnce || isSingleChoice(question)) question.showAnswer = true
    cache.save(question)
  }

  function typed(question: QuestionItem) {
    if (pager.list.includes(question)) cache.save(question)
  }

  /** The user has tapped "确定". */
  function confirm(question: QuestionItem) {
    if (!revealsAtOnce && isMultipleChoice(question) && !question.userAnswer.length) msg('请先选择选项')
    else question.showAnswer = true
  }

  function showAnswers(on: boolean) {
    answersShown.value = on
    for (const question of pager.list) {
      if (!on) renew(question)
      else if (question.userAnswer.length) question.showAnswer = true
      else {
        renew(question, { revealed: true })
        // As one text, like "A,B", the answer matches no option of a multiple choice, so none is marked.
        if (revealsAtOnce) question.userAnswer = [question.answer]
        filled.add(question)
      }
    }
  }

  function restart() {
    answersShown.value = false
    set.restart()
  }

  return reactive({
    ...set,
    pager,
    answersShown,
    answer,
    typed,
    confirm,
    showAnswers,
    restart,
  })
}
