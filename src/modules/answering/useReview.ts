import { reactive, shallowRef } from 'vue'
import { choose, renew } from './answers'
import type { IdsOf } from './ids'
import type { QuestionItem } from './records'
import { useSlotAdvert } from './SlotAdvert.vue'
import { useAskFriend } from './useAskFriend'
import { useCollect } from './useCollect'
import { useErrorReport } from './useErrorReport'
import { useMedia } from './useMedia'
import { useNotes } from './useNotes'
import { useOwnNote } from './useOwnNote'
import { type Step, usePager } from './usePager'

interface Options {
  /** How notes, reports and collecting name a question. */
  ids: IdsOf
  /** All answers lie open from the start. */
  revealed?: boolean
  media?: Parameters<typeof useMedia>[0]
  notes?: Parameters<typeof useNotes>[1]
  report?: Parameters<typeof useErrorReport>[1]
  friend?: Parameters<typeof useAskFriend>[0]
  /** Each tap on an option loads the notes, and "确定" their next page. */
  notesEarly?: boolean
  onAnswer?: (question: QuestionItem) => void
  onArrive?: (question: QuestionItem, step: Step | 0) => void
  onEnd?: (side: Step) => void
}

/**
 * Questions gone over once more. An answer is shown as soon as it is given, with what other candidates wrote about the
 * question. `QuestionReview` shows it all.
 */
export function useReview({ ids, revealed, notesEarly, onAnswer, onArrive, onEnd, ...options }: Options) {
  const media = useMedia(options.media)
  const pager = usePager<QuestionItem>({
    onEnd,
    onArrive(question, step) {
      media.stop()
      if (step) arrive(question)
      onArrive?.(question, step)
    },
  })

  /** The question that the loaded notes are about. */
  const noted = shallowRef<QuestionItem>()
  const notes = useNotes(() => ids(noted.value!), options.notes)

  function loadNotes(question: QuestionItem) {
    if (question !== pager.current) return
    const keep = question === noted.value
    if (!keep) notes.commentTotal = 0
    noted.value = question
    notes.list.reset({ keep })
  }

  const friend = useAskFriend(options.friend)
  const note = useOwnNote(ids, {
    sent(question) {
      question.showAnswer = true
      loadNotes(question)
    },
  })

  function arrive(question: QuestionItem | undefined) {
    if (question?.showAnswer) loadNotes(question)
  }

  /** Shows questions that are on the page already. */
  function show(questions: QuestionItem[], at: number) {
    pager.open(questions, at)
    arrive(pager.current)
  }

  /** Takes further questions in, behind those that are there. */
  function add(questions: QuestionItem[]) {
    for (const question of questions) renew(question, { revealed })
    if (pager.list.length) pager.list.push(...questions)
    else show(questions, 0)
  }

  function answer(question: QuestionItem, value: string) {
    choose(question, value)
    const isDone = question.type === 1
    if (isDone) question.showAnswer = true
    if (isDone || notesEarly) loadNotes(question)
    if (isDone) onAnswer?.(question)
  }

  /** "确定" of a multiple choice. */
  function checkSubmit(question: QuestionItem) {
    question.showAnswer = true
    if (notesEarly && question === noted.value) notes.list.next()
    else loadNotes(question)
    onAnswer?.(question)
  }

  return reactive({
    pager,
    media,
    adv: useSlotAdvert(5),
    notes,
    noted,
    note,
    report: useErrorReport(ids, options.report),
    friend,
    collection: useCollect(ids),
    share: (question: QuestionItem) => friend.share(ids(question).exam_id!),
    show,
    add,
    answer,
    checkSubmit,
  })
}

export type Review = ReturnType<typeof useReview>
