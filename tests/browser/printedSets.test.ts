/*
 * Downloads a question set as a PDF file and checks its pages by watching the canvas they are
 * drawn from. A replaced toBlob notes, at each call, which questions end above the bottom of the
 * sheet, and then does its usual work. A question that is cut off is left out of the notes, so it
 * shows up as a gap.
 */
import { readFile } from 'node:fs/promises'
import { expect, test } from 'vitest'
import { open, page } from './phone'

declare global {
  interface Window {
    /** For each page of the PDF file, the numbers of the questions on it. */
    drawn: number[][]
  }
}

test('all 120 questions of a set are printed, and none is cut off at the end of a page', async () => {
  await page.addInitScript(() => {
    window.drawn = []
    const { toBlob } = HTMLCanvasElement.prototype
    HTMLCanvasElement.prototype.toBlob = function (...args) {
      const end = document.querySelector('.sheet')!.getBoundingClientRect().bottom
      const whole = [...document.querySelectorAll('.sheet section')].filter(
        question => question.getBoundingClientRect().bottom < end,
      )
      window.drawn.push(whole.map(question => Number.parseInt(question.textContent!, 10)))
      return toBlob.apply(this, args)
    }
  })
  await open('/pages/answerQuestion/groupDetails?id=34')
  await page.getByText('下载题库', { exact: true }).tap()
  await page.getByText('确定', { exact: true }).tap()
  const keep = page.getByText('保存', { exact: true })
  await keep.waitFor({ timeout: 50_000 })
  const [download] = await Promise.all([page.waitForEvent('download'), keep.tap()])
  expect(download.suggestedFilename()).toBe('考前最后一遍-1.pdf')

  const drawn = await page.evaluate(() => window.drawn)
  // Joined page by page, the numbers must run from 1 to 120, which rules out gaps, repeats and a
  // wrong order.
  expect(drawn.flat()).toEqual(Array.from({ length: 120 }, (_, i) => i + 1))
  const file = await readFile(await download.path(), 'latin1')
  // The line break after the name keeps the "/Pages" node of the PDF from being counted as a page.
  expect(file.match(/\/Type \/Page\n/g)).toHaveLength(drawn.length)
})
