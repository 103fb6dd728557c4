/*
 * Runs the app with web pages in a frame and checks what passes between the two: addresses,
 * purchases, shares, sessions and steps back. Most tests begin with `openHost`, which stores an
 * address and opens the app's page at `host` to show it. From then on `shown` tells where the app
 * is, while `frame` and `inFrame` look into the web page. Pages of the same origin share the local
 * storage, so what one step stores or clears affects the steps after it. Local servers on ports of
 * their own play the foreign sites.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { context, onTop, open, origin, page, shown, tap } from './phone'
import { answerNext, timesAsked } from './server'

const host = '#/pages/webview/index'

const frame = () => page.frameLocator('iframe')
/**
 * `body` covers web pages that have no `.frame` element. `first()` is needed because a locator
 * that matches several elements refuses to tap.
 */
const inFrame = (text: string) => frame().locator('.frame:visible, body').getByText(text).first()
/**
 * A locator of the page doesn't look into frames, so this counts the app's bars alone: 1 if the
 * app draws one, 0 if it leaves that to the web page.
 */
const appBars = () => page.locator('.frame:visible > header').count()

async function openHost(address: string) {
  // An init script also runs in frames, hence the check for the top window. It stays in force for
  // the whole context: every later load of the window stores this address again.
  await context.addInitScript(url => {
    if (window === window.top) localStorage.setItem('app:jump_url', url)
  }, JSON.stringify(address))
  await open('/pages/webview/index')
}

test('the banner of the home tab opens its campaign, and a button there opens the course', async () => {
  await open('/pages/index/index')
  await page.locator('.frame:visible .banner').tap()
  await inFrame('立即入营').tap()
  await expect.poll(shown).toBe('#/pages/course_purchase/course?id=203')
})

test('a web page sells through the app’s own pages, stays open below them, and then shows what was bought', async () => {
  await openHost(`${origin}/#/pages/point/point?id=806`)
  await inFrame('点击查看全文').tap()
  await expect.poll(shown).toBe('#/pages/point/purchase?id=806')
  await tap('去支付')
  await page.getByText('支付成功', { exact: true }).tap()
  await expect.poll(shown).toBe(host)
  // Nothing reloads the web page here, so the text can go only if the page learns of the purchase.
  await inFrame('点击查看全文').waitFor({ state: 'detached' })

  await open('/pages/practice/practice')
  await frame().locator('.options button').first().tap()
  const place = () => frame().locator('.place').innerText()
  // Answering the first question leads to the second. The leading `2 ` is the mark by which the
  // test later sees that the practice has kept its place.
  await expect.poll(place).toMatch(/^2 /)
  await inFrame('去解锁').tap()
  await expect.poll(shown).toBe('#/pages/course_purchase/course?id=1674')
  await tap('立即抢')
  await expect.poll(shown).toContain('#/pages/course_purchase/purchase?id=1674')
  // Two steps, one from the purchase to the course and one from the course to the practice.
  await page.goBack()
  await page.goBack()
  await expect.poll(shown).toBe('#/pages/practice/practice')
  expect(await place()).toMatch(/^2 /)
})

test('a web page’s link to the orders opens the app’s own list, where they can be paid', async () => {
  await openHost(`${origin}/#/pages/integral/index`)
  await inFrame('我的订单').tap()
  await expect.poll(shown).toBe('#/pages/order/order_list')
  await onTop('去支付').first().tap()
  await onTop('立即支付').tap()
  await onTop('确认支付').waitFor()
})

test('a campaign page of the server gets the app’s title bar, and can share and sell through the app', async () => {
  await openHost(`${origin}/act/campaigns?from=https?&code=qadusample-user`)
  await inFrame('邀请同学').tap()
  await page.getByText('微信好友').tap()
  // The campaign was opened with a `code` that starts with `qadu`. The link offered for sharing
  // must not pass it on.
  await expect.poll(() => page.getByText('/#/pages/group/group?sid=10001').innerText()).not.toContain('qadu')
  await page.getByText('取消分享').last().tap()

  await inFrame('活动规则').tap()
  await inFrame('每位同学限购一次').waitFor()
  await inFrame('活动规则').waitFor()
  // The rules were opened inside the campaign, yet there must still be one bar, not a second one
  // for the inner page.
  expect(await appBars()).toBe(1)
  await page.getByLabel('返回').tap()
  await inFrame('查看课程').tap()
  await expect.poll(shown).toBe('#/pages/course_purchase/course?id=104')
  await page.goBack()
  await expect.poll(shown).toBe(host)

  await inFrame('单节试学').tap()
  await page.getByText('支付成功', { exact: true }).tap()
  await expect.poll(shown).toBe('#/pages/study/study')
})

test('a link to a site that forbids frames can be opened in the browser, and back leads to the page with the link', async () => {
  // `DENY` makes the browser refuse to show this answer in any frame, while a tab of its own can
  // still open it.
  const site = createServer((_, response) => {
    response.writeHead(200, { 'X-Frame-Options': 'DENY' }).end()
  })
  // Port 0 lets the system pick a free port, so the link can be put together only after the server
  // listens.
  await new Promise<void>(resolve => site.listen(0, '127.0.0.1', resolve))
  // Registered right after the start, so the server is closed even if a later step fails.
  onTestFinished(() => void site.close())
  const link = `http://127.0.0.1:${(site.address() as AddressInfo).port}/`
  const info = { title: '公告', content: `<a href="${link}">官网</a>` }
  await answerNext('message/information_info', { code: 1, data: { info, items: [] } })
  await openHost(`${origin}/#/pages/message_center/hotspot_detail?id=301`)
  await inFrame('官网').tap()
  await tap('在浏览器中打开')
  // The wait for the new tab has to begin before the tap. If the tap were awaited first, the tab
  // could open unnoticed.
  const [opened] = await Promise.all([context.waitForEvent('page'), tap('打开')])
  await opened.waitForURL(link)
  await page.goBack()
  await inFrame('官网').waitFor()
})

/** A web page that sends every kind of message to the app and collects the answers. */
const foreignPage = `<!doctype html><title>陌生网页</title><p>陌生网页</p><script>
  const heard = []
  addEventListener('message', ({ data }) => heard.push(data))
  const order = { id: 203, chapter_id: 20203, price: '1', date: '2027-04-01', type: 2, sce: 'x', href: 'pages/me/me' }
  const titles = '分享参数 购买课程 购买会员 每日一练结果页 单节支付 剩余课程支付 活动内跳转购买 活动内购买'.split(' ')
  for (const api of ['act/camp/buy_action', 'order/order_cancel'])
    for (const title of titles)
      parent.postMessage({ data: { msg: { title, data: JSON.stringify({ ...order, api }) } } }, '*')
  parent.postMessage({ data: { msg: { title: '保存相册', data: '/static/main/mryl2.jpg' } } }, '*')
  const signals =
    'user up stays leave tab pages signIn admissionEnds studyChanged subjectChanged newUser file'.split(' ')
  const user = { token: 'second-user', id: 10003 }
  for (const signal of signals)
    parent.postMessage({ signal, user, pages: [], url: '/pages/me/me', name: 'x.txt', file: new Blob(['x']) }, '*')
</script>`

/**
 * Collects the session tokens that web pages in frames send with their requests. `undefined`: a request without one.
 */
function sessionsInFrames() {
  // A set keeps one entry per token however many requests carry it, and `clear()` starts a new
  // phase. The app's own requests come from the main frame, which has no parent, and are left out.
  const sessions = new Set<string | undefined>()
  page.on('request', request => {
    if (request.frame().parentFrame() && /\/(mobile|act)\//.test(request.url()))
      sessions.add(request.headers().authorization)
  })
  return sessions
}

test('a foreign page in the app can’t read anything, do anything or sign in another user', async () => {
  const site = createServer((_, response) => {
    response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' }).end(foreignPage)
  })
  await new Promise<void>(resolve => site.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void site.close())
  const sent: string[] = []
  page.on('request', request => request.method() === 'POST' && sent.push(new URL(request.url()).pathname))
  await openHost(`http://127.0.0.1:${(site.address() as AddressInfo).port}/`)
  await inFrame('陌生网页').waitFor()
  // There is no event to wait for when nothing may happen, so the messages get a second to show an
  // effect.
  await page.waitForTimeout(1000)
  // Covers the POST requests of the window and its frames. None of the order paths named in the
  // messages may be among them.
  expect(sent).toEqual(['/mobile/version/index'])
  expect(shown()).toBe(host)
  expect(await appBars()).toBe(1)
  expect(await page.locator('.van-popup, .van-dialog').count()).toBe(0)
  // The first frame in the list is the window itself, so the second is the foreign page.
  const inside = page.frames()[1]!
  expect(await inside.evaluate('heard.map(({ signal }) => signal)')).toEqual(['hello'])

  // The foreign page opens first the web edition and then the app in a frame of its own, and at last goes to the web
  // edition itself. Each time it offers them another user's session, which they must not use.
  const sessions = sessionsInFrames()
  const ownPage = `${origin}/#/pages/order/order_list?code=qadusecond-user&id=10003`
  for (const framed of [ownPage, `${origin}/app/#/pages/order/order_list`]) {
    await inside.evaluate(address => {
      const frame = document.createElement('iframe')
      // The new frame takes the name of the frame it is made in, so the name can't tell the page
      // inside that it isn't directly in the app.
      frame.name = window.name
      addEventListener('message', ({ source }) =>
        (source as Window).postMessage({ signal: 'user', user: { token: 'second-user', id: 10003 } }, '*'),
      )
      frame.src = address
      document.body.append(frame)
    }, framed)
    // An empty set doesn't pass: the framed page must have sent a request, and each one so far
    // must have come without a token.
    await expect.poll(() => [...sessions]).toEqual([undefined])
    await inside.evaluate(() => document.querySelector('iframe')!.remove())
    sessions.clear()
  }
  // Now the web edition stands directly in the app's frame. It must use the app's user, although
  // its address names another one.
  await inside.evaluate(address => location.assign(address), ownPage)
  await expect.poll(() => [...sessions]).toEqual(['sample-user'])
})

test('who signs out of the app is signed out of its web pages', async () => {
  const sessions = sessionsInFrames()
  await openHost(`${origin}/#/pages/me/help_center?code=qadusample-user`)
  await inFrame('怎么更换手机号？').waitFor()
  expect([...sessions]).toEqual(['sample-user'])

  await open('/pages/setting/setting')
  await tap('退出登录')
  await expect.poll(shown).toBe('#/pages/index/index')
  // Emptied after the home tab has appeared, so that the last check sees just the requests of a
  // signed-out user.
  sessions.clear()
  // A link that carries no session token, like one in the text of an article.
  await page.evaluate(
    address => localStorage.setItem('app:jump_url', JSON.stringify(address)),
    `${origin}/#/pages/order/order_list`,
  )
  await open('/pages/webview/index')
  await expect.poll(shown).toBe('#/pages/login/login')
  expect([...sessions]).toEqual([undefined])

  // Tabs of one context share their storage, so signing out must hold for a web page opened
  // outside the app, too.
  const tab = await context.newPage()
  await tab.goto(`${origin}/#/pages/order/order_list`)
  await tab.waitForURL(/login$/)
})

test('a session token that came with a link stays neither in the address nor in the history', async () => {
  const user = () => page.evaluate(() => localStorage.getItem('web:user'))
  // The address with which the page was loaded. It must not contain the token either: on iPhones, WeChat's menu copies
  // this address, even if the page has changed it since.
  const loaded = () => page.evaluate(() => performance.getEntriesByType('navigation')[0]!.name)
  for (const path of ['/act/camp', '/act/campaigns']) {
    // The second `?` doesn't start another query but belongs to the value `https?`. Both the token
    // and this mark must go, which leaves `?from=https`.
    await page.goto(`${origin}${path}?from=https?&code=qadusample-user`)
    await page.waitForURL(`${origin}${path}?from=https`)
    // The address of the load equals the current one only if the page was loaded anew without the
    // token. Rewriting the address by script would leave the old one here.
    expect(await loaded()).toBe(page.url())
  }
  await page.getByText('每天解锁一课', { exact: true }).tap()
  await expect.poll(shown).toBe('#/pages/activity/spring/index')
  expect(await user()).toContain('sample-user')
  // Otherwise the session of the first half could make the check of the second half pass.
  await page.evaluate(() => localStorage.clear())

  // Here the token stands both before the `#` and in the route behind it, and both places must
  // lose it.
  await page.goto(`${origin}/?&code=qadusample-user#/pages/me/help_center?code=qadusample-user&id=10001`)
  await onTop('怎么更换手机号？').first().tap()
  // Allows no `?` before the `#` and nothing but a numeric `id` behind the route, as in
  // `#/pages/me/x?id=5`.
  expect(page.url()).toMatch(/^[^?]*#\/pages\/me\/[^?]*\?id=\d+$/)
  expect(await user()).toContain('sample-user')
  await page.evaluate(() => {
    location.hash = '#/pages/setting/setting'
  })
  await tap('退出登录')
  await expect.poll(shown).toBe('#/pages/index/index')
  // Returns to an entry from before the sign-out and loads it again. Had the token stayed in that
  // entry, this would sign the user in once more.
  await page.goBack()
  await page.reload()
  expect(page.url()).not.toContain('qadu')
  expect(await user()).toBeNull()
})

test('the app and a page of the web edition inside it share one bar, one way back and one account', async () => {
  await openHost(`${origin}/#/pages/me/help_center?code=qadusample-user`)
  await inFrame('怎么更换手机号？').tap()
  await inFrame('问：怎么更换手机号？').waitFor()
  // A page of the web edition brings its own bar, so the app shows none, unlike with a campaign
  // page of the server.
  expect(await appBars()).toBe(0)
  await page.goBack()
  await inFrame('猜你想问').waitFor()
  expect(shown()).toBe(host)

  await inFrame('怎么更换手机号？').tap()
  await inFrame('问：怎么更换手机号？').waitFor()
  await frame().locator('.frame:visible').getByLabel('返回').tap()
  await inFrame('猜你想问').waitFor()
  // The same arrow as before, but the frame has no earlier page now, so it leads out of the web
  // page to the home tab.
  await frame().locator('.frame:visible').getByLabel('返回').tap()
  await expect.poll(shown).toBe('#/pages/index/index')

  // The refusal reaches a request inside the frame, yet it is the app that must forget its user
  // and ask for a new sign-in.
  await answerNext('base/problem/info', { code: 401, msg: '请先登录' })
  await open('/pages/webview/index')
  await inFrame('怎么更换手机号？').tap()
  await expect.poll(shown).toBe('#/pages/login/login')
  expect(await page.evaluate(() => localStorage.getItem('app:user'))).toBeNull()
})

test('a double tap that opens or closes a web page doesn’t reach what appears below the finger', async () => {
  // Asks which element lies on top at a point in the page, as that is the one a second tap there
  // would hit.
  const isCovered = () => page.evaluate(() => document.elementFromPoint(195, 400)!.matches('.mask'))
  const takesTaps = () =>
    page.locator('iframe').evaluate(element => getComputedStyle(element).pointerEvents !== 'none')
  // Must come before the pages load, so that their timers run on this clock.
  await page.clock.install()
  await openHost(`${origin}/#/pages/me/help_center?code=qadusample-user`)
  const arrow = frame().locator('.frame:visible').getByLabel('返回')
  // A trial waits until the arrow can be tapped but doesn't tap it. This has to happen while time
  // still runs.
  await arrow.tap({ trial: true })
  // The clock runs on to a moment a minute ahead and stops there. From then on timers fire only
  // through `runFor`, so the state right after a tap can be checked without haste.
  await page.clock.pauseAt(Date.now() + 60_000)
  await arrow.tap()
  await expect.poll(shown).toBe('#/pages/index/index')
  expect(await isCovered()).toBe(true)
  await page.clock.runFor(300)
  expect(await isCovered()).toBe(false)

  await onTop('2027护士资格考试 章节题库精讲精练').tap()
  expect(await takesTaps()).toBe(false)
  await page.clock.runFor(300)
  expect(await takesTaps()).toBe(true)
})

test('in a web page, the back key leads the same way back as the arrow', async () => {
  // `page.goBack()` would wait in vain for a new address of the app's window: here only the frame in it goes back.
  const pressKey = () => page.evaluate(() => history.back())
  const tapArrow = () => frame().locator('.frame:visible').getByLabel('返回').tap()
  await openHost(`${origin}/act/campaigns?from=https?&code=qadusample-user`)
  await inFrame('活动规则').tap()
  await inFrame('每位同学限购一次').waitFor()
  await pressKey()
  // Takes the whole way twice, leaving the video and the plan first by the arrow and then by the
  // key, and expects the same pages both times.
  for (const leave of [tapArrow, pressKey]) {
    await inFrame('新春备考计划').tap()
    await inFrame('第二天 循环系统').tap()
    await inFrame('循环系统 小结测试').tap()
    await frame().locator('.options button').first().tap()
    await inFrame('查看图片').tap()
    const picture = frame().locator('.van-image-preview')
    await picture.waitFor()
    // The first press closes just the picture. A second one further down leaves the quiz.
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
    await inFrame('全部活动').waitFor()
  }
  expect(shown()).toBe(host)
  // The frame is back at the page it started with, so this press leaves the host page.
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
  // Neither the cancelled attempt nor the choice of a friend counts as sharing. The claim goes out
  // only after the last button.
  expect(await claims()).toBe(0)
  await page.getByText('分享', { exact: true }).tap()
  await expect.poll(claims).toBe(1)
})

test('the back key leads to the page before, even if it is pressed just as a web page has loaded', async () => {
  await open('/pages/index/index')
  // Added once the home tab is open, so it waits for the frame of the banner's page. The `load`
  // event of a frame doesn't bubble, and a listener on the document hears it only while capturing.
  await page.evaluate(() => {
    const pressBack = ({ target }: Event) => {
      if (!(target instanceof HTMLIFrameElement)) return
      // Tells the test that the key was pressed. Without this mark, the home tab still in place
      // could be taken for the one returned to.
      Object.assign(window, { hasPressed: true })
      history.back()
    }
    document.addEventListener('load', pressBack, { capture: true })
  })
  await page.locator('.frame:visible .banner').tap()
  await page.waitForFunction(() => 'hasPressed' in window)
  await page.locator('iframe').waitFor({ state: 'detached' })
  await expect.poll(shown).toBe('#/pages/index/index')
})

test('if the address changes while a dialog is open, the back key closes the dialog and keeps the new page', async () => {
  await answerNext('version/index', { code: 1, update: 1, type: 1, content: '新题库' })
  await open('/pages/setting/about_us')
  await page.getByText('新的版本已发布').waitFor()
  await page.evaluate(() => {
    location.hash = '#/pages/me/help_center'
  })
  // The handle belongs to this very element. If the page were built again, the old element would
  // be gone and the last check would fail, even with the same text on the screen.
  const question = await page.getByText('怎么更换手机号？').first().elementHandle()
  await page.goBack()
  await page.getByText('新的版本已发布').waitFor({ state: 'detached' })
  // Leaves time for a belated second step back, which would change the address only after the
  // dialog has gone.
  await page.waitForTimeout(300)
  expect(shown()).toBe('#/pages/me/help_center')
  expect(await question!.isVisible()).toBe(true)
})
