import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage, type PageOptions } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'
import exam_result from './exam_result.vue'

const wechat = insideWechat()

/**
 * done_num is a number and correct_num a string, so the page has to cope with both. 8 answered and
 * 7 correct leave one wrong answer, which is why "错题重做" opens a page with this data.
 */
const info = {
  submit_time: '2026-12-01',
  score: 72,
  done_num: 8,
  undone_num: 2,
  correct_num: '7',
  username: '小林',
  admission_number: '012345',
  exam_minutes: 100,
  done_rate: 80,
  exam_minute: 40,
  surplus_minute: 60,
}

/**
 * The options are spread last, so an entry there replaces the default of the same name, including
 * the whole map of pages.
 */
const openResult = (query: string, answers: PageOptions['answers'], options?: PageOptions) =>
  openPage(`/pages/examination_mock/exam_result?${query}`, {
    pages: {
      ...emptyPages,
      './pages/examination_mock/exam_result.vue': async () => ({ default: exam_result }),
    },
    answers,
    ...options,
  })

test('the buttons open the wrong answers and the analysis of this exam, or the QR code that unlocks it', async () => {
  const machine = await openResult('exam_id=7', { 'machine/exam_fruit': { info } })
  expect([...machine.root.querySelectorAll('.figures dd')].map(fact => fact.textContent)).toEqual([
    '小林',
    '012345',
    '100分钟',
    '80%',
    '40分钟',
    '8题',
    '60分钟',
    '2题',
  ])
  await machine.tap('查看解析')
  expect(machine.stack().at(-1)).toBe('/pages/examination_mock/exam_analysis?exam_id=7')

  // The type in the address picks the endpoint, while the type inside info decides whether the
  // score history is shown: 3 hides it here, 2 shows it in the curve test. With course_status '0',
  // "查看解析" shows the QR code rather than the analysis.
  const monthly = await openResult('exam_id=7&type=1', {
    'simulation/exam_fruit': {
      info: { ...info, course_status: '0', type: 3, course_img: '/qr.png', course_name: '模考讲评' },
    },
    'base/advert': { lists: [{ image: '/ad.png', url: '/pages/free/free' }] },
  })
  expect(monthly.text()).toContain('模考讲评')
  expect(monthly.text()).not.toContain('历史得分记录')
  await monthly.tap('查看解析')
  expect(monthly.root.querySelectorAll('img[src="/qr.png"]')).toHaveLength(2)
  expect(monthly.text()).toContain('预约模考直播讲解')
  await monthly.tap('错题重做')
  expect(monthly.stack().at(-1)).toBe(
    '/pages/examination_mock/error_list?exam_id=7&showType=2&title=错题&answerType=1&type=1',
  )
  // The list of wrong answers now lies on top, so the result page must come back before its advert
  // can be tapped.
  back()
  await monthly.settle()
  await monthly.tap('img[src="/ad.png"]')
  expect(monthly.stack().at(-1)).toBe('/pages/free/free')

  // 8 answered and 8 correct leave nothing to redo, so a toast takes the place of the list.
  const allRight = await openResult('exam_id=7', {
    'machine/exam_fruit': { info: { ...info, correct_num: 8 } },
  })
  await allRight.tap('错题重做')
  expect(allRight.toast()).toBe('没有错题')
})

test('if the server refuses to send a result, the page says "no score", unless it already shows one', async () => {
  const refusal = { code: 0, msg: '请稍后再试' }
  const { text } = await openResult('exam_id=7', { 'machine/exam_fruit': refusal })
  expect(text()).toContain('暂无考试成绩')

  // The answer is a function, so each request reads the variable anew: the first gets the result,
  // and the one after the return gets the refusal.
  let answer: unknown = { info }
  const page = await openResult('exam_id=7', { 'machine/exam_fruit': () => answer })
  answer = refusal
  await page.tap('查看解析')
  back()
  await page.settle()
  // Without this count, the test would also pass if the page had not asked again and so had never
  // met the refusal.
  expect(page.sent('machine/exam_fruit')).toHaveLength(2)
  expect(page.text()).toContain('72分')
})

test('earlier scores are drawn as a curve, and a tap shows date and score', async () => {
  const logs = [40, 65, 58, 80].map((score, i) => ({ create_time: `12-0${i + 1}`, score: String(score) }))
  const result = { info: { ...info, type: 2, total_score: 100 }, logs }
  const { tap, text, root, settle } = await openResult('exam_id=7', { 'machine/exam_fruit': result })
  // The points lie 100 apart, starting at x = 50, and y is 100 minus the score: 40, 65, 58 and 80
  // give 60, 35, 42 and 20. Both control points of a segment sit halfway between its ends, such as
  // x = 100 between 50 and 150.
  expect(root.querySelector('path')?.getAttribute('d')).toBe(
    'M50,60C100,60 100,35 150,35C200,35 200,42 250,42C300,42 300,20 350,20',
  )
  const marks = [...root.querySelectorAll('.chart :is(span, b)')].map(mark => mark.textContent)
  expect(marks.join(' ')).toBe('100 80 60 40 20 0 40 12-01 65 12-02 58 12-03 80 12-04')
  await tap('12-02')
  expect(text()).toContain('12-02 得分:65')
  await tap('查看解析')
  back()
  await settle()
  expect(text(), 'it stays chosen').toContain('12-02 得分:65')

  // A null list of logs must not break the page: the heading of the history still appears.
  const first = await openResult('exam_id=7', { 'machine/exam_fruit': { ...result, logs: null } })
  expect(first.text()).toContain('历史得分记录')
})

test('once the user has shared the link to the monthly exams, the analysis of this exam opens', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(window)
  await openResult('exam_id=7&type=1', { 'simulation/exam_fruit': { info } }, { edition: 'web' })
  const shared = wechat.offered
  expect(decodeURIComponent(shared.link)).toContain('/#/pages/examination_mock/month?pid=10001')
  // The order matters: a cancelled share must leave window.open untouched, and that can only be
  // checked before success calls it.
  shared.cancel()
  expect(open).not.toHaveBeenCalled()
  shared.success()
  expect(open).toHaveBeenCalledWith(
    `${location.origin}/#/pages/examination_mock/exam_analysis?exam_id=7&type=1`,
    '_blank',
  )
})

// The pattern ends with $, so a link that carried along the id of the user's own paper or exam
// would fail.
test.each([
  'opening?id=7',
  'detail?id=7',
  'result?practise_id=7',
  'exam_analysis?exam_id=7',
  'error_list?exam_id=7',
])('if %s is shared by WeChat’s menu, the link leads to the list of all papers', async url => {
  await openPage(`/pages/examination_mock/${url}`, { edition: 'web' })
  expect(decodeURIComponent(wechat.offered.link)).toMatch(/#\/pages\/examination_mock\/examination_mock$/)
})
