import { ref } from 'vue'
import { type Answer, recordOf, refused } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { onLoad } from '@/runtime/page'
import { useReload } from '@/runtime/reload'
import { emptied, entries, longestRun } from './answers'
import {
  type AnswerSheet,
  type QuestionItem,
  type QuestionSet,
  type QuestionSetInfo,
  questionsIn,
} from './records'
import type { AnswerCache, ResumedSet } from './useAnswerCache'
import { clockText, useClock } from './useClock'
import type { Pager } from './usePager'
import { useResultPage } from './useResultPage'

export interface SetOptions<Result> {
  request: () => Promise<Answer<QuestionSet>>
  cache: AnswerCache
  handIn: (sheet: AnswerSheet) => Promise<Answer<Result>>
  /** The page that shows the result. */
  resultPage: (result: Result, time: string) => string
}

/** A set of questions from its loading to its result, against the clock. */
export function useQuestionSet<Result>(
  pager: Pager<QuestionItem>,
  { request, cache, handIn, resultPage }: SetOptions<Result>,
  /** Runs before the questions are shown. */
  prepare: (set: ResumedSet) => void,
) {
  const info = ref<QuestionSetInfo>()
  const clock = useClock()
  const showResult = useResultPage()
  let sending = false

  onLoad(() => clock.start())

  const load = useReload(
    async () => {
      const set = questionsIn(await request())
      return set?.info && cache.resume(set)
    },
    set => {
      // Restarted, and begun anew before this came.
      if (info.value && (pager.index || entries(pager.list).length)) return
      prepare(set)
      info.value = set.info
      pager.open(set.lists, set.at)
    },
    { once: true },
  )

  /** Once the server has forgotten the answers. */
  function restart() {
    pager.open(emptied(pager.list))
    clock.start(0)
    load.reload()
  }

  async function submit() {
    if (sending) return
    const exams = entries(pager.list)
    if (!exams.length) return msg('请至少做完一题')
    sending = true
    clock.stop()
    const res = await handIn({ right_num: longestRun(pager.list), exams })
    const result = recordOf(res)
    if (result) return showResult(resultPage(result, clockText(clock.seconds.value)))
    sending = false
    if (refused(res)) msg(res.msg)
    else if (res?.code === 1) msg('没有收到成绩，请重新提交')
  }

  return { info, clock, load, restart, submit }
}
