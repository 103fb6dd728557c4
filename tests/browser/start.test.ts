/*
 * Checks how the app moves between pages: tabs, the back key, dialogs, the wide layout and taps
 * made in haste. The address shown tells which page is on top, and the visible frame tells what
 * the user sees of it, so many tests look at both. Failures are brought about by going offline, by
 * faked answers or by aborted requests, set up just before the step that has to meet them.
 */
import { expect, test } from 'vitest'
import { context, onTop, open, page, shown, tapInHaste, visible } from './phone'

test('tabs keep their scroll position, and the back key leads to the page before, even after a reload', async () => {
  const tab = (n: number) => page.locator('.frame:visible nav.bar button').nth(n)
  const list = page.locator('.scroller').nth(1)
  await open('')
  await tab(4).tap()
  await expect.poll(shown).toBe('#/pages/me/me')
  // Content that arrives later could change the height of the list after the position is set.
  await page.waitForLoadState('networkidle')
  await list.evaluate(box => {
    // The extra block makes sure that the list is long enough to be scrolled by 700 px.
    box.firstElementChild!.append(Object.assign(document.createElement('div'), { style: 'height:3000px' }))
    // Otherwise the browser would change the scroll position when something loads late above.
    box.style.setProperty('overflow-anchor', 'none')
    box.scrollTop = 700
  })
  await tab(0).tap()
  await tab(4).tap()
  await expect.poll(() => list.evaluate(box => box.scrollTop)).toBe(700)

  await open('/pages/me/help_center')
  await page.getByText('怎么更换手机号？').first().tap()
  await expect.poll(shown).toBe('#/pages/me/help_centerdetail?id=10')
  await page.reload()
  await expect.poll(() => page.locator('.frame:visible').innerText()).toContain('问：怎么更换手机号？')
  await page.goBack()
  await expect.poll(shown).toBe('#/pages/me/help_center')
})

test('back closes a dialog first, then the page', async () => {
  await open('/pages/me/help_center')
  await page.getByText('怎么更换手机号？').first().tap()
  await expect.poll(() => page.locator('.frame:visible').innerText()).toContain('其他相关问题')
  // Without a network the next question can't load, which brings up the dialog that back has to
  // close.
  await context.setOffline(true)
  await page.locator('.frame:visible').getByText('怎么注销账号？').tap()
  await expect.poll(() => page.getByText('出错啦！').isVisible()).toBe(true)
  await page.goBack()
  await expect.poll(() => page.getByText('出错啦！').count()).toBe(0)
  // The first step back must use up the dialog alone and leave the address as it was.
  expect(shown()).toBe('#/pages/me/help_centerdetail?id=10')
  await page.goBack()
  await expect.poll(shown).toBe('#/pages/me/help_center')
})

test('the back key leads home from a page that took the place of all others', async () => {
  await open('')
  await page.waitForLoadState('networkidle')
  const unbound = { code: 204, msg: '' }
  // The faked answer serves a single request. The home tab therefore has to be quiet first, or one
  // of its own requests would take it.
  await context.route('**/mobile/**', route => route.fulfill({ json: unbound }), { times: 1 })
  await page.locator('.frame:visible nav.bar button').nth(4).tap()
  await expect.poll(shown).toBe('#/pages/bindPhone/bindPhone')
  await page.goBack()
  await expect.poll(shown).toBe('#/pages/index/index')
  await page.locator('.frame:visible nav.bar').waitFor()
})

test('on a wide screen the app stands as a column with its bars inside', async () => {
  await page.setViewportSize({ width: 1200, height: 800 })
  await open('')
  const bar = await page.locator('nav.bar').boundingBox()
  // A column of 480 px in the middle of 1200 px leaves 360 px on either side.
  expect(bar).toMatchObject({ x: 360, width: 480 })
  expect(bar!.y + bar!.height).toBe(800)
})

test('on a page that has just opened, the second tap of a double tap does nothing, but a tap elsewhere counts', async () => {
  await open('/pages/me/me')
  const placeOf = async (text: string) => {
    const { x, y } = (await onTop(text).boundingBox())!
    return { x: x + 9, y: y + 9 }
  }
  await onTop('功能设置').tap({ trial: true })
  const entry = await placeOf('功能设置')
  await tapInHaste(
    () => entry,
    async () => {
      const row = await placeOf('清除缓存')
      // The test proves something only if a row of the new page lies under the finger. So it first
      // checks that the row is within 20 px of the entry and then taps the same spot again.
      expect(Math.abs(row.y - entry.y), 'the finger meets it').toBeLessThan(20)
      return entry
    },
    () => placeOf('关于我们'),
  )
  await expect.poll(shown).toBe('#/pages/setting/about_us')
  // The second tap would have brought up the question about the cache, whereas the third,
  // elsewhere, opened its page.
  expect(await visible('是否清除缓存').count()).toBe(0)
})

test('a page that failed to load shows one message, though parts of it failed, too', async () => {
  await context.route('**/mobile/commission/**', route => route.abort())
  await open('/pages/share/share')
  await visible('确定').tap()
  // Several requests of the page may be aborted, but their failures have to share one message.
  expect(await visible('加载失败，点击重试').count()).toBe(1)
})
