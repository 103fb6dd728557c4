/*
 * Runs the main tasks of a user in WebKit, in one session that all tests share. The user is stored
 * once before the first test, and each test then starts the app anew at the page it needs.
 * Functions given to `run` work in the page, so whatever they need is passed as an argument. Web
 * pages inside the app need `enterFrame` before their content can be read, and `leaveFrame` before
 * the address of the app can be.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { hasWebKit, launchWebKit } from '../../scripts/webkit'
import { sampleUser, userRecord } from '../../server/users'
import { origin } from './server'

// The most important tasks of a user, in WebKit, the engine of every iPhone.

describe.skipIf(!hasWebKit())('in WebKit', () => {
  let iphone: Awaited<ReturnType<typeof launchWebKit>>

  beforeAll(async () => {
    iphone = await launchWebKit()
    // Storage belongs to an origin, so a page of the app has to be open before the user can be
    // stored.
    await iphone.open(`${origin}/app/`)
    await iphone.run(user => localStorage.setItem('app:user', user), JSON.stringify(userRecord(sampleUser)))
  })
  // If the launch failed, there is nothing to close.
  afterAll(() => iphone?.close())

  /**
   * Starts the app anew at a page. For that, the address has to change before the "#", too: otherwise the app would run
   * on.
   */
  const start = (url: string) => iphone.open(`${origin}/app/?${url}#${url}`)
  const shown = () => iphone.run(() => location.hash)
  const textOf = (selector: string) =>
    iphone.run(wanted => document.querySelector(wanted)?.textContent, selector)

  test('the home tab is there after a start', async () => {
    await start('/pages/index/index')
    // Waits without reading styles. To answer, WebKit would compute them anew, and that could hide the fault that the
    // heading stays invisible.
    const isLoaded = () => !!document.querySelector('h2') && !document.querySelector('.page-cover')
    await expect.poll(() => iphone.run(isLoaded)).toBe(true)
    expect(await iphone.run(() => getComputedStyle(document.querySelector('h2')!).visibility)).toBe('visible')
    await iphone.tap('2027护士资格考试 章节题库精讲精练')
    await expect.poll(shown).toBe('#/pages/webview/index')
  })

  test('a practice in a web page of the app leads to its result', async () => {
    await start('/pages/index/index?navName=每日一练')
    await iphone.tap('.start')
    // Each poll enters the frame again, and reads the text only if that succeeded. A frame that
    // isn't there yet thus leads to another try.
    const place = async () => (await iphone.enterFrame()) && textOf('.place')
    for (let i = 1; i <= 10; i++) {
      await expect.poll(place).toBe(`${i} / 10`)
      // While one question gives way to the next, two slides can be there. Waiting for a single
      // one keeps the tap from hitting the question that was just answered.
      await expect.poll(() => iphone.run(() => document.querySelectorAll('.slide').length)).toBe(1)
      await iphone.tap('.slide .options button')
    }
    // The result is a page of the app itself, so its address and text have to be read outside the
    // frame.
    await iphone.leaveFrame()
    await expect.poll(shown).toMatch(/^#\/pages\/practice\/practice_end\?id=\d+/)
    await expect.poll(() => textOf('.rate b')).toMatch(/^\d+%$/)
  })

  test('going back leads through the visited web pages one by one, then to the home tab', async () => {
    const link = `${origin}/act/campaigns?from=https?&code=qadu${sampleUser.token}`
    const heading = async () => (await iphone.enterFrame()) && textOf('h1')
    await start('/pages/index/index')
    // Stored before the next start, because the web page's address comes from there and not from
    // the route.
    await iphone.run(link => localStorage.setItem('app:jump_url', JSON.stringify(link)), link)
    await start('/pages/webview/index')
    await expect.poll(heading).toBe('全部活动')
    await iphone.tap('新春备考计划')
    await expect.poll(heading).toBe('新春七天备考冲刺')
    await iphone.tap('第二天 循环系统')
    await iphone.tap('心电图速记')
    // The last tap opened a page on top of the plan. The first step back has to show the plan
    // again, and the second the list of campaigns.
    for (const left of ['新春七天备考冲刺', '全部活动']) {
      // The history to go back in is that of the app. `heading` then enters the frame again.
      await iphone.leaveFrame()
      await iphone.run(() => history.back())
      await expect.poll(heading).toBe(left)
    }
    await iphone.leaveFrame()
    await iphone.run(() => history.back())
    await expect.poll(shown).toBe('#/pages/index/index')
  })

  test('after forty pages and forty sheets were opened and closed in haste, back leads to earlier pages', async () => {
    // Runs in the page as a whole, so it may use nothing from outside its own body. There it can
    // react within about 5 ms, faster than single calls from the test could.
    const openAndClose = async (selector: string) => {
      const style = document.createElement('style')
      // Without animations, a closed sheet disappears at once and the next round can follow
      // without a pause.
      style.textContent = '* { transition: none !important; animation: none !important }'
      document.head.append(style)
      const address = location.hash
      const inSight = (wanted: string) =>
        [...document.querySelectorAll<HTMLElement>(wanted)].find(element => element.checkVisibility())
      // Covers both cases: opening a page changes the address, while a sheet can be told by its
      // popup.
      const isOpen = () => location.hash !== address || !!inSight('.van-popup')
      const until = async (isSo: () => boolean) => {
        while (!isSo()) await new Promise(resolve => setTimeout(resolve, 5))
      }
      for (let i = 0; i < 40; i++) {
        await until(() => !!inSight(selector))
        inSight(selector)!.click()
        await until(isOpen)
        history.back()
        // The next click has to wait for the step back to end. Otherwise `isOpen` could still be
        // true from this round, and a second step back would go too far.
        await until(() => !isOpen())
      }
    }
    await start('/pages/index/index')
    for (const [url, selector] of [
      ['/pages/me/help_center', '.name'],
      ['/pages/me/medal', '.grid button'],
    ] as const) {
      await iphone.run(url => {
        // Changes only the part behind the "#", so the app runs on and the history grows: home,
        // help center, medals.
        location.hash = url
      }, url)
      await iphone.run(openAndClose, selector)
    }
    // All eighty openings were undone, so one step from the medals has to reach the help center,
    // and one more the home tab.
    await iphone.run(() => history.back())
    await expect.poll(shown).toBe('#/pages/me/help_center')
    await iphone.run(() => history.back())
    await expect.poll(shown).toBe('#/pages/index/index')
  })

  test('a course is paid for', async () => {
    await start('/pages/course_purchase/purchase?id=104')
    await iphone.tap('立即付款')
    await iphone.tap('支付成功')
    await iphone.tap('立即学习')
    await expect.poll(shown).toBe('#/pages/study/study')
  })
})
