import { ref } from 'vue'
import { answerEntries, emptied } from '@/modules/questions/answers'
import {
  type QuestionItem,
  type QuestionSet,
  type QuestionSetInfo,
  questionsIn,
} from '@/modules/questions/questions'
import { type Http, recordOf, type ServerAnswer } from '@/request/api'
import { useReload } from '@/request/reload'
import { onLoad } from '@/runtime/page'
import type { AnswerCache, ResumedSet } from './useAnswerCache'
import { useClock } from './useClock'
import { type HandInOptions, useHandIn } from './useHandIn'
import type { Pager } from './usePager'

export interface SetOptions<Result> extends HandInOptions<Result> {
  request: (ask: Http) => Promise<ServerAnswer<QuestionSet>>
  cache: AnswerCache
  /** Whether the saved answers are deleted after the hand-in, so that the next attempt begins without them. */
  beginsAnew?: boolean
}

/** The common part of exams and practices: loads a question set, runs its clock and hands in the answers. */
export function useQuestionSet<Result>(
  pager: Pager<QuestionItem>,
  { request, cache, beginsAnew, ...options }: SetOptions<Result>,
  /** Runs before the questions are shown. */
  prepare: (set: ResumedSet) => void,
) {
  const info = ref<QuestionSetInfo>()
  const clock = useClock()
  const { sending, submit } = useHandIn(() => pager.list, { ...options, handIn, clock })

  async function handIn(...sheet: Parameters<typeof options.handIn>) {
    const res = await options.handIn(...sheet)
    // The user may have left during the hand-in and opened the set again. Then they are going on with the saved
    // answers, so these must stay.
    if (beginsAnew && recordOf(res) && !cache.isTakenUp()) cache.end()
    return res
  }

  onLoad(() => clock.start())

  const load = useReload(
    async ask => {
      const set = questionsIn(await request(ask))
      return set?.info && cache.resume(set)
    },
    set => {
      // A user who starts the set over can begin at once, while it is loaded again. If they have answered a question or
      // moved on meanwhile, the set on screen stays, and the loaded one is ignored.
      if (info.value && (pager.index || answerEntries(pager.list).length)) return
      prepare(set)
      info.value = set.info
      pager.open(set.lists, set.at)
    },
    { once: true, renews: false },
  )

  /**
   * Starts the set over. Call this only once the saved answers are deleted. Otherwise they would be loaded with the set
   * again.
   */
  function restart() {
    pager.open(emptied(pager.list))
    clock.start(0)
    load.reload()
  }

  return { info, clock, load, restart, sending, submit }
}
