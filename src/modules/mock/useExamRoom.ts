import { computed, reactive, ref, shallowRef } from 'vue'
import { useClock } from '@/modules/answering/useClock'
import { type Step, usePager } from '@/modules/answering/usePager'
import { answerText, choose, restore, unanswered } from '@/modules/questions/answers'
import type { CachedAnswers } from '@/modules/questions/questions'
import type { Http } from '@/request/api'
import { useReload } from '@/request/reload'
import type { ExamPaper, ExamPart, ExamQuestion } from './papers'

/** The notices of the exam room. One is shown at a time. */
type RoomNotice = 'boundary' | 'introduction' | 'nextPart' | 'lastQuestion'

/** The paper to answer. `cached`: the answers of an unfinished exam that the user resumes. */
interface Sitting {
  paper: ExamPaper
  cached?: CachedAnswers | null
}

interface Options {
  ask: (request: Http) => Promise<Sitting | undefined>
  onAnswer?: (question: ExamQuestion) => void
  /**
   * Ends a trial exam. If this function is given, the exam is a trial and has no introduction. It is called when all
   * questions are answered, or when the user wants to leave a part with unanswered questions.
   */
  endTrial?: () => void
}

/** A resumed exam goes on in the part that was open, at the question after the last answered one. */
function placeToResume(parts: ExamPart[], cached: CachedAnswers) {
  const part = Math.min(Math.max(0, Number(cached.now_steper) || 0), parts.length - 1)
  const questions = parts.flatMap(({ exams }) => exams)
  const lastAnswered = questions.filter(answerText).at(-1) ?? questions[0]!
  const { exams } = parts[part]!
  return { part, at: Math.min(exams.indexOf(lastAnswered) + 1, exams.length - 1) }
}

/**
 * A mock exam with a time limit; `ExamRoom` shows it. The user can leave a part only when all its questions are
 * answered, and can't return to it. When the time is over, the exam still goes on until the user hands it in.
 */
export function useExamRoom({ ask, onAnswer, endTrial }: Options) {
  const info = shallowRef<ExamPaper['info']>()
  const parts = ref<ExamPart[]>([])
  const partIndex = ref(0)
  const notice = shallowRef<RoomNotice>()
  /** Some notices introduce a part of the exam, with its name and rules. This is the part that the latest one shows. */
  const announced = shallowRef<ExamPart>()
  /** true: the answers are being handed in, so the user can't change them any more. */
  const closed = ref(false)
  const pager = usePager<ExamQuestion>({ swipe: false, onEnd })

  const questions = computed(() => parts.value.flatMap(({ exams }) => exams))
  const openQuestions = computed(() => unanswered(questions.value))
  /**
   * In a resumed exam, the server may count more or fewer unanswered questions than the app finds in the stored
   * answers. This difference is added to the app's count, so that the user sees the server's number.
   */
  const countDifference = ref(0)
  const left = computed(() => openQuestions.value.length + countDifference.value)
  const done = computed(() => questions.value.length - left.value)
  const percent = computed(() => (100 * done.value) / (questions.value.length || 1))

  const clock = useClock()
  const secondsAllowed = ref(0)
  /** The minutes left, rounded up. Negative when the user is over the time by a minute or more. */
  const minutesLeft = computed(() => Math.ceil((secondsAllowed.value - clock.seconds.value) / 60))

  const load = useReload(ask, begin, { once: true, renews: false })

  function begin({ paper, cached }: Sitting) {
    info.value = paper.info
    parts.value = paper.lists
    restore(questions.value, cached)
    secondsAllowed.value = 60 * Number(cached?.remaining_time ?? paper.info.exam_minutes)
    const openCount = openQuestions.value.length
    countDifference.value = Number(cached?.remaining_number ?? openCount) - openCount
    clock.start(0)
    if (!parts.value.length) return
    if (!cached) {
      enter(0)
      if (!endTrial) announce('introduction', 0)
      return
    }
    const { part, at } = placeToResume(parts.value, cached)
    enter(part, at)
  }

  function enter(part: number, at = 0) {
    partIndex.value = part
    pager.open(parts.value[part]!.exams, at)
  }

  function announce(kind: RoomNotice, part: number) {
    announced.value = parts.value[part]
    notice.value = kind
  }

  /** Ignores taps while the pager moves, so that a quick second tap skips no question. */
  function go(step: Step) {
    if (!pager.move) pager.go(step)
  }

  /** Runs when the user taps "上一题" on the first question of a part, or "下一题" on the last one. */
  function onEnd(step: Step) {
    const next = partIndex.value + 1
    const hasOpen = unanswered(pager.list).length > 0
    if (step > 0 && hasOpen && endTrial) endTrial()
    else if (step < 0 || hasOpen) notice.value = 'boundary'
    else if (next < parts.value.length) announce('nextPart', next)
    else notice.value = 'lastQuestion'
  }

  function nextPart() {
    notice.value = undefined
    enter(partIndex.value + 1)
  }

  /**
   * Opens the question that was tapped on the answer card. Only questions in the current part of the exam can be
   * opened: for others, this shows a notice and returns false.
   */
  function jump(part: number, at: number): boolean {
    if (part === partIndex.value) pager.jump(at)
    else notice.value = 'boundary'
    return part === partIndex.value
  }

  function answer(question: ExamQuestion, value: string) {
    if (closed.value) return
    choose(question, value)
    answered(question)
  }

  function typed(question: ExamQuestion) {
    if (!closed.value) answered(question)
  }

  function answered(question: ExamQuestion) {
    onAnswer?.(question)
    if (!left.value) endTrial?.()
  }

  return reactive({
    info,
    parts,
    partIndex,
    pager,
    load,
    notice,
    announced,
    closed,
    questions,
    openQuestions,
    left,
    done,
    percent,
    minutesLeft,
    stopClock: clock.stop,
    go,
    nextPart,
    jump,
    answer,
    typed,
  })
}

export type Room = ReturnType<typeof useExamRoom>
