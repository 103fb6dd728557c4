/*
 * Walks through the browser's real history and checks that back, forward and reload agree on the
 * page to show. The first test goes sixty pages deep and compares the addresses left on the way in
 * with those left on the way out. The second moves through web pages framed in the app and reloads
 * at several depths. Each step starts from the history entry that the step before it has reached,
 * so their order can't be changed.
 */
import { expect, test } from 'vitest'
import { onTop, open, origin, page, shown } from './phone'

/**
 * Steps through the joint history of the window and its frames, so it may move just a frame and
 * leave the window's address alone.
 */
const back = () => page.evaluate(() => history.back())

test('the back key leads back through sixty pages, even in a browser tab that has shown other pages before', async () => {
  const errors: string[] = []
  page.on('console', message => message.type() === 'error' && errors.push(message.text()))
  // These full page loads put foreign entries before the app's own, so the length of the history
  // doesn't tell how deep the user is in the app.
  for (let i = 0; i < 5; i++) await page.goto(`${origin}/?${i}`)
  await open('/pages/short_video/short_video?id=701&type=1')
  // The function is sent to the page as text and can't see the test's variables, so its helpers
  // are declared inside it.
  const [opened, left, videos] = await page.evaluate(async () => {
    const until = async (isSo: () => unknown) => {
      while (!isSo()) await new Promise(resolve => setTimeout(resolve, 5))
    }
    // Returns the address that was left, not the one reached. Without the wait for a new address,
    // the next step could start before this one has taken effect.
    const leaveBy = async (step: () => void) => {
      const before = location.hash
      step()
      await until(() => location.hash !== before)
      return before
    }
    /** The link from a video to its teacher, or from a teacher to a video. */
    const link = () =>
      [...document.querySelectorAll<HTMLElement>('.place:not([inert]) .name, .open')].find(
        ({ offsetParent }) => offsetParent,
      )
    const opened: string[] = []
    while (opened.length < 60) {
      await until(link)
      opened.push(await leaveBy(() => link()!.click()))
    }
    // Counted at the deepest point, before the way back takes pages away again.
    const videos = document.querySelectorAll('video[src]').length
    const left: string[] = []
    while (left.length < 60) left.unshift(await leaveBy(() => history.back()))
    return [opened, left, videos] as const
  })
  // With three steps through A, B, C and D, `opened` is A, B, C. Going back leaves D, C and B,
  // which `unshift` turns into B, C, D. Without the first of one list and the last of the other,
  // both are B, C.
  expect(left.slice(0, -1)).toEqual(opened.slice(1))
  expect(shown()).toBe(opened[0])
  expect(videos, 'feeds under other pages hold none').toBeLessThan(4)
  expect(errors).toEqual([])
})

test('a reload shows the same page, with the same way back, and forward opens what back has left', async () => {
  const web = page.frameLocator('.frame:visible iframe')
  const campaign = web.getByRole('heading', { name: '全部活动' })
  const sheet = page.getByRole('dialog')
  await page.goto(`${origin}/app/`)
  await page.evaluate(address => {
    localStorage.setItem('app:jump_url', JSON.stringify(address))
    location.hash = '#/pages/webview/index'
  }, `${origin}/act/campaigns?from=https?&code=qadusample-user`)
  await web.getByText('查看课程').tap()
  await onTop('去试做').tap()
  await web.getByText('高频考点 内科').tap()
  await web.getByText('练习模式').tap()
  await web.getByText('查看答案').waitFor()
  await page.reload()
  await web.getByText('查看答案').waitFor()
  await back()
  await web.getByText('高频考点 外科').waitFor()
  await page.reload()
  await web.getByText('高频考点 外科').waitFor()
  await back()
  await onTop('去试做').waitFor()
  await page.evaluate(() => history.forward())
  await web.getByText('高频考点 内科').waitFor()
  await back()
  await onTop('领券').tap()
  await sheet.waitFor()
  await page.reload()
  await onTop('去试做').waitFor()
  // Read only once the page below is there, as a count of zero could otherwise mean that nothing
  // has been drawn yet.
  expect(await sheet.count()).toBe(0)

  // A single step must lead to the campaign. An entry left over from the sheet that was open
  // before the reload would use it up.
  await back()
  await campaign.waitFor()
  await page.evaluate(() => history.forward())
  await onTop('去试做').waitFor()
  await page.locator('.frame:visible').getByLabel('返回').tap()
  await campaign.waitFor()
  await web.getByText('活动规则').tap()
  await web.getByText('每位同学限购一次').waitFor()
  // This reload brings back the campaign itself, not the rules opened from it, and one tap on the
  // arrow then leaves for the home tab.
  await page.reload()
  await campaign.waitFor()
  await page.locator('.frame:visible').getByLabel('返回').tap()
  await expect.poll(shown).toBe('#/pages/index/index')
})
