import { expect, test } from 'vitest'
import { context, open, origin, page, shown } from './phone'
import { answerNext, timesAsked } from './server'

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

  await answerNext('base/problem/info', { code: 401, msg: '请先登录' })
  await open('/pages/webview/index')
  await inFrame('怎么更换手机号？').tap()
  await expect.poll(shown).toBe('#/pages/login/login')
  expect(await page.evaluate(() => localStorage.getItem('app:user'))).toBeNull()
})

test('the back key goes the arrow’s way, past all that was opened in a web page', async () => {
  // The browser's own call waits for the app's window to move, and here only its frame does.
  const pressKey = () => page.evaluate(() => history.back())
  const tapArrow = () => frame().locator('.frame:visible').getByLabel('返回').tap()
  await openHost(`${origin}/act/camp?from=https?&code=qadusample-user`)
  await inFrame('活动规则').tap()
  await inFrame('每位同学限购一次').waitFor()
  await pressKey()
  for (const leave of [tapArrow, pressKey]) {
    await inFrame('新春备考计划').tap()
    await inFrame('第二天 循环系统').tap()
    await inFrame('循环系统 小结测试').tap()
    await frame().locator('.options button').first().tap()
    await inFrame('查看图片').tap()
    const picture = frame().locator('.van-image-preview')
    await picture.waitFor()
    await pressKey()
    await picture.waitFor({ state: 'hidden' })
    expect(
      await frame().locator('.options button:disabled').count(),
      'its question stays answered',
    ).toBeGreaterThan(0)
    await pressKey()
    await frame().locator('.quiz').waitFor({ state: 'hidden' })

    await inFrame('心电图速记').tap()
    await frame().locator('video').waitFor()
    await leave()
    await inFrame('心电图速记').waitFor()
    await leave()
    await inFrame('考前30天冲刺营').waitFor()
  }
  expect(shown()).toBe(host)
  await pressKey()
  await expect.poll(shown).toBe('#/pages/index/index')
})

test('a web page hears from the app whether its user has shared', async () => {
  await openHost(`${origin}/#/pages/activity/woman/get?code=qadusample-user`)
  const claims = () => timesAsked('act/women/receive_action')
  await inFrame('立即领取').tap()
  await page.getByText('取消分享').tap()
  await inFrame('立即领取').tap()
  await page.getByText('微信好友').tap()
  expect(await claims()).toBe(0)
  await page.getByText('分享', { exact: true }).tap()
  await expect.poll(claims).toBe(1)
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
  await answerNext('version/index', { code: 1, update: 1, type: 1, content: '新题库' })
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
