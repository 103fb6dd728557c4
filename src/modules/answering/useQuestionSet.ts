import { ref } from 'vue'
import { answerEntries, answerText, emptied } from '@/modules/questions/answers'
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
  /** Whether the answers on screen are the saved ones. If not, saved answers from another device don't replace them. */
  showsSaved?: () => boolean
}

/** The common part of exams and practices: loads a question set, runs its clock and hands in the answers. */
export function useQuestionSet<Result>(
  pager: Pager<QuestionItem>,
  { request, cache, beginsAnew, showsSaved = () => true, ...options }: SetOptions<Result>,
  /** Runs before the questions of a loaded set are shown, or only their answers. */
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

  /** Whether answers that were given on another device may appear on screen. */
  const follows = () => !!info.value && !sending.value && showsSaved()

  const load = useReload(
    async ask => {
      const set = questionsIn(await request(ask))
      return set?.info && cache.resume(set)
    },
    (set, isRenewal) => {
      const done = answerEntries(pager.list).length
      // After a while away, the loaded answers are shown only if they are more than those on screen: then the user has
      // gone on with the set on another device.
      if (isRenewal) {
        if (follows() && answerEntries(set.lists).length > done) goOn(set)
        return
      }
      // A user who starts the set over can begin at once, while it is loaded again. If they have answered a question or
      // moved on meanwhile, the set on screen stays, and the loaded one is ignored.
      if (info.value && (pager.index || done)) return
      prepare(set)
      info.value = set.info
      pager.open(set.lists, set.at)
    },
    { once: true, renews: follows, keepsChanges: true },
  )

  /**
   * Fills in the answers from another device. The question on screen gets one only if it has none. Questions that are
   * new in the set, because the user has bought them meanwhile, are added.
   */
  function goOn(set: ResumedSet) {
    const { current } = pager
    prepare({ ...set, at: set.lists.findIndex(({ id }) => id === current?.id) })
    info.value = set.info
    for (const loaded of set.lists) {
      const question = pager.list.find(({ id }) => id === loaded.id)
      if (!question) pager.list.push(loaded)
      else if (answerText(loaded) && !(question === current && answerText(question))) {
        question.userAnswer = loaded.userAnswer
        question.showAnswer ||= loaded.showAnswer
      }
    }
  }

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
