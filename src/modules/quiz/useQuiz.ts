import { reactive, ref, watch } from 'vue'
import { useClock } from '@/modules/answering/useClock'
import { answerEntries, choose, isSingleChoice, longestRun, renew } from '@/modules/questions/answers'
import type { AnswerSheet, QuestionItem } from '@/modules/questions/questions'
import { useMedia } from '@/modules/questions/useMedia'
import { msg } from '@/runtime/feedback'

export interface QuizResult {
  /** Percent. */
  correct_rate: number
  correct_num: number
  error_num: number
}

interface Options<Lesson> {
  /** The questions of a lesson; nothing: they didn't come. */
  load: (lesson: Lesson) => Promise<QuestionItem[] | undefined>
  /** Nothing: the answers were not taken. */
  handIn: (lesson: Lesson, sheet: AnswerSheet) => Promise<QuizResult | undefined>
  /** A lesson without questions opens the sheet, too, which says so. */
  opensEmpty?: boolean
  /** The sheet covers the page. */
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
  /** What was asked for an earlier quiz is dropped. */
  let round = 0
  let lesson: Lesson
  /** The answers are out. A new round doesn't wait for them. */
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

  /** The same questions from the start. */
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

  // However it was closed.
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
    // An empty record is no score.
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
