/*
 * Takes one mock exam from the opening page through the login and the questions to the score
 * history. The exam itself runs in an iframe, so its elements are found through `room` and
 * `inRoom`, while the opening and login pages are reached with `tap`. Halfway, the test leaves and
 * returns to see that the progress and the candidate's number are kept.
 */
import { expect, test } from 'vitest'
import { open, page, shown, tap } from './phone'

const room = () => page.frameLocator('iframe').locator('.frame:visible')
const inRoom = (text: string) => room().getByText(text, { exact: true }).filter({ visible: true }).last()
/** Taps a button of a notice in the exam room, once the notice has faded in. */
async function answer(text: string) {
  await inRoom(text).waitFor()
  await page.waitForTimeout(500)
  await inRoom(text).tap()
}
const atQuestion = (number: number) =>
  expect.poll(() => room().locator('.room').innerText()).toContain(`${number}. `)

test('a mock exam can be taken from the login to the result, and goes on where the user left it', async () => {
  await open('/pages/examination_mock/opening?id=7102')
  await tap('进入人机模拟')
  await page.locator('#number').fill('004217')
  for (const button of ['登录', '确认', '开始考试', '知道了']) await tap(button)

  await answer('知道了')
  for (let number = 1; number <= 4; number++) {
    await atQuestion(number)
    await room().locator('.options button').first().tap()
    await inRoom('下一题').tap()
  }
  await answer('是')
  await atQuestion(5)
  await room().locator('.options button').first().tap()
  await page.waitForTimeout(300)
  await page.goBack()
  await expect.poll(shown).toContain('/opening?')

  await tap('进入人机模拟')
  // Question 5 was answered before leaving, although "下一题" wasn't tapped, so the exam resumes at
  // 6.
  await atQuestion(6)
  await expect.poll(() => room().innerText()).toContain('004217')
  for (const button of ['交卷', '我要交卷', '确认']) await answer(button)
  await expect.poll(() => room().innerText()).toContain('历史得分记录')
  expect(await room().innerText()).toMatch(/小林同学[\s\S]*004217/)

  await page.goBack()
  await expect.poll(shown).toContain('/opening?')
  await tap('进入人机模拟')
  // The exam has been handed in, so entering again leads to an empty login instead of resuming.
  expect(await page.locator('#number').inputValue()).toBe('')
})
