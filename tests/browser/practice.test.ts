/*
 * Runs practices of ten questions from start to result, in the app and in its web edition, and
 * checks that saving the plan locks its settings. In the app the quiz sits in an iframe while the
 * address of the outer page tells when the result is reached; on the web the quiz is the page
 * itself. The shared helper therefore takes the place of the quiz as a parameter but always polls
 * the outer address.
 */
import type { FrameLocator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { answerAll, open, origin, page, shown, tap, visible } from './phone'

const quiz = () => page.frameLocator('iframe')
const result = /^#\/pages\/practice\/practice_end\?id=\d+/

async function finish(place: Page | FrameLocator) {
  await answerAll(10, { place })
  await expect.poll(shown).toMatch(result)
}

test('today’s practice takes ten taps to its result, and the home tab counts the day', async () => {
  await open('/pages/index/index?navName=每日一练')
  const daysDone = () => page.locator('dd').nth(1).innerText()
  // Zero counts as not loaded yet, so the sample user needs at least one finished day.
  await expect.poll(daysDone).not.toBe('0')
  const before = Number(await daysDone())
  await page.locator('.start').tap()
  await finish(quiz())
  await page.goBack()
  await expect.poll(daysDone).toBe(String(before + 1))
})

test('a missed day is paid for in the calendar, practised, shared and reviewed', async () => {
  await open('/pages/clock/clock')
  // On the first days of a month, no day of it has been missed yet.
  await page.getByLabel('上个月').tap()
  const missed = page.locator('.number.missed:not(.today)')
  await missed.first().waitFor()
  const before = await missed.count()
  const day = await missed.first().innerText()
  await missed.first().tap()
  await visible('确定').tap()
  // The hyphen keeps days apart: for day 3, "-3" and "-03" match, but "-13" doesn't.
  await expect.poll(() => quiz().locator('.name').innerText()).toMatch(new RegExp(`-0?${day}$`))
  await finish(quiz())
  const rate = await page.locator('.rate b').innerText()

  await visible('查看解析并提醒组员做题').tap()
  // A cancelled share must not open the answers, so the sharing is done a second time.
  await visible('取消分享').last().tap()
  await visible('分享失败').waitFor()
  await visible('查看解析并提醒组员做题').tap()
  await visible('微信好友').tap()
  await visible('分享').tap()
  await visible('查看解析').tap()
  await expect.poll(() => page.locator('article').count()).toBe(10)
  await visible('只看错题').tap()
  // The rate is a percentage of ten questions. At 70 %, 10 - 70 / 10 leaves 3 mistakes.
  await expect.poll(() => page.locator('article').count()).toBe(10 - Number.parseInt(rate, 10) / 10)

  await page.goBack()
  await expect.poll(shown).toBe('#/pages/clock/clock')
  await expect.poll(() => missed.count()).toBe(before - 1)
  await open('/pages/practice/practice_end?id=15')
  await visible('查看解析').waitFor()
})

test('in the web edition, the result of a practice takes the place of the quiz', async () => {
  await page.goto(`${origin}/#/pages/practice/practice?type=1&code=qadusample-user`)
  await finish(page)
  // Both texts can match at once, and a wait accepts just one element, hence the first.
  await visible('查看解析并提醒组员做题').or(visible('查看解析')).first().waitFor()
})

test('the settings of the plan can’t be changed while they are being saved', async () => {
  let refuse = () => {}
  const refusal = new Promise<void>(resolve => {
    refuse = resolve
  })
  await page.route('**/every/plan_action', async route => {
    // The reply is held back until the test calls refuse, which keeps the form in its saving state
    // for as long as needed.
    await refusal
    await route.fulfill({ json: { code: 0, msg: '稍后再试' } })
  })
  await open('/pages/practice/plan')
  const reminder = page.getByRole('switch')
  const isOn = () => reminder.getAttribute('aria-checked')
  const before = await isOn()
  await tap('保存')
  await page.locator('fieldset:disabled').waitFor({ state: 'attached' })
  // Without force, the click would wait for the switch to become enabled instead of hitting it
  // while it is locked.
  await reminder.click({ force: true })
  refuse()
  await visible('稍后再试').waitFor()
  expect(await isOn()).toBe(before)
})
