import { reactive, shallowRef } from 'vue'
import { useSlotAdvert } from '@/modules/adverts/SlotAdvert.vue'
import { useNotes } from '@/modules/notes/useNotes'
import { useOwnNote } from '@/modules/notes/useOwnNote'
import { answerText, choose, isSingleChoice, renew } from '@/modules/questions/answers'
import type { IdsOf, QuestionItem } from '@/modules/questions/questions'
import { useAskFriend } from '@/modules/questions/useAskFriend'
import { useCollect } from '@/modules/questions/useCollect'
import { useErrorReport } from '@/modules/questions/useErrorReport'
import { useMedia } from '@/modules/questions/useMedia'
import { $along, $quiet, type Http } from '@/request/api'
import { type Step, usePager } from './usePager'

interface Options {
  /** Returns the ids by which the server finds a question, for example to load its notes. */
  ids: IdsOf
  /** Whether the right answers are shown from the start, before the user has answered. */
  revealed?: boolean
  media?: Parameters<typeof useMedia>[0]
  notes?: Parameters<typeof useNotes>[1]
  report?: Parameters<typeof useErrorReport>[1]
  friend?: Parameters<typeof useAskFriend>[0]
  /**
   * For questions with several right answers: whether the notes load as soon as the user taps an option, not only after
   * "确定". As the first notes are there by then, "确定" adds the next page of them.
   */
  notesEarly?: boolean
  /** Whether a question that was answered before shows its right answer as soon as the user swipes to it. */
  revealsAnswered?: boolean
  /** Called after each tap on an option, and when the user leaves a changed text field. */
  onChoice?: (question: QuestionItem) => void
  /** Called when a question is answered and its right answer appears. */
  onAnswer?: (question: QuestionItem) => void
  /** Called when a question is added to the collection or removed from it. */
  onCollect?: (request: Promise<unknown>) => void
  onArrive?: (question: QuestionItem, step: Step | 0) => void
  onEnd?: (side: Step) => void
}

/**
 * The state of a page where users go over questions again, like those that they got wrong. After each answer, the page
 * shows the right answer and the notes of all candidates. The component `QuestionReview` draws the page.
 */
export function useReview({
  ids,
  revealed,
  notesEarly,
  revealsAnswered,
  onChoice,
  onAnswer,
  onCollect,
  onArrive,
  onEnd,
  ...options
}: Options) {
  const pager = usePager<QuestionItem>({
    onEnd,
    prepare(question) {
      if (revealsAnswered && answerText(question)) question.showAnswer = true
    },
    onArrive(question, step) {
      if (step) arrive(question)
      onArrive?.(question, step)
    },
  })
  const media = useMedia({ ...options.media, question: () => pager.current })

  /** The question that the loaded notes are about. */
  const noted = shallowRef<QuestionItem>()
  const notes = useNotes(() => ids(noted.value!), options.notes)

  function loadNotes(question: QuestionItem, request = $along) {
    if (question !== pager.current) return
    const keep = question === noted.value
    if (!keep) notes.total = 0
    noted.value = question
    notes.list.reset({ keep, request })
  }

  const friend = useAskFriend(options.friend)
  const toggleCollected = useCollect(ids)
  const note = useOwnNote(ids, {
    listOf: question => (question === noted.value ? notes.list : undefined),
    sent(question) {
      question.showAnswer = true
      loadNotes(question)
    },
  })

  function arrive(question: QuestionItem | undefined, request?: Http) {
    if (question?.showAnswer) loadNotes(question, request)
  }

  function add(questions: QuestionItem[]) {
    for (const question of questions) renew(question, { revealed })
    if (pager.list.length) pager.list.push(...questions)
    else {
      pager.open(questions)
      arrive(pager.current, $quiet)
    }
  }

  function remove(question: QuestionItem) {
    const { current } = pager
    pager.remove(question)
    if (pager.current !== current) arrive(pager.current)
  }

  function answer(question: QuestionItem, value: string) {
    choose(question, value)
    onChoice?.(question)
    const isDone = isSingleChoice(question)
    if (isDone) question.showAnswer = true
    if (isDone || notesEarly) loadNotes(question)
    if (isDone) onAnswer?.(question)
  }

  /** Called when the user taps "确定" to finish an answer, for example one with several options. */
  function confirm(question: QuestionItem) {
    question.showAnswer = true
    if (notesEarly && question === noted.value) notes.list.next($along)
    else loadNotes(question)
    onAnswer?.(question)
  }

  function collect(question: QuestionItem) {
    const request = toggleCollected(question)
    onCollect?.(request)
  }

  return reactive({
    pager,
    media,
    advert: useSlotAdvert(5),
    notes,
    noted,
    note,
    report: useErrorReport(ids, options.report),
    friend,
    collect,
    share: (question: QuestionItem) => friend.share(ids(question).exam_id!),
    add,
    remove,
    answer,
    typed: (question: QuestionItem) => onChoice?.(question),
    confirm,
  })
}

export type Review = ReturnType<typeof useReview>
