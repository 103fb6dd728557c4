import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import type { AxeResults } from 'axe-core'
import { expect, test } from 'vitest'
import { phone } from '../../scripts/browser'
import { shells } from '../../src/config/shells'
import { routeQueries, routeUsers } from '../routeQueries'
import { covered } from './covered'
import { cut } from './cut'
import { context, origin, signIn } from './phone'
import { markTaps, unheard } from './unheard'

const routes = Object.keys(import.meta.glob('../../src/pages/**/[a-z]*.vue')).map(file =>
  file.slice('../../src/'.length, -'.vue'.length),
)

/**
 * Views that a page doesn't show when it opens by its plain address, like another tab or a sheet. Each row holds an
 * address, then what the test taps there, one after the other. Each of these taps must open one more sheet.
 */
const sheets = [
  ['pages/answerQuestion/groupDetails', 'text=在线测验'],
  ['pages/cart/cart', 'text=删除'],
  ['pages/contract/issue', 'text=开具时间'],
  ['pages/contract/student_list', '[aria-label^=修改手机号]'],
  ['pages/course_purchase/course', 'text=立即领取'],
  ['pages/course_purchase/course', 'text=立即抢'],
  ['pages/examination_mock/examination_mock', '.paper'],
  ['pages/index/index?navName=精选考点'],
  ['pages/index/index', '.subject'],
  ['pages/index/signIn', 'text=签到规则'],
  ['pages/integral/detail', 'text=立即购买'],
  ['pages/integral/list', 'text=筛选'],
  ['pages/message_center/examination', 'text=报名测算', 'text=请选择工作年限'],
  ['pages/setting/address', 'text=添加收货地址'],
  ['pages/setting/setting', 'text=清除缓存'],
  ['pages/setting/setting', 'text=账号注销'],
  ['pages/short_video/short_video', '[alt=评论]'],
  ['pages/short_video/short_video', '[alt=分享]'],
  ['pages/study/studyList?type=4'],
  ['pages/study/studyList?type=6'],
  ['pages/subscribe/model', 'text=关注公众号'],
  ['pages/subscribe/toexam', 'text=进入考试'],
  ['pages/vip-subject/detail', 'text=题卡'],
  ['pages/vip-subject/detail', 'text=纠错'],
  ['pages/vip-subject/detail', 'button:text-is("笔记")'],
  ['pages/vip-subject/examDetail', '[aria-label=设置]'],
]

/** Colours that the design prescribes for texts on white, or under white texts, though their contrast is low. */
const prescribed = {
  /** The colour of prices, tabs and main buttons. */
  pink: '#ff83a8',
  /** The colour of controls that are inactive or counting down. */
  grey: '#999999',
  /** The colour of the only tab, "目录" (contents), on the page of a video course. */
  blue: '#5e8bff',
}
const isPrescribed = (...colours: string[]) =>
  colours.includes('#ffffff') && Object.values(prescribed).some(colour => colours.includes(colour))

/** Whether all lists have their rows and nothing fades in any more. */
const isSettled = () =>
  !document.querySelector('.van-list[aria-busy="true"], [class*="-enter-from"]') &&
  document.getAnimations().every(({ playState, effect }) => {
    const isEndless = effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY
    return playState !== 'running' || isEndless
  })

/** The colours of the placeholders in all visible fields. */
const placeholders = () =>
  [...document.querySelectorAll<HTMLInputElement>('[placeholder]')]
    .filter(field => field.offsetWidth)
    .map(field => getComputedStyle(field, '::placeholder').color)

/**
 * The screen sizes at which floating buttons are checked. The small screen comes first: if a page has no floating
 * button there, it has none on the large screen, which is then skipped.
 */
const sizes = [{ width: 320, height: 568 }, phone]

/** Sizes of letters in percent: the normal one, then larger ones that WeChat and phones offer. */
const zooms = [100, 130, 160]

/** Enlarges the page's letters in the same way as WeChat does for users who have chosen a larger font size. */
const zoomLetters = (percent: number) =>
  document.body.style.setProperty('-webkit-text-size-adjust', `${percent}%`, 'important')

/** Scrolls to an end of the page and waits until floating buttons have found their place. */
async function scrollTo(end: 'top' | 'end') {
  const nextFrame = () => new Promise(requestAnimationFrame)
  const scroller = [...document.querySelectorAll('.scroller')].find(({ clientHeight }) => clientHeight)!
  scroller.scrollTop = end === 'top' ? 0 : scroller.scrollHeight
  // The page learns of the scrolling in the next frame. If it is back at its top, it checks 100 ms later whether
  // floating buttons cover content there. One frame after that, these buttons start to move.
  await nextFrame()
  await new Promise(resolve => setTimeout(resolve, 150))
  await nextFrame()
  await nextFrame()
}

/**
 * The pages are divided among this many test files, each with its own browser. A single file would take longer than all
 * the other tests together.
 */
const shares = 4

/**
 * The number of tabs in each browser. Pages spend most of the time waiting, so with fewer tabs, a computer with eight
 * cores would be partly idle.
 */
const tabs = 6

async function checkShare(share: number) {
  const axe = await readFile(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8')
  await signIn('web')
  await context.addInitScript(markTaps)
  const left = [...routes.map(route => [route]), ...sheets].filter((_, i) => i % shares === share - 1)
  const faults: string[] = []
  const colours = new Set<string>()

  async function checkPages() {
    const page = await context.newPage()
    // One of the app's pages shows a PDF book, which loads slowly on a busy machine.
    page.setDefaultTimeout(30_000)
    for (let next = left.shift(); next; next = left.shift()) {
      const [url = '', ...taps] = next
      const route = url.replace(/\?.*/, '')
      const query = route === url ? routeQueries[route] : ''
      /**
       * Notes a fault of the page, unless the page has already forwarded the user to another one. That other page is
       * still loading, and is checked separately.
       */
      const tell = (fault: string) => {
        if (new URL(page.url()).hash.split('?')[0] === `#/${route}`) faults.push(`${next}${fault}`)
      }
      // The phone app shows some pages of the web edition in a frame. These are checked in the web edition, without the
      // app around them.
      const edition = route in shells ? '' : 'app/'
      // All tabs share one storage, in which the sample user is signed in. So for pages that need another user, this
      // header names that user.
      await page.setExtraHTTPHeaders(routeUsers[route] ? { authorization: routeUsers[route] } : {})
      await page.setViewportSize(phone)
      // The address before the "#" differs from page to page, so that the browser starts the whole app anew for each. A
      // new tab would do so, too, but takes three times as long.
      await page.goto(`${origin}/${edition}?${encodeURIComponent(`${next}`)}#/${url}${query ?? ''}`)
      await page.waitForLoadState('networkidle').catch(() => tell(': never at rest'))
      for (const [i, target] of taps.entries()) {
        await page.locator(target).filter({ visible: true }).first().tap()
        await page.getByRole('dialog').nth(i).waitFor()
      }
      await page.waitForFunction(isSettled).catch(() => tell(': never settles'))
      // Switches off transitions. While an element fades out, it is half transparent, and would fail the check of
      // contrasts. Without transitions, it disappears at once.
      await page.addStyleTag({ content: '* { transition: none !important }' })
      for (const colour of await page.evaluate(placeholders)) colours.add(colour)
      for (const fault of await page.evaluate(unheard)) tell(`: ${fault}`)
      if (!(await page.getByRole('heading', { level: 1 }).count())) tell(': no main heading')
      // Loads the library that checks accessibility. The "0" becomes the result of the script. Without it, the whole
      // library would be sent back.
      await page.evaluate(`${axe};0`)
      const { violations } = await page.evaluate<AxeResults>(
        'axe.run({ resultTypes: ["violations"], preload: false })',
      )
      for (const { id, impact, nodes } of violations) {
        if (impact !== 'serious' && impact !== 'critical' && !id.includes('heading')) continue
        for (const { html, any } of nodes) {
          const { fgColor, bgColor } = any[0]?.data ?? {}
          if (isPrescribed(fgColor, bgColor)) continue
          tell(`: ${id} ${fgColor ? `${fgColor} on ${bgColor} ` : ''}${html}`)
        }
      }
      // Rows below the visible part of a page have only an estimated height. This gives them their real one, so that
      // their texts can be checked.
      await page.addStyleTag({ content: '* { content-visibility: visible !important }' })
      for (const zoom of zooms) {
        await page.evaluate(zoomLetters, zoom)
        // The height changes each time, so that elements which measure themselves do so again by the next frame.
        await page.setViewportSize({ width: 360, height: 500 + zoom })
        await page.evaluate(() => new Promise(requestAnimationFrame))
        await page.waitForFunction(isSettled)
        for (const fault of await page.evaluate(cut)) tell(`, letters at ${zoom} %: ${fault}`)
      }
      await page.evaluate(zoomLetters, 100)
      if (taps.length) continue
      let floats = true
      for (const size of sizes) {
        if (!floats) break
        await page.setViewportSize(size)
        floats = false
        for (const end of ['top', 'end'] as const) {
          await page.evaluate(scrollTo, end)
          await page.waitForFunction(isSettled)
          const hidden = await page.evaluate(covered)
          if (hidden) floats = true
          for (const fault of hidden ?? []) tell(`, ${size.width} px wide, at the ${end}: ${fault}`)
        }
      }
    }
  }
  await Promise.all(Array.from({ length: tabs }, checkPages))
  expect(faults).toEqual([])
  // The placeholders of all text fields have the same grey. Only the field for a comment on a video has a blue one.
  expect([...colours].filter(colour => colour !== 'rgb(42, 103, 202)')).toEqual(['rgb(107, 107, 107)'])
}

/** Checks a quarter of the pages: every fourth one, beginning with page number `share`. */
export const testShare = (share: 1 | 2 | 3 | 4) =>
  test(
    'every page can be read and heard, in large letters, too, and so can what a tap opens; nothing floats over controls',
    () => checkShare(share),
    900_000,
  )
