/*
 * Answers questions as a user would, with taps and drags, and follows the answers through
 * reloading, handing in, reviewing and a change of device. The small helpers read the page anew at
 * each call, so they can be polled while a question slides in. The place, such as "2 / 10", tells
 * which question is open.
 */
import type { FrameLocator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { answerAll, context, doubleTap, drag, open, origin, page, shown } from './phone'

const place = () => page.locator('.place').innerText()
const options = () => page.locator('.slide:last-child .options button')
const scrolled = () => page.locator('.scroller').evaluate(box => box.scrollTop)

test('a chapter is done with ten taps, left and resumed, handed in and reviewed', async () => {
  const exam = '/pages/vip-subject/examDetail?course_id=101&chapter_id=1001'
  await open(exam)
  // A double tap answers only one question: the next question ignores taps while it slides in.
  const first = (await options().first().boundingBox())!
  await doubleTap(first.x + 50, first.y + 20)
  await expect.poll(place).toBe('2 / 10')
  // The poll above ends as soon as the second question shows. Only after this pause would a
  // wrongly accepted second tap have moved on to "3 / 10".
  await page.waitForTimeout(400)
  expect(await place()).toBe('2 / 10')

  await page.reload()
  await expect.poll(place).toBe('2 / 10')
  await answerAll(10, { from: 2 })
  await page.getByText('提交', { exact: true }).tap()
  await expect.poll(shown).toContain('#/pages/vip-subject/exam_result?exam_id=')
  const tally = page.getByText('共10题')
  // Picks the numbers that stand before "题". With 7 right answers of 10, these are 10, 7 and 3,
  // and `slice(1)` drops the total.
  const [right, wrong] = (await tally.innerText()).match(/\d+(?=\s*题)/g)!.slice(1)
  expect(Number(right) + Number(wrong)).toBe(10)

  await page.getByText('查看解析').tap()
  await expect.poll(() => page.locator('.strip').innerText()).toContain(`答对${right}题，答错${wrong}题`)
  await page.getByText('只看错题').tap()
  await expect.poll(place).toBe(`1 / ${wrong}`)
  await expect.poll(() => page.locator('.options .wrong').count()).toBe(1)
})

test('when the phone is taken up again, an open practice has the answers that were given on a computer', async () => {
  const practice = '/pages/vip-subject/detail?course_id=101&chapter_id=1002'
  const browser = context.browser()!
  // A page made by the browser itself gets its own context, so it shares no storage with the
  // phone.
  const computer = await browser.newPage({ hasTouch: true })
  async function answer(place: Page | FrameLocator, number: number) {
    await place.getByText('题卡').tap()
    await place.locator('.numbers').getByText(`${number}`, { exact: true }).tap()
    await place.locator('.slide:last-child .options button').first().tap()
    await place.getByText('正确答案').waitFor()
  }
  // The clock has to be replaced before the app starts, so that the app's timers obey the jump of
  // ten minutes below.
  await page.clock.install()
  await open(practice)
  const onPhone = page.frameLocator('iframe')
  await answer(onPhone, 1)
  await computer.goto(`${origin}/#${practice}&code=qadusample-user`)
  await answer(computer, 2)
  await answer(computer, 3)
  await computer.close()

  await page.clock.fastForward('10:00')
  await onPhone.getByText('题卡').tap()
  await expect.poll(() => onPhone.getByRole('img', { name: '已答' }).count()).toBe(2)
  await onPhone.locator('.numbers button').nth(3).tap()
  await onPhone.getByText('提交', { exact: true }).tap()
  // One answer from the phone and two from the computer make three.
  await onPhone.getByText('共3题').waitFor()
})

test('a finger scrolls a long question and turns to the next, which starts at its top', async () => {
  await open('/pages/vip-subject/examDetail?course_id=101&chapter_id=1004')
  await expect.poll(place).toBe('1 / 7')
  await drag([300, 300], [80, 320])
  await expect.poll(place).toBe('2 / 7')

  await page.getByText('题卡').tap()
  await page.locator('.numbers button').last().tap()
  await expect.poll(place).toBe('7 / 7')
  // While the card of numbers is still open, the drag would land on it instead of the question.
  await expect.poll(() => page.locator('.numbers').isVisible()).toBe(false)
  // Moves 600 px up but only 15 px sideways, which must scroll the question and not turn to
  // another.
  await drag([200, 700], [215, 100])
  await expect.poll(scrolled).toBeGreaterThan(300)
  expect(await place()).toBe('7 / 7')
  await page.waitForTimeout(500)
  await drag([80, 300], [300, 300])
  await expect.poll(place).toBe('6 / 7')
  await expect.poll(scrolled).toBe(0)
})
