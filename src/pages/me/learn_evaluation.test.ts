/*
 * Exercises the course review page against canned answers: a form that is refused and then
 * accepted, and a submission whose answer is lost. The tests change or hold back what the server
 * says while the page stays open, then judge by the requests sent and by what is on screen. In the
 * second test the study list settles whether the review counts as sent.
 */
import { expect, test, vi } from 'vitest'
import { studyChanges } from '@/modules/study/studyChanged'
import { openPage } from '../../../tests/openPage'

test('a review is sent with the id from the server’s answer, and can be sent again after a refusal', async () => {
  const answers: Record<string, unknown> = {
    'center/evaluation': {
      info: { id: 77, course_img: '/c.png', course_title: '章节题库' },
      labels: ['清晰', '全面', '实用', '清晰'].map((name, i) => ({ id: i + 1, name })),
    },
    'center/evaluation_submit': { code: 0, msg: '请稍后再试' },
  }
  const page = await openPage('/pages/me/learn_evaluation?id=5', { answers })
  expect(page.sent('center/evaluation')[0]!.fields).toEqual({ id: '5' })
  for (const shown of ['img[src$="/c.png"]', '章节题库']) expect(page.find(shown), shown).toBeDefined()
  await page.tap('提交')
  expect(page.toast()).toBe('请完善评价内容后提交！')

  // A single space is enough as text. Two chips are named 清晰, so the first is tapped by selector.
  // Tapping 实用 (3), 全面 (2), the first chip (1) and 全面 again, which drops 2, leaves "1,3" in the
  // order of the chips.
  await page.type('textarea', ' ')
  await page.tap('实用')
  await page.tap('全面')
  await page.tap('.chips button')
  await page.tap('全面')
  // Two taps in a row must send one request; the accepted attempt below is the second of the two
  // expected.
  page.find('提交')!.click()
  await page.tap('提交')
  expect(page.toast()).toBe('请稍后再试')

  const before = studyChanges.value
  answers['center/evaluation_submit'] = { code: 1 }
  await page.tap('提交')
  expect(studyChanges.value, 'the study list asks anew').toBe(before + 1)
  expect(page.sent('evaluation_submit').map(({ fields }) => fields)).toEqual(
    Array(2).fill({ id: 77, content: ' ', labels: '1,3', images: '' }),
  )
  expect(page.text()).toContain('评价成功！')
  await page.tap('返回上一页')
  expect(page.stack()).toEqual(['/pages/index/index'])
})

test('a review counts as sent though the server’s answer was lost, even if the study list shows it late', async () => {
  let tell = () => {}
  const page = await openPage('/pages/me/learn_evaluation?id=5', {
    answers: {
      'center/evaluation': { info: { id: 77, course_img: '', course_title: '章节题库' }, labels: [] },
      'center/evaluation_submit': 'offline',
      'study/studies': async () => {
        await new Promise<void>(resolve => (tell = resolve))
        return { lists: [{ id: 5, evaluation_status: 1 }] }
      },
    },
  })
  await page.type('textarea', '很实用')
  vi.useFakeTimers()
  await page.tap('提交')
  await vi.advanceTimersByTimeAsync(5000)
  await page.settle()
  // Until the study list answers, the page claims no success and keeps its dialog up.
  expect([page.text().includes('评价成功！'), !!page.dialog()]).toEqual([false, true])
  tell()
  await page.settle()
  expect([page.text().includes('评价成功！'), !!page.dialog()]).toEqual([true, false])
})
