/*
 * Plays whole quizzes through `QuizSheet` on a test page, and checks `timeTaken` by itself.
 * `openQuiz` puts a button for each lesson on that page; a tap loads questions made on the spot.
 * Handing in notes the answers in `handedIn` and then waits until the test calls `answer` with the
 * server's reply. That lets a test tap again, or switch to another quiz, while a request is still
 * under way.
 */
import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import type { QuestionItem } from '@/modules/questions/questions'
import { held } from '../../../tests/held'
import { openPage } from '../../../tests/openPage'
import QuizSheet from './QuizSheet.vue'
import { type QuizResult, timeTaken, useQuiz } from './useQuiz'

// 75 seconds are one full minute and 15 left over. Below 60 the minutes are left out, and there
// are no hours, so 3600 stays at 60 minutes.
test.each([
  [59, '59秒'],
  [60, '1分0秒'],
  [75, '1分15秒'],
  [3600, '60分0秒'],
])('%i seconds are shown as %s', (seconds, text) => {
  expect(timeTaken(seconds)).toBe(text)
})

const question = (id: number, type: number, answer: string) =>
  ({
    id,
    type,
    answer,
    name: `第${id}题`,
    option: ['A', 'B'].map(value => ({ name: value, value, text: `选项${value}` })),
    analyze: '',
    star: 0,
    iv_type: 2,
    img_video: '/a.mp3',
  }) as unknown as QuestionItem

/** The third question, which only lesson 7 has. */
const more = (lesson: number) => (lesson === 7 ? [question(3, 1, 'A')] : [])

async function openQuiz() {
  // Only intervals and the date are faked. `setTimeout` keeps running in real time while a test
  // moves the quiz's clock by hand.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  const handedIn: unknown[] = []
  const results = held<QuizResult | undefined>()
  const setup = () => {
    const quiz = useQuiz<number>({
      // Lesson 0 has no questions, which keeps the quiz closed. The questions are made anew at
      // each load, because answering changes them.
      load: async lesson => (lesson ? [question(1, 1, 'A'), question(2, 2, 'A,B'), ...more(lesson)] : []),
      handIn: (lesson, sheet) => {
        handedIn.push([lesson, sheet])
        return results.answer()
      },
    })
    const button = (lesson: number) => h('button', { onClick: () => quiz.open(lesson) }, `测验${lesson}`)
    return () => [button(0), button(5), button(6), button(7), h(QuizSheet, { quiz })]
  }
  const page = await openPage('/pages/test/test', {
    pages: { './pages/test/test.vue': async () => ({ default: defineComponent({ setup }) }) },
  })
  return {
    ...page,
    handedIn,
    async answer(result?: QuizResult) {
      results.next(result)
      await page.settle()
    },
  }
}

const result = { correct_rate: 75, correct_num: 3, error_num: 1 }

test('each answer is judged at once; all are handed in only once, with the options in the order of the taps', async () => {
  const { tap, toast, text, find, handedIn, answer } = await openQuiz()
  await tap('测验0')
  expect(toast()).toBe('暂无测验！')
  await tap('测验5')
  await tap('选项A')
  expect(text()).toContain('正确答案')
  find('.body')!.scrollTop = 300
  await tap('下一题')
  expect(find('.body')!.scrollTop, 'each question begins at its top').toBe(0)
  expect(find('2/2')).toBeDefined()
  await tap('上一题')
  expect(text()).toContain('1. 第1题')
  await tap('下一题')
  await tap('选项B')
  await tap('选项A')
  expect(text()).not.toContain('正确答案')
  await tap('确定')
  expect(text()).toContain('正确答案')

  // The second tap comes while the first request is unanswered, so `sending` has to swallow it.
  await tap('查看测验结果')
  await tap('查看测验结果')
  const exams = [
    { id: 1, answer: 'A' },
    { id: 2, answer: 'B,A' },
  ]
  expect(handedIn).toEqual([[5, { right_num: 1, exams }]])
  // Without a result, the server didn't take the answers. The button must work again, and the next
  // tap makes the second entry in `handedIn`.
  await answer()
  await tap('查看测验结果')
  await answer(result)
  expect(handedIn).toHaveLength(2)
  expect(find('75%')).toBeDefined()
  expect(text()).toContain('做对题数3做错题数1')
  await tap('重做一遍')
  expect(text()).not.toContain('正确答案')
})

test('each quiz has its own clock, result and lesson', async () => {
  const { tap, text, find, handedIn, answer, top } = await openQuiz()
  await tap('测验5')
  vi.advanceTimersByTime(70_000)
  await tap('下一题')
  await tap('查看测验结果')
  await tap('[aria-label=关闭]')
  await tap('测验6')
  // This reply belongs to lesson 5. Closing that quiz and opening the next has raised `round`, so
  // `submit` drops it.
  await answer(result)
  expect(text(), 'that was the other quiz').toContain('小结测试')

  vi.advanceTimersByTime(3000)
  await tap('下一题')
  await tap('查看测验结果')
  await answer(result)
  // The 70 seconds spent on lesson 5 must not count here, as opening a quiz starts the clock from
  // 0.
  expect(find('3秒')).toBeDefined()
  await tap('重做一遍')
  vi.advanceTimersByTime(2000)
  await tap('下一题')
  await tap('查看测验结果')
  // A rate of 0 is a result like any other: `submit` shows nothing only if the rate is
  // `undefined`.
  await answer({ correct_rate: 0, correct_num: 0, error_num: 2 })
  expect(find('2秒'), 'nothing was right').toBeDefined()
  expect(handedIn.map(entry => (entry as unknown[])[0])).toEqual([5, 6, 6])
  await tap('确定')
  expect(top().presses, 'the result is closed').toBe(0)
})

test('the button "下一题" changes with each question, so that a double tap skips none', async () => {
  const { tap, find } = await openQuiz()
  await tap('测验7')
  // The label stays the same from question to question, so the whole markup of the button is
  // compared.
  const markup = () => find('下一题')!.closest('button')!.outerHTML
  const before = markup()
  await tap('下一题')
  expect(markup()).not.toBe(before)
})

test('a tap on "×" closes the quiz and stops its sound, a tap above the sheet doesn’t', async () => {
  const pause = vi.fn()
  vi.stubGlobal(
    'Audio',
    class {
      play = async () => {}
      pause = pause
    },
  )
  const { tap, top } = await openQuiz()
  await tap('测验5')
  await tap('.van-overlay')
  expect(top().presses, 'the back key closes it').toBe(1)
  await tap('查看音频')
  await tap('[aria-label=关闭]')
  // The one pause comes from closing. `show` and the change of question also call `stop`, but
  // before any sound exists, so they add nothing to the count.
  expect([top().presses, pause.mock.calls.length]).toEqual([0, 1])
  await tap('测验6')
  expect(top().presses, 'the next one opens').toBe(1)
})
