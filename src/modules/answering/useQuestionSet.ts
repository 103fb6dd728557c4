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
  /** Once it is handed in, the next attempt doesn't go on with its answers. */
  beginsAnew?: boolean
}

/** A set of questions from its loading to its result, against the clock. */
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
    // Who has left before the answer came may be going on with this attempt.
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
      // Since a restart, the user has answered or moved on before this came.
      if (info.value && (pager.index || answerEntries(pager.list).length)) return
      prepare(set)
      info.value = set.info
      pager.open(set.lists, set.at)
    },
    { once: true, renews: false },
  )

  /** Once the server has forgotten the answers. */
  function restart() {
    pager.open(emptied(pager.list))
    clock.start(0)
    load.reload()
  }

  return { info, clock, load, restart, sending, submit }
}
