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
   * Whether the first tap on an option reveals the right answer, even if several options are right. Also, "确定"
   * (confirm) then works before any tap. And if several options are right, "背题模式" (learning mode) doesn't colour them,
   * but only names them below the question.
   */
  revealsAtOnce?: boolean
}

/**
 * A question set for practice: once the user has answered a question, its right answer appears. If several options are
 * right or the answer is typed, this happens after a tap on "确定" (confirm). With `revealsAtOnce`, the first tap on an
 * option is enough.
 */
export function usePractice<Result>({ revealsAtOnce = false, ...options }: PracticeOptions<Result>) {
  const { cache } = options
  /** When "背题模式" (learning mode) is switched off, the user's own answers disappear from the screen, but stay saved. */
  let showsSaved = true
  const page = usePage()
  const pager = usePager<QuestionItem>({
    prepare: question => {
      if (answerText(question)) question.showAnswer = true
    },
  })
  const set = useQuestionSet(
    pager,
    { ...options, request, beginsAnew: true, showsSaved: () => showsSaved },
    ({ lists, at }) =>
      // `prepare` above runs only before a question slides in. So if the first one on screen is already answered, its
      // right answer is revealed here.
      lists.forEach((question, place) => {
        question.showAnswer = place === at && answerText(question) !== ''
      }),
  )
  /** Whether "背题模式" (learning mode) is on, which shows the right answers to all questions. */
  const answersShown = ref(false)
  /**
   * Questions into which "背题模式" has filled the right answer. When the user taps an option of such a question, this
   * answer is removed first.
   */
  const filled = new WeakSet<QuestionItem>()

  /**
   * Requests the question set. If the server refuses, its message appears again half a second later, so that the user
   * has more time to read it.
   */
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

  /** Runs when the user taps "确定" (confirm), and reveals the right answer. */
  function confirm(question: QuestionItem) {
    if (!revealsAtOnce && isMultipleChoice(question) && !question.userAnswer.length) msg('请先选择选项')
    else question.showAnswer = true
  }

  function showAnswers(on: boolean) {
    answersShown.value = on
    if (!on) showsSaved = false
    for (const question of pager.list) {
      if (!on) renew(question)
      else if (question.userAnswer.length) question.showAnswer = true
      else {
        renew(question, { revealed: true })
        // If several options are right, this stores them as one text, like "A,B". No single option equals this text, so
        // none is coloured as right. That is intended (see `revealsAtOnce`).
        if (revealsAtOnce) question.userAnswer = [question.answer]
        filled.add(question)
      }
    }
  }

  function restart() {
    answersShown.value = false
    showsSaved = true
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
