import { expect, test } from 'vitest'
import { context, open, origin, page, shown } from './phone'

const host = '#/pages/webview/index'

const frame = () => page.frameLocator('iframe')
const inFrame = (text: string) => frame().locator('.frame:visible, body').getByText(text).first()
const appBars = () => page.locator('.frame:visible > header').count()

async function openHost(address: string) {
  await context.addInitScript(url => {
    if (window === window.top) localStorage.setItem('app:jump_url', url)
  }, JSON.stringify(address))
  await open('/pages/webview/index')
}

test('a foreign web page has the app’s bar, and the app acts for it', async () => {
  await openHost(`${origin}/act/camp?from=https?&code=qadusample-user`)
  await inFrame('邀请同学').tap()
  await page.getByText('微信好友').tap()
  await expect.poll(() => page.getByText('/#/pages/group/group?sid=10001').innerText()).not.toContain('qadu')
  await page.getByText('取消分享').last().tap()

  await inFrame('活动规则').tap()
  await inFrame('每位同学限购一次').waitFor()
  await inFrame('活动规则').waitFor()
  expect(await appBars()).toBe(1)
  await page.getByLabel('返回').tap()
  await inFrame('查看课程').tap()
  await expect.poll(shown).toBe('#/pages/course_purchase/course?id=104')
  await page.goBack()
  await expect.poll(shown).toBe(host)

  await inFrame('单节试学').tap()
  await page.getByText('支付成功', { exact: true }).tap()
  await expect.poll(shown, { timeout: 4000 }).toBe('#/pages/study/study')
})

test('a page of the web edition is one with the app: one bar, one way back, one account', async () => {
  await openHost(`${origin}/#/pages/me/help_center?code=qadusample-user`)
  await inFrame('怎么更换手机号？').tap()
  await inFrame('问：怎么更换手机号？').waitFor()
  expect(await appBars()).toBe(0)
  await page.goBack()
  await inFrame('猜你想问').waitFor()
  expect(shown()).toBe(host)

  await inFrame('怎么更换手机号？').tap()
  await inFrame('问：怎么更换手机号？').waitFor()
  await frame().locator('.frame:visible').getByLabel('返回').tap()
  await inFrame('猜你想问').waitFor()
  await frame().locator('.frame:visible').getByLabel('返回').tap()
  await expect.poll(shown).toBe('#/pages/index/index')

  await fetch(`${origin}/__next`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ path: 'base/problem/info', answer: { code: 401, msg: '请先登录' } }),
  })
  await open('/pages/webview/index')
  await inFrame('怎么更换手机号？').tap()
  await expect.poll(shown).toBe('#/pages/login/login')
  expect(await page.evaluate(() => localStorage.getItem('app:user'))).toBeNull()
})

test('the back key leads to the page below, even in the moment a web page arrives', async () => {
  await open('/pages/login/login')
  await page.evaluate(() => {
    const pressBack = ({ target }: Event) => target instanceof HTMLIFrameElement && history.back()
    document.addEventListener('load', pressBack, { capture: true })
  })
  await page.getByText('《用户协议》').tap()
  await page.locator('iframe').waitFor()
  await page.locator('iframe').waitFor({ state: 'detached' })
  await expect.poll(shown).toBe('#/pages/login/login')
})

test('the back key closes a dialog that stood there when the address changed, and keeps the page', async () => {
  await fetch(`${origin}/__next`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({
      path: 'version/index',
      answer: { code: 1, update: 1, type: 1, content: '新题库' },
    }),
  })
  await open('/pages/login/login')
  await page.getByText('新的版本已发布').waitFor()
  await page.evaluate(() => {
    location.hash = '#/pages/me/help_center'
  })
  const question = await page.getByText('怎么更换手机号？').first().elementHandle()
  await page.goBack()
  await page.getByText('新的版本已发布').waitFor({ state: 'detached' })
  await page.waitForTimeout(300)
  expect(shown()).toBe('#/pages/me/help_center')
  expect(await question!.isVisible()).toBe(true)
})
