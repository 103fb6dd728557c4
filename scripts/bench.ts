import type { CDPSession, Page } from 'playwright-core'
import { openSample } from '../server/serve'
import { sampleUser, userRecord } from '../server/users'
import { launchBrowser, phone } from './browser'
import { buildBy } from './buildBy'

/**
 * Prints the figures behind the app's speed goals, measured in Chromium against the sample server. Before each
 * measurement, the processor is slowed down to the speed of a middling phone, so that the figures don't depend on the
 * machine.
 */

// Leaves out the simulator of the phone's services, as in the app that users get.
const { root, remove } = await buildBy({ VITE_SIMULATOR: 'false' }, 'sample')
const { origin, close } = await openSample({ root })
const browser = await launchBrowser()

/**
 * The time that stands for several tries: about a quarter of them were faster. It isn't the average, because other
 * programs on the machine can only make a try slower, so the fast tries tell more about the app.
 */
const lowerQuartile = (values: number[]) => [...values].sort((a, b) => a - b)[Math.floor(values.length / 4)]!

/** How many milliseconds a middling phone takes to lay out the rows of `work` once. */
const phoneTime = 32

/**
 * The work that shows how fast the machine is: it lays out the same rows nine times. Returns the milliseconds of each
 * time.
 */
function work() {
  return Array.from({ length: 9 }, () => {
    const start = performance.now()
    const box = document.createElement('div')
    box.innerHTML = '<p style="display: flex"><b>1</b><span>text of a row</span></p>'.repeat(400)
    document.body.append(box)
    box.getBoundingClientRect()
    box.remove()
    return performance.now() - start
  })
}

const slowDown = (devtools: CDPSession, rate: number) =>
  devtools.send('Emulation.setCPUThrottlingRate', { rate })

/**
 * An empty page in which `work` measures how fast this machine is. In the app's own page, the app could slow it down.
 */
const blank = await browser.newPage()
const blankTools = await blank.context().newCDPSession(blank)
let rate = 4
/**
 * One number for each measurement since the last report: the time that this machine took to lay out the rows, divided
 * by the time that a middling phone takes.
 */
let delays: number[] = []

/**
 * Measures a page while the processor is slowed down to the speed of a middling phone. If this machine is slower than
 * such a phone anyway, it isn't slowed down, and `report` says so.
 */
async function onPhone<T>(devtools: CDPSession, measure: () => Promise<T>): Promise<T> {
  let delay = 0
  for (let i = 0; i < 5 && Math.abs(delay - 1) > 0.1; i++) {
    if (delay) rate = Math.max(1, rate / delay)
    await slowDown(blankTools, rate)
    delay = lowerQuartile(await blank.evaluate(work)) / phoneTime
    if (rate === 1 && delay > 1) break
  }
  delays.push(delay)
  // A page that is slowed down keeps the processor busy even when it is idle. So the empty page gets full speed again
  // before the other page is measured.
  await slowDown(blankTools, 1)
  await slowDown(devtools, rate)
  const result = await measure()
  await slowDown(devtools, 1)
  return result
}

async function openApp(url: string, edition = 'app') {
  const context = await browser.newContext({ viewport: phone, hasTouch: true, isMobile: true })
  // On a busy machine, a page may load slowly.
  context.setDefaultTimeout(120_000)
  await context.addInitScript(
    ([key, user]) => localStorage.setItem(key!, user!),
    [`${edition}:user`, JSON.stringify(userRecord(sampleUser))],
  )
  // tsx, which runs this script, adds calls of a helper `__name` to its functions. Playwright runs some of these
  // functions in the page, where the helper is missing. So the page gets one that does nothing.
  await context.addInitScript('globalThis.__name = fn => fn')
  const page = await context.newPage()
  await page.goto(`${origin}/${edition === 'app' ? 'app/' : ''}#${url}`)
  await page.waitForLoadState('networkidle')
  const devtools = await context.newCDPSession(page)
  return { page, devtools }
}

type App = Awaited<ReturnType<typeof openApp>>

/** The code and style files that a page has fetched, and their compressed size in KB. */
const filesOf = (page: Page) =>
  page.evaluate(() => {
    const entries = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
    const files = entries.filter(({ name }) => /\.(js|css)$/.test(name))
    return { count: files.length, size: files.reduce((sum, file) => sum + file.encodedBodySize, 0) / 1024 }
  })

/** How much of the processor an idle page uses, in percent. */
async function idleLoad({ page, devtools }: App) {
  await devtools.send('Performance.enable')
  const busy = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')!.value
  }
  await page.waitForTimeout(3000)
  const seconds = 5
  return onPhone(devtools, async () => {
    const before = await busy()
    await page.waitForTimeout(1000 * seconds)
    return (100 * ((await busy()) - before)) / seconds
  })
}

/** Milliseconds from a tap until its effect is drawn. */
const tapTime = ({ page, devtools }: App, selector: string) =>
  onPhone(devtools, () =>
    page.evaluate(async target => {
      const drawn = () => new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)))
      const element = [...document.querySelectorAll<HTMLElement>(target)].find(
        one => one.offsetParent !== null,
      )!
      await drawn()
      const start = performance.now()
      element.click()
      await drawn()
      return performance.now() - start
    }, selector),
  )

/**
 * Milliseconds from the server's last answer for an exam until the exam's first question is drawn. The first try
 * doesn't count, as it also loads the exam's code.
 */
async function questionTime(chapter: number) {
  const app = await openApp('/pages/me/help_center')
  const { page, devtools } = app
  const openExam = (id: number) =>
    page.evaluate(async chapterId => {
      const drawn = new Promise<number>(resolve => {
        const watch = new MutationObserver(() => {
          if (!document.querySelector('.slide .options')) return
          watch.disconnect()
          requestAnimationFrame(() => setTimeout(() => resolve(performance.now())))
        })
        watch.observe(document.body, { childList: true, subtree: true })
      })
      location.hash = `/pages/vip-subject/examDetail?course_id=101&chapter_id=${chapterId}`
      const end = await drawn
      const answers = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
      return end - answers.filter(({ name }) => name.includes('/cache/examination')).at(-1)!.responseEnd
    }, id)
  const times: number[] = []
  const tries = 12
  for (let i = 1; i <= tries; i++) {
    times.push(await onPhone(devtools, () => openExam(chapter)))
    await page.waitForTimeout(300)
    if (i === tries) break
    await page.evaluate(() => {
      location.hash = '/pages/me/help_center'
    })
    await page.waitForTimeout(300)
  }
  return { app, time: lowerQuartile(times.slice(1)) }
}

/** The longest frame, in milliseconds, while the next question slides in. */
async function slideTime({ page, devtools }: App) {
  const times: number[] = []
  for (let i = 0; i < 5; i++) {
    await page.waitForTimeout(300)
    times.push(
      await onPhone(devtools, () =>
        page.evaluate(async () => {
          const frame = () => new Promise<number>(resolve => requestAnimationFrame(resolve))
          let last = await frame()
          const end = last + 400
          let longest = 0
          document.querySelector<HTMLElement>('.slide .options button')!.click()
          while (last < end) {
            const now = await frame()
            longest = Math.max(longest, now - last)
            last = now
          }
          return longest
        }),
      ),
    )
  }
  return lowerQuartile(times)
}

/** Milliseconds from choosing an answer in an exam until it is drawn, while 200 earlier answers wait for a network. */
async function offlineAnswerTime() {
  const app = await openApp('/pages/vip-subject/examDetail?course_id=101&chapter_id=1010')
  const { page } = app
  await page.getByText('题卡').tap()
  await page.context().setOffline(true)
  /** Answers `count` questions, beginning at the index `from`. Returns the index of the next question with options. */
  const answer = (from: number, count: number) =>
    page.evaluate(
      async ([start, wanted]) => {
        const numbers = document.querySelectorAll<HTMLElement>('.numbers > button')
        for (let at = start!, given = 0; ; at++) {
          numbers[at]!.click()
          await new Promise(requestAnimationFrame)
          const option = document.querySelector<HTMLElement>('.slide .options button')
          if (!option) continue
          if (given++ === wanted) return at
          option.click()
        }
      },
      [from, count],
    )
  const times: number[] = []
  let at = await answer(0, 200)
  for (let i = 0; i < 9; i++) {
    await page.waitForTimeout(500)
    times.push(await tapTime(app, '.slide .options button'))
    at = await answer(at + 1, 0)
  }
  return lowerQuartile(times)
}

/** Milliseconds from opening a page of the web edition inside the app until the element `sign` is drawn there. */
async function webPageTime(url: string, sign: string) {
  const times: number[] = []
  for (let i = 0; i < 5; i++) {
    const { page, devtools } = await openApp('/pages/me/help_center')
    // Makes the web page in the app's frame report when it contains the awaited element. If Playwright itself looked
    // for the element, it would put a large script into the web page, which would slow down the page's start.
    await page.addInitScript(target => {
      if (window === window.top) return
      const watch = new MutationObserver(() => {
        if (!document.querySelector(target)) return
        watch.disconnect()
        requestAnimationFrame(() => setTimeout(() => window.top!.dispatchEvent(new Event('drawn'))))
      })
      watch.observe(document, { childList: true, subtree: true })
    }, sign)
    const open = () =>
      page.evaluate(async address => {
        const drawn = new Promise(resolve => addEventListener('drawn', resolve, { once: true }))
        const start = performance.now()
        location.hash = address
        await drawn
        return performance.now() - start
      }, url)
    times.push(await onPhone(devtools, open))
    await page.context().close()
  }
  return lowerQuartile(times)
}

/**
 * Milliseconds from opening a shared link on a slow mobile line until the page's largest element, a picture or a text,
 * is drawn.
 */
async function sharedPageTime(url: string) {
  const times: number[] = []
  for (let i = 0; i < 5; i++) {
    const context = await browser.newContext({ viewport: phone, hasTouch: true, isMobile: true })
    const page = await context.newPage()
    const devtools = await context.newCDPSession(page)
    await devtools.send('Network.enable')
    await devtools.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 150,
      downloadThroughput: 200_000,
      uploadThroughput: 90_000,
    })
    await onPhone(devtools, async () => {
      await page.goto(`${origin}/#${url}`)
      await page.waitForLoadState('networkidle')
    })
    times.push(
      await page.evaluate(
        () =>
          new Promise<number>(resolve => {
            new PerformanceObserver(list => resolve(list.getEntries().at(-1)!.startTime)).observe({
              type: 'largest-contentful-paint',
              buffered: true,
            })
          }),
      ),
    )
    await context.close()
  }
  return lowerQuartile(times)
}

function report(what: string, value: number, unit: string, limit: number) {
  const delay = delays.length ? lowerQuartile(delays) : 1
  delays = []
  const isSlow = delay > 1.1
  const verdict = value <= limit ? 'ok' : isSlow ? 'UNCLEAR' : 'TOO MUCH'
  const remark = isSlow ? `: this machine took ${delay.toFixed(1)} times as long as the phone` : ''
  console.log(
    `${what.padEnd(64)} ${value.toFixed(0).padStart(6)} ${unit}  (at most ${limit})  ${verdict}${remark}`,
  )
}

const home = await openApp('')
await home.page.locator('.product').first().waitFor()
const { count, size } = await filesOf(home.page)
report('Code and style files for the start on the home tab', count, '', 20)
report('The same, compressed', size, 'KB', 100)
report('Load of an idle home tab', await idleLoad(home), '%', 5)

const help = await openApp('/pages/me/help_center')
const times: number[] = []
for (let i = 0; i < 7; i++) {
  times.push(await tapTime(help, '.frame .row'))
  await help.page.waitForTimeout(300)
  await help.page.goBack()
  await help.page.waitForTimeout(300)
}
report('Opening a page whose code is there', lowerQuartile(times.slice(1)), 'ms', 50)

for (const [size, chapter] of [
  [10, 1001],
  [500, 1010],
] as const) {
  const { app, time } = await questionTime(chapter)
  report(`Question of a set of ${size} after the last answer`, time, 'ms', 50)
  report('Longest frame while the next question slides in', await slideTime(app), 'ms', 50)
}
const quiz = await openApp('/pages/practice/practice?type=0', 'web')
const taps: number[] = []
for (let i = 0; i < 9; i++) {
  taps.push(await tapTime(quiz, '.slide .options button'))
  await quiz.page.waitForTimeout(400)
}
report('Tap in the daily quiz until the next question moves', lowerQuartile(taps), 'ms', 50)
report('Answer in an exam while 200 wait without a network', await offlineAnswerTime(), 'ms', 100)
// Closes the pages measured so far: they would slow down the next ones.
for (const context of browser.contexts()) if (context !== blank.context()) await context.close()
report(
  'First question of a practice in a web page',
  await webPageTime('/pages/vip-subject/detail?course_id=101&chapter_id=1001', '.slide .options'),
  'ms',
  1000,
)
for (const [what, url] of [
  ['A shared course page', '/pages/course_purchase/course?id=104'],
  ['A shared item of the points mall', '/pages/integral/detail?id=823'],
  ['A shared campaign page', '/pages/activity/summer/index'],
] as const)
  report(`${what} on a slow line`, await sharedPageTime(url), 'ms', 2500)

await browser.close()
await close()
await remove()
