/*
 * Makes mistakes in an exam of four questions and follows them into the list of mistakes, which is
 * shown in an iframe. The counter tells how many are left: three after the exam, two after one of
 * them is answered correctly with the switch on. The second number is read in a practice opened
 * anew, so it shows the stored list.
 */
import { expect, test } from 'vitest'
import { answerAll, open, page } from './phone'

test('a mistake in an exam is listed, and with “自动删除” on, a correct answer removes it from the list', async () => {
  await open('/pages/vip-subject/examDetail?course_id=101&chapter_id=1007')
  await answerAll(4)
  await page.getByText('提交', { exact: true }).tap()
  await page.getByText('错题重做').tap()
  await expect.poll(() => page.locator('.place').innerText()).toBe('1 / 3')

  await open('/pages/record/record')
  await page.reload()
  const records = page.frameLocator('iframe')
  await records.getByText('章节题库精讲精练').tap()
  await records.getByText('外科、妇产科与儿科护理学').tap()
  const chapter = records.getByText('妊娠、分娩和产褥期疾病的护理').last()
  await chapter.tap()
  await records.getByText('练习模式').tap()
  await expect.poll(() => records.locator('.place').innerText()).toBe('1 / 3')
  await records.getByRole('switch').tap()
  await records.getByText('确定').tap()
  await records.getByText('2026年12月15日').tap()
  await records.getByRole('button', { name: '返回' }).tap()

  await chapter.tap()
  await records.getByText('练习模式').tap()
  await expect.poll(() => records.locator('.place').innerText()).toBe('1 / 2')
})
