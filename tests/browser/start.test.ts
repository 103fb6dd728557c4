import { expect, test } from 'vitest'
import { context, open, page, shown } from './phone'

const title = () => page.locator('.frame:visible .bar h1').innerText()

test('tabs keep their state, and the back button is the phone’s back key', async () => {
  await open('')
  await page.locator('nav button').nth(3).tap()
  await expect.poll(title).toBe('学习中心')
  await page.evaluate(() => {
    const list = document.querySelectorAll('.scroller')[1]!
    list.append(Object.assign(document.createElement('div'), { style: 'height:3000px' }))
    list.scrollTop = 700
  })
  await page.locator('.frame:visible nav button').nth(0).tap()
  await page.locator('.frame:visible nav button').nth(3).tap()
  expect(
    await page
      .locator('.scroller')
      .nth(1)
      .evaluate(list => list.scrollTop),
  ).toBe(700)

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
  await context.setOffline(true)
  await page.getByText('怎么注销账号？').tap()
  await expect.poll(() => page.getByText('出错啦！').isVisible()).toBe(true)
  await page.goBack()
  await expect.poll(() => page.getByText('出错啦！').count()).toBe(0)
  expect(shown()).toBe('#/pages/me/help_centerdetail?id=10')
  await page.goBack()
  await expect.poll(shown).toBe('#/pages/me/help_center')
})

test('on a wide screen the app stands as a column with its bars inside', async () => {
  await page.setViewportSize({ width: 1200, height: 800 })
  await open('')
  const bar = await page.locator('nav').boundingBox()
  expect(bar).toMatchObject({ x: 360, width: 480 })
  expect(bar!.y + bar!.height).toBe(800)
})
