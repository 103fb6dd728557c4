import { reactive, ref, watch } from 'vue'
import { useClock } from '@/modules/answering/useClock'
import { answerEntries, choose, isSingleChoice, longestRun, renew } from '@/modules/questions/answers'
import type { AnswerSheet, QuestionItem } from '@/modules/questions/questions'
import { useMedia } from '@/modules/questions/useMedia'
import { msg } from '@/runtime/feedback'

export interface QuizResult {
  /** The share of right answers, in percent. */
  correct_rate: number
  correct_num: number
  error_num: number
}

interface Options<Lesson> {
  /** Loads the questions of a lesson. Resolves to `undefined` if that failed. */
  load: (lesson: Lesson) => Promise<QuestionItem[] | undefined>
  /** Sends the answers. Resolves to `undefined` if the server didn't take them. */
  handIn: (lesson: Lesson, sheet: AnswerSheet) => Promise<QuizResult | undefined>
  /**
   * Opens the quiz even if the lesson has no questions, and says there that it has none. By default, the quiz stays
   * closed and only a short message says so.
   */
  opensEmpty?: boolean
  /** Called when the quiz opens over the page, so that the page can pause its video, for example. */
  onOpen?: () => void
}

export function timeTaken(seconds: number): string {
  const minutes = Math.floor(seconds / 60)
  return `${minutes ? `${minutes}分` : ''}${seconds % 60}秒`
}

/** The short quiz after a lesson. `QuizSheet` shows it over the page. */
export function useQuiz<Lesson>({ load, handIn, opensEmpty, onOpen }: Options<Lesson>) {
  const shown = ref(false)
  const questions = ref<QuestionItem[]>([])
  const index = ref(0)
  const result = ref<QuizResult & { time: string }>()
  const clock = useClock()
  const media = useMedia({ question: () => questions.value[index.value] })
  /**
   * Goes up when a quiz opens, restarts or closes. If it has changed by the time the server answers a request, the
   * answer belongs to an earlier attempt and is dropped.
   */
  let round = 0
  let lesson: Lesson
  /**
   * Whether the answers are being handed in. If the user closes the quiz meanwhile and opens one again, this becomes
   * false, so that the new answers can be handed in without waiting.
   */
  let sending = false

  async function open(about: Lesson) {
    const mine = ++round
    const loaded = await load(about)
    if (mine !== round || !loaded) return
    if (!loaded.length && !opensEmpty) return msg('暂无测验！')
    lesson = about
    questions.value = loaded
    restart()
    shown.value = true
  }

  function restart() {
    round++
    sending = false
    for (const question of questions.value) renew(question)
    index.value = 0
    result.value = undefined
    clock.start(0)
  }

  function close() {
    shown.value = false
  }

  // Watches whether the quiz is open, because it can be closed in several ways: by a button, the "×" or the back key.
  watch(shown, isShown => {
    if (isShown) return onOpen?.()
    round++
    clock.stop()
    media.stop()
  })

  function answer(question: QuestionItem, value: string) {
    choose(question, value)
    if (isSingleChoice(question)) question.showAnswer = true
  }

  function move(step: 1 | -1) {
    index.value = Math.max(0, Math.min(index.value + step, questions.value.length - 1))
  }

  async function submit() {
    if (sending) return
    sending = true
    const mine = round
    const list = questions.value
    media.stop()
    clock.stop()
    const verdict = await handIn(lesson, { right_num: longestRun(list), exams: answerEntries(list) })
    if (mine !== round) return
    sending = false
    // The server may answer with an empty record. Then there is no result to show.
    if (verdict?.correct_rate === undefined) return
    result.value = { ...verdict, time: timeTaken(clock.seconds.value) }
  }

  return reactive({
    shown,
    questions,
    index,
    result,
    media,
    open,
    restart,
    close,
    answer,
    previous: () => move(-1),
    next: () => move(1),
    submit,
  })
}

export type Quiz = Omit<ReturnType<typeof useQuiz>, 'open'>
