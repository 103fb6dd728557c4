/*
 * Checks what a user can do once a mock exam or a practice paper has been worked on: read the
 * score, redo the wrong answers, see the explanations and resume a paper. The first test compares
 * a result found by its id with one that it creates by handing in answers through the API. The
 * second leaves a paper after one question and opens it again by its address.
 */
import { expect, test } from 'vitest'
import { sampleUser } from '../../server/users'
import { drag, open, origin, page, shown, tap } from './phone'

const folder = '/pages/examination_mock'
const read = (selector: string) => page.locator(selector).filter({ visible: true }).last().innerText()
const option = () => page.locator('.slide:last-child .options button').filter({ visible: true }).first()
const next = () => drag([320, 300], [60, 310])

test('for both kinds of mock exam, the result leads to the wrong answers and the explanations', async () => {
  await open(`${folder}/exam_result?exam_id=11`)
  // The strip below tells 139 right and 101 wrong answers: 139 / 240 is 57.9 %, shown as 58.
  await expect.poll(() => read('.points')).toBe('58分')
  await tap('错题重做')
  await expect.poll(() => read('.place')).toBe('1 / 101')
  expect(await page.locator('.slide').count()).toBe(1)
  await page.goBack()
  await tap('查看解析')
  await expect.poll(() => read('.strip')).toContain('答对139题，答错101题')

  const headers = { authorization: sampleUser.token }
  const monthly = `${origin}/mobile/simulation`
  const paper = await page.request.get(`${monthly}/exams?id=9602`, { headers })
  const [first, second] = (await paper.json()).data.lists[0].exams
  // Takes an option that differs from the right answer, so the first question is surely wrong and
  // the second surely right.
  const wrong = first.option.find(({ value }: { value: string }) => value !== first.answer).value
  const exams = [
    { id: first.id, answer: wrong },
    { id: second.id, answer: second.answer },
  ]
  const handIn = await page.request.post(`${monthly}/exam_action`, { headers, data: { id: 9602, exams } })
  const { exam_id } = (await handIn.json()).data
  await open(`${folder}/exam_result?exam_id=${exam_id}&type=1`)
  await expect.poll(() => read('.points')).toBe('14分')
  await tap('查看解析')
  // Only two questions were handed in, one of them right. The paper has 7, so the five without an
  // answer count as wrong, too, and 1 / 7 gives the 14 points above.
  await expect.poll(() => read('.strip')).toContain('答对1题，答错6题')
  await tap('题卡')
  expect(await page.locator('.numbers .right').count()).toBe(1)
})

test('a paper practised halfway goes on at the next question', async () => {
  await open(`${folder}/examination_mock`)
  const hub = page.frameLocator('iframe')
  await hub.getByText('实践能力 模拟卷一').tap()
  await hub.getByText('练习模式').tap()
  await hub.locator('.options button').first().tap()
  await expect.poll(() => hub.locator('.frame:visible').innerText()).toContain('正确答案')
  await page.goBack()

  await open(`${folder}/detail?id=8102`)
  await expect.poll(() => read('.place')).toBe('2 / 7')
  await drag([60, 300], [320, 310])
  await expect.poll(() => read('.place')).toBe('1 / 7')
  expect(await read('.slide')).toContain('正确答案')
  await page.waitForTimeout(400)
  await next()
  await expect.poll(() => read('.place')).toBe('2 / 7')
  await page.waitForTimeout(400)
  await option().tap()
  await tap('提交')
  await expect.poll(shown).toContain(`${folder}/result?practise_id=`)
  // Starting over ignores the stored answers: the place is 1 / 7 again, not the next open
  // question.
  await tap('重做一遍')
  await expect.poll(() => read('.place')).toBe('1 / 7')
})
