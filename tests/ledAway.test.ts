import { expect, test, vi } from 'vitest'
import { isTab } from '@/config/appConfig'
import type { Edition } from '@/config/edition'
import { pageFiles } from '@/pageFiles'
import { pressBack } from '@/runtime/backKey'
import { push, relaunch, switchTab, topPage } from '@/runtime/stack'
import { newUser, sampleUser, userRecord } from '../server/users'
import { pages as allPages } from './openEveryPage'
import { emptyPages, openPage, type PageOptions } from './openPage'
import { signingUp } from './routeQueries'

// If users may not see a page yet, the app leads them to one where they can change that, like the login. Once they have
// gone back, it must not lead them there again until they tap something.

const home = 'pages/index/index'
const remedies = ['pages/login/login', 'pages/bindPhone/bindPhone', 'pages/project/project']

const people = [
  { person: 'a guest', code: 401, user: null, why: '登录后查看' },
  { person: 'a user whose session has expired', code: 203, user: userRecord(sampleUser), why: '登录后查看' },
  { person: 'a newcomer', code: 204, user: userRecord(newUser), why: '绑定手机号后查看' },
  { person: 'a user without a subject', code: 301, user: userRecord(sampleUser), why: '选择科目后查看' },
]
const cases = (['app', 'web'] as Edition[]).flatMap(edition => people.map(who => ({ edition, ...who })))

/** Opens the app with a server that refuses every request of this user. */
async function start({ edition, code, user }: (typeof cases)[number], pages?: PageOptions['pages']) {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const server = () => Response.json({ code, msg: '', data: null })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
  const page = await openPage(`/${home}`, { edition, user, server, pages, storage: signingUp })

  /** Waits until a page's requests are refused, and the message that a subject is missing has gone. */
  async function rest() {
    await vi.dynamicImportSettled()
    await page.settle()
    await vi.advanceTimersByTimeAsync(1600)
    await page.settle()
  }
  const shown = (selector: string) =>
    page.root.querySelector<HTMLElement>(`.frame:not([style*="display: none"]) ${selector}`)!
  const ways = { key: pressBack, arrow: () => shown('[aria-label=返回]').click() }
  return { ...page, rest, shown, ways, isLed: () => remedies.includes(topPage()!.route) }
}

/** Pages that have something to show without any answer from the server. */
const contentOfTheirOwn = [
  'pages/activity/videoWelfare/videoWelfare',
  'pages/me/edit_user_info',
  'pages/pay_result/pay_result',
  'pages/record/empty',
  'pages/subscribe/model',
]

test.each(cases)(
  '$edition: after going back from the login or a similar page, $person is led there again only by a tap',
  async who => {
    const emptyHome = `./${home}.vue`
    const { rest, ways, isLed, text, storage } = await start(who, {
      ...pageFiles,
      [emptyHome]: emptyPages[emptyHome]!,
    })
    const findings: string[] = []
    for (const { edition, route, url } of allPages) {
      if (edition !== who.edition || remedies.includes(route)) continue
      const open = () => (isTab(route) ? switchTab : push)(url)
      if (who.user) storage.set('user', who.user)
      relaunch(`/${home}`)
      document.body.click()
      open()
      await rest()
      if (!isLed()) continue

      ways.arrow()
      await rest()
      if (topPage()!.route !== home) findings.push(`${route}: back leads to ${topPage()!.route}`)
      // This time no tap has opened the page, so it must not lead the user away.
      open()
      await rest()
      if (isLed()) findings.push(`${route}: led away again`)
      else if (!text().includes(who.why) && !contentOfTheirOwn.includes(route))
        findings.push(`${route}: doesn't say why it is empty`)
    }
    expect(findings).toEqual([])
  },
  600_000,
)

test.each(cases)(
  '$edition: $person can go back to each section of the home tab, and is led away again only by a tap',
  async who => {
    const { rest, shown, ways, isLed, tap, text } = await start(who)
    await rest()
    expect(isLed(), 'at the start').toBe(true)
    for (const name of ['推荐', '每日一练', '精选考点', '免费专区'])
      for (const [way, goBack] of Object.entries(ways)) {
        goBack()
        await rest()
        expect(topPage()!.route, `${name}, ${way}`).toBe(home)
        expect(text()).toContain(who.why)
        await tap(who.why)
        await rest()
        expect(isLed(), `${name}, a tap on the word`).toBe(true)
        goBack()
        await rest()
        ;[...shown('nav.sections').children]
          .find(entry => entry.textContent === name)!
          .dispatchEvent(new MouseEvent('click'))
        await rest()
        expect(isLed(), `a tap on ${name}`).toBe(true)
      }
  },
)
