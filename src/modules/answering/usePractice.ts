import { reactive, ref } from 'vue'
import { type Answer, refused } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { onLoad, usePage } from '@/runtime/page'
import { replace, topPage } from '@/runtime/stack'
import { answerText, choose, emptied, entries, longestRun, restore } from './answers'
import type { AnswerEntry, QuestionItem, QuestionSet, QuestionSetInfo } from './records'
import type { AnswerCache } from './useAnswerCache'
import { clockText, useClock } from './useClock'
import { usePager } from './usePager'

interface Options {
  load: () => Promise<Answer<QuestionSet>>
  cache: AnswerCache
  /** Whether a tap on an option shows the answer at once. */
  reveal?: (question: QuestionItem) => boolean
  /** Sends the answers and gives the page that shows their result; nothing: they were not taken. */
  handIn: (sheet: { right_num: number; exams: AnswerEntry[] }, time: string) => Promise<string | undefined>
  onArrive?: () => void
}

/** A set done with the answers at hand. `PracticeQuestion` shows its questions. */
export function usePractice({
  load: request,
  cache,
  reveal = ({ type }) => type === 1,
  handIn,
  onArrive,
}: Options) {
  const page = usePage()
  const info = ref<QuestionSetInfo>()
  const loadings = ref(true)
  /** "背题模式": all answers lie open. */
  const isAnswer = ref(false)
  const clock = useClock()
  const pager = usePager<QuestionItem>({
    prepare: question => {
      if (answerText(question)) question.showAnswer = true
    },
    onArrive,
  })
  let sending = false

  async function load() {
    loadings.value = true
    const res = await request()
    if (res?.code === 1 && res.data?.lists) {
      const { lists } = res.data
      const at = restore(lists, await cache.load(res.data.info.chapter_id))
      for (const question of lists) question.showAnswer = false
      if (lists.length && at === lists.length - 1) lists[at]!.showAnswer = true
      info.value = res.data.info
      pager.open(lists, at)
    } else if (refused(res)) {
      page.later(500, () => msg(res.msg))
    }
    loadings.value = false
  }

  onLoad(() => {
    clock.start()
    load()
  })

  function answer(question: QuestionItem, value: string) {
    choose(question, value)
    if (reveal(question)) question.showAnswer = true
    cache.save(question)
  }

  function typed(question: QuestionItem) {
    if (pager.list.includes(question)) cache.save(question)
  }

  /** "确定" of a multiple choice. */
  function checkSubmit(question: QuestionItem) {
    if (question.userAnswer.length) question.showAnswer = true
    else msg('请先选择选项')
  }

  function isAnswerChange(on: boolean) {
    isAnswer.value = on
    msg(on ? '已开启背题模式' : '已关闭背题模式')
    for (const question of pager.list) {
      question.showAnswer = on
      if (!on) question.userAnswer = []
      else if (!question.userAnswer.length) question.userAnswer = [question.answer]
    }
  }

  function restart() {
    isAnswer.value = false
    clock.start(0)
    pager.open(emptied(pager.list))
    load()
  }

  async function submit() {
    if (sending) return
    const exams = entries(pager.list)
    if (!exams.length) return msg('请至少做完一题')
    sending = true
    clock.stop()
    const result = await handIn({ right_num: longestRun(pager.list), exams }, clockText(clock.seconds.value))
    if (result && topPage() === page) replace(result)
    else sending = false
  }

  return reactive({
    info,
    loadings,
    isAnswer,
    pager,
    answer,
    typed,
    checkSubmit,
    isAnswerChange,
    restart,
    submit,
  })
}
