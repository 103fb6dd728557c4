/*
 * Runs the main flows of both editions in a browser that is made to behave like an older one.
 * Before each test, the hook prepares the context: pages lose the listed functions and selectors,
 * the PDF worker gets the same deletions in its file, and style sheets are rewritten on their way
 * to the browser. The tests themselves are short, since reaching the last step is the proof that
 * nothing on the way needed what was taken away.
 */
import { readFile } from 'node:fs/promises'
import { beforeEach, expect, inject, test } from 'vitest'
import { users } from '../../server/users'
import { answerAll, context, onTop, open, origin, page, shown, signIn } from './phone'

// Functions that Chrome 88 or iOS 15 lack. The tests delete them to find out whether the app needs them. The compiler
// can't tell: libraries may use them, and its types describe newer browsers.
const missing = {
  Object: ['hasOwn', 'groupBy'],
  Promise: ['withResolvers', 'try'],
  AbortSignal: ['timeout', 'any'],
  crypto: ['randomUUID'],
  'Array.prototype': ['at', 'findLast', 'findLastIndex', 'toSorted', 'toReversed', 'toSpliced', 'with'],
  'String.prototype': ['at'],
  // This list is also used in workers, which don't have these classes. Hence the "?".
  'Element?.prototype': ['checkVisibility', 'requestFullscreen', 'role'],
  'HTMLElement?.prototype': ['inert', 'popover'],
  'CanvasRenderingContext2D?.prototype': ['roundRect', 'reset', 'createConicGradient'],
  globalThis: ['structuredClone', 'requestIdleCallback', 'OffscreenCanvas', 'DecompressionStream'],
}
/**
 * Makes one statement for each name, such as `delete globalThis.Array.prototype.at;`. The result
 * is a string because it serves both as an init script and as the first code of the worker file.
 * With a "?", as in `delete globalThis.Element?.prototype.role;`, the statement does nothing where
 * the class is absent.
 */
const takeAway = Object.entries(missing)
  .flatMap(([owner, names]) => names.map(name => `delete globalThis.${owner}.${name};`))
  .join('')

/** Style sheets skip selectors that a browser doesn't know, but `matches` throws. */
function forgetSelectors() {
  const isUnknown = (selector: string) => /:(has|focus-visible)\b/.test(selector)
  // The originals are kept before they are replaced, because the replacements pass all other
  // selectors on to them.
  const { matches } = Element.prototype
  const { supports } = CSS
  Element.prototype.matches = function (this: Element, selector: string): this is Element {
    if (isUnknown(selector)) throw new SyntaxError(selector)
    return matches.call(this, selector)
  }
  // `CSS.supports` takes either one condition or a property and a value. Joining the arguments
  // covers both forms.
  CSS.supports = (...condition: [string]) => !isUnknown(condition.join()) && supports.apply(CSS, condition)
}

beforeEach(async () => {
  await context.addInitScript(takeAway)
  // The function is sent to the browser as source text, so it can't use anything declared outside
  // its own body.
  await context.addInitScript(forgetSelectors)
  await context.route(/\/assets\/(.*\.css|pdf\.worker.*)$/, async route => {
    const { pathname } = new URL(route.request().url())
    const file = await readFile(inject('root') + pathname, 'utf8')
    // Init scripts run in pages and frames, but not in workers. So the deletions are put in front
    // of the worker's own code.
    if (pathname.endsWith('.js'))
      return route.fulfill({ contentType: 'text/javascript', body: takeAway + file })
    // A browser drops what it can't parse: `.a:has(.b)` becomes `.a:unknown(.b)` and loses its
    // rule, `overflow:clip` becomes `overflow:unknown` and loses the declaration. Values are only
    // found right after the colon, without a space.
    const body = file.replace(/:(clip|anywhere|has|focus-visible)\b/g, ':unknown')
    return route.fulfill({ contentType: 'text/css', body })
  })
})

test('both editions start, open an exam and hand it in', async () => {
  // Two members whose answers no other test changes.
  const [one, other] = users.filter(({ level }) => level)
  // The editions store their users under different keys, `app:user` and `web:user`, so both can be
  // signed in at once.
  await signIn('app', one)
  await signIn('web', other)

  for (const edition of ['app/', '']) {
    await page.goto(`${origin}/${edition}`)
    await page.getByText('章节题库精讲精练').first().waitFor()

    await page.goto(`${origin}/${edition}#/pages/vip-subject/examDetail?course_id=101&chapter_id=1007`)
    await answerAll(4)
    await page.getByText('提交', { exact: true }).tap()
    await expect.poll(shown).toContain('#/pages/vip-subject/exam_result?exam_id=')
  }
})

test('a PDF book is shown', async () => {
  await open('/pages/books_index/books_index?id=301')
  await onTop('高频考点全书（打印版）').tap()
  await page.frameLocator('iframe').locator('.sheet canvas').first().waitFor()
})

test('the national mock exam lets its candidates in', async () => {
  await open('/pages/subscribe/subscribe2?tid=31&exam=1')
  await onTop('立即做题').first().tap()
  await expect.poll(shown).toContain('/pages/subscribe/toexam2?')
})

test('a poster is drawn', async () => {
  await open('/pages/index/index?navName=每日一练')
  await onTop('打卡海报').tap()
  await page.getByAltText('海报').waitFor()
})

test('tabs stay in sight while their list scrolls', async () => {
  await open('/pages/share/share2')
  const tabs = page.locator('.pinned')
  await tabs.waitFor()
  const topOf = () => tabs.evaluate(tabs => tabs.getBoundingClientRect().top)
  const start = await topOf()
  // Scrolls by up to 10,000 px. The tabs may move up from where they started, but their upper edge
  // must not go beyond the top of the screen.
  await page.locator('.scroller').evaluate(scroller => scroller.scrollTo(0, 10_000))
  await expect.poll(topOf).toBeLessThan(start)
  await expect.poll(topOf).toBeGreaterThanOrEqual(0)
})

test('a user who comes back to a page finds it where they left it', async () => {
  await open('/pages/integral/index')
  // To tap the sixth product, Playwright first scrolls it into view. This scroll position is what
  // has to be there again after going back.
  await page.locator('.product').nth(5).tap()
  await expect.poll(shown).toContain('#/pages/integral/detail')
  await page.goBack()
  await expect.poll(() => page.locator('.scroller').evaluate(box => box.scrollTop)).toBeGreaterThan(100)
})

test('a lesson plays', async () => {
  await signIn('web')
  await page.goto(`${origin}/#/pages/video_class/detail?course_id=202&chapter_id=20203`)
  await page.getByLabel('播放').tap()
  // A time above 0 shows that the video really runs, not just that the player is there.
  const second = () => page.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime)
  await expect.poll(second).toBeGreaterThan(0)
})

test('a course is paid for', async () => {
  await open('/pages/course_purchase/purchase?id=104')
  for (const button of ['立即付款', '支付成功', '立即学习'])
    await page.getByText(button, { exact: true }).tap()
  await expect.poll(shown).toBe('#/pages/study/study')
})

test('an agreement is signed', async () => {
  await page.setExtraHTTPHeaders({ authorization: 'second-user' })
  await open('/pages/contract/issue?id=501')
  await onTop('签字').tap()
  // A dot is a signature, too.
  await page.locator('canvas').tap()
  await onTop('保存').tap()
  await page.getByText('保存成功！').waitFor()
})
