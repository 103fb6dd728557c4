import { readonly, ref } from 'vue'
import { answerEntries, longestRun } from '@/modules/questions/answers'
import type { AnswerSheet, QuestionItem } from '@/modules/questions/questions'
import { recordOf, refused, type ServerAnswer } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { clockText, type useClock } from './useClock'
import { useResultPage } from './useResultPage'

export interface HandInOptions<Result> {
  /** Sends the answers to the server. `seconds`: how long the user took */
  handIn: (sheet: AnswerSheet, seconds: number) => Promise<ServerAnswer<Result>>
  /**
   * Returns the address of the result page, or a function that opens it. Undefined if the server's result is
   * incomplete.
   */
  resultPage: (result: Result, time: string) => string | (() => void) | undefined
}

interface Options<Result> extends HandInOptions<Result> {
  /** Counts the seconds that the user spends on the questions. It stops when the answers are handed in. */
  clock?: ReturnType<typeof useClock>
  /** Whether unanswered questions are sent to the server, too. */
  withUnanswered?: boolean
}

/**
 * Returns `submit`, which hands in the answers and opens the result. While that is under way, further calls do nothing.
 */
export function useHandIn<Result>(
  questions: () => QuestionItem[],
  { handIn, resultPage, clock, withUnanswered }: Options<Result>,
) {
  const showResult = useResultPage()
  /** True from the hand-in on. It becomes false again only if the hand-in fails, so that the user can try again. */
  const sending = ref(false)

  async function submit() {
    if (sending.value) return
    const exams = answerEntries(questions(), { withUnanswered })
    if (!exams.length) return msg('请至少做完一题')
    sending.value = true
    clock?.stop()
    const seconds = clock?.seconds.value ?? 0
    const res = await handIn({ right_num: longestRun(questions()), exams }, seconds)
    const result = recordOf(res)
    const way = result && resultPage(result, clockText(seconds))
    if (way) return showResult(way)
    sending.value = false
    if (refused(res)) msg(res.msg)
    else if (res?.code === 1) msg('没有收到成绩，请重新提交')
  }

  return { sending: readonly(sending), submit }
}
