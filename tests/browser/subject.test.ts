/*
 * Checks that a subject picked in the framed web page reaches the app around it: a refused request
 * for want of a subject starts the choice, and the home tab must show the result.
 */
import { expect, test } from 'vitest'
import { open, page, shown, tap } from './phone'
import { answerNext } from './server'

test('a subject chosen in a web page inside the app applies to the home tab, too', async () => {
  const inFrame = (text: string) =>
    page.frameLocator('iframe').locator('.frame:visible').getByText(text, { exact: true }).first()
  await answerNext('record/index', { code: 301, msg: '请先选择科目' })
  await open('/pages/index/index')
  await tap('错题笔记')
  // Each tap waits for its text to appear, so the steps of the choice need no waits in between.
  for (const text of ['临床', '临床执业医师', '确定']) await inFrame(text).tap()
  await inFrame('收藏').waitFor()
  await page.goBack()
  await expect.poll(shown).toBe('#/pages/index/index')
  await page.locator('.frame:visible .subject').tap()
  await page.getByText('我的考试临床执业医师').waitFor()
})
