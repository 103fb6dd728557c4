import { reactive, ref, watch } from 'vue'
import { choose, entries, longestRun, renew } from '@/modules/answering/answers'
import type { AnswerSheet, QuestionItem } from '@/modules/answering/records'
import { useClock } from '@/modules/answering/useClock'
import { useMedia } from '@/modules/answering/useMedia'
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

export function toTime(seconds: number): string {
  const minutes = Math.floor(seconds / 60)
  return `${minutes ? `${minutes}分` : ''}${seconds % 60}秒`
}

/** The short quiz after a lesson. `QuizSheet` shows it over the page. */
export function useQuiz<Lesson>({ load, handIn, opensEmpty, onOpen }: Options<Lesson>) {
  const shown = ref(false)
  const projectList = ref<QuestionItem[]>([])
  const projectIndex = ref(0)
  const resultDetail = ref<QuizResult & { time: string }>()
  const clock = useClock()
  const media = useMedia({ question: () => projectList.value[projectIndex.value] })
  /** What was asked for an earlier quiz is dropped. */
  let round = 0
  let lesson: Lesson
  let request = false

  async function showCard(about: Lesson) {
    const mine = ++round
    const questions = await load(about)
    if (mine !== round || !questions) return
    if (!questions.length && !opensEmpty) return msg('暂无测验！')
    lesson = about
    projectList.value = questions
    reDo()
    shown.value = true
  }

  /** The same questions from the start. */
  function reDo() {
    round++
    request = false
    for (const question of projectList.value) renew(question)
    projectIndex.value = 0
    resultDetail.value = undefined
    clock.start(0)
  }

  function closeCard() {
    shown.value = false
  }

  // However it was closed.
  watch(shown, isShown => {
    if (isShown) return onOpen?.()
    round++
    clock.stop()
    media.stop()
  })

  function RadioboxChange(question: QuestionItem, value: string) {
    choose(question, value)
    if (question.type === 1) question.showAnswer = true
  }

  function move(step: 1 | -1) {
    projectIndex.value = Math.max(0, Math.min(projectIndex.value + step, projectList.value.length - 1))
  }

  async function submitResult() {
    if (request) return
    request = true
    const mine = round
    const list = projectList.value
    media.stop()
    clock.stop()
    const result = await handIn(lesson, { right_num: longestRun(list), exams: entries(list) })
    if (mine !== round) return
    request = false
    // An empty record is no score.
    if (result?.correct_rate !== undefined)
      resultDetail.value = { ...result, time: toTime(clock.seconds.value) }
  }

  return reactive({
    shown,
    projectList,
    projectIndex,
    resultDetail,
    media,
    showCard,
    reDo,
    closeCard,
    RadioboxChange,
    prv: () => move(-1),
    next: () => move(1),
    submitResult,
  })
}

export type Quiz = Omit<ReturnType<typeof useQuiz>, 'showCard'>
