/*
 * Plays the part of a reader of books in the app: reading PDF books, downloading, following a link
 * that is only a file, and buying. The PDF viewer runs in an iframe, so the tests reach its sheets
 * through a frame locator and take a canvas in a sheet as the sign that it is drawn. Drawing,
 * loading and moving between pages take time, so most checks poll or wait first. Answers and
 * routes that a test replaces are set before the step that requests them.
 */
import { expect, test } from 'vitest'
import { context, onTop, open, origin, page, shown } from './phone'
import { answerNext } from './server'

test('a PDF book is drawn sheet by sheet, even with fonts that its file doesn’t contain', async () => {
  const scripts: string[] = []
  // Has to listen before the page opens, because requests sent earlier would be missing from the
  // list.
  page.on('request', request => scripts.push(request.url()))
  const loadsViewer = () => scripts.some(url => url.includes('pdf.worker'))
  await open('/pages/books_index/books_index?id=301')
  await onTop('高频考点全书（打印版）').waitFor()
  expect(loadsViewer()).toBe(false)
  await onTop('高频考点全书（打印版）').tap()

  const sheets = page.frameLocator('iframe').locator('.sheet')
  // Sheets are numbered from 1 here, but `nth` counts from 0. Only upright sheets can pass, since
  // the canvas must be higher than wide.
  const isWritten = (number: number) =>
    sheets
      .nth(number - 1)
      .locator('canvas')
      .evaluate((canvas: HTMLCanvasElement) => {
        const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
        const isWhole = canvas.height > canvas.width
        // The data holds four bytes per pixel, red first, so `i % 4 === 0` picks the red values.
        // One below 90 means a dark spot, such as a letter.
        return isWhole && data.some((value, i) => i % 4 === 0 && value < 90)
      })
  await expect.poll(() => isWritten(1)).toBe(true)
  expect(loadsViewer()).toBe(true)
  // Runs inside the iframe, so the list holds what the viewer's own document loaded, not the files
  // of the app around it.
  const loaded = await sheets
    .first()
    .evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name))
  expect(loaded.filter(name => name.includes('/main-'))).toEqual([])

  // The seventh sheet is wider than high, but takes up the height of an upright one until it is drawn. When it then
  // shrinks, the eighth sheet below it must stay where it is.
  const eighth = sheets.nth(7)
  await eighth.evaluate(sheet => sheet.scrollIntoView())
  const ratio = () => sheets.nth(6).evaluate(sheet => sheet.clientHeight / sheet.clientWidth)
  // The ratio falls below 1 only when the seventh sheet has taken its real, wide shape. Checking
  // the eighth sheet earlier would prove nothing.
  await expect.poll(ratio).toBeLessThan(1)
  expect(Math.abs(await eighth.evaluate(sheet => sheet.getBoundingClientRect().top))).toBeLessThan(2)

  await sheets.last().evaluate(sheet => sheet.scrollIntoView())
  await expect.poll(() => isWritten(29)).toBe(true)
  // At least 29 sheets exist, yet fewer than six may have a canvas: those far from the visible
  // part must not keep theirs.
  expect(await sheets.locator('canvas').count()).toBeLessThan(6)

  const width = () =>
    sheets
      .last()
      .locator('canvas')
      .evaluate((canvas: HTMLCanvasElement) => canvas.width)
  const before = await width()
  const device = await context.newCDPSession(page)
  // Each x becomes one finger at a height of 400 px, with its index as its id. Without any x, as
  // at the end, no finger is left on the screen.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...xs: number[]) =>
    device.send('Input.dispatchTouchEvent', { type, touchPoints: xs.map((x, id) => ({ x, y: 400, id })) })
  await touch('touchStart', 150, 250)
  // The fingers start 100 px apart (150 and 250) and end 200 px apart (100 and 300). So the sheet
  // doubles in size, and its canvas must become twice as wide to stay sharp.
  for (let i = 1; i <= 5; i++) await touch('touchMove', 150 - 10 * i, 250 + 10 * i)
  await touch('touchEnd')
  await expect.poll(width).toBe(2 * before)
})

test('a PDF book opens where the user left it, and another one at its first page', async () => {
  const sheets = page.frameLocator('iframe').locator('.sheet')
  const isDrawn = (number: number) =>
    sheets
      .nth(number - 1)
      .locator('canvas')
      .waitFor()
  const topOf = (number: number) =>
    sheets.nth(number - 1).evaluate(sheet => Math.round(sheet.getBoundingClientRect().top))
  const openFile = async (name: string) => {
    const info = { name: '', buy_status: 1, ebook_url: `${origin}/files/ebooks/${name}` }
    // Must come before the tap, which makes the app ask for the book's address.
    await answerNext('ebook/info', { code: 1, data: { info } })
    await onTop('高频考点全书（打印版）').tap()
  }
  await open('/pages/books_index/books_index?id=301')
  await openFile('30111.pdf?sign=1')
  await isDrawn(1)
  // Scrolls to the seventh page of the book, where the user will leave it. This page is wider than high, but until it
  // is drawn, it takes up the height of an upright one.
  await sheets.nth(6).evaluate(sheet => {
    // The viewer is still at its top, so the sheet's distance from the screen's edge equals its
    // scroll position. Adding 200 leaves the sheet's top 200 px above the edge.
    document.getElementById('scroller')!.scrollTop = sheet.getBoundingClientRect().top + 200
  })
  await isDrawn(7)
  // Sheets can change their height when drawn, so the position is measured only after this sheet
  // above is drawn, too.
  await isDrawn(6)
  const left = await topOf(7)
  expect(left).toBeLessThan(-50)

  await page.goBack()
  // Only the query differs from the first address. The reading place must be found again all the
  // same.
  await openFile('30111.pdf?sign=2')
  await isDrawn(7)
  await isDrawn(6)
  expect(Math.abs((await topOf(7)) - left)).toBeLessThan(3)

  await page.goBack()
  // Serves the same PDF under another name, so that only the name can make the viewer start at the
  // first page.
  await page.route('**/other.pdf', async route =>
    route.fulfill({ response: await route.fetch({ url: `${origin}/files/ebooks/30111.pdf` }) }),
  )
  await openFile('other.pdf')
  await isDrawn(1)
  expect(await topOf(1)).toBe(0)
})

test('if the viewer for PDF books fails to load, the page says so and offers to try again', async () => {
  const scripts = /assets\/viewer-/
  await page.route(scripts, route => route.abort())
  await open('/pages/books_index/books_detail?sid=30111')
  await onTop('文档加载失败').waitFor()
  // Lets the script through again before the tap, or the second attempt would fail like the first.
  await page.unroute(scripts)
  await onTop('重新加载').tap()
  await page.frameLocator('iframe').locator('canvas').first().waitFor()
})

test('a downloaded book gets its title as its file name', async () => {
  await open('/pages/books_index/books_section?course_id=301&chapter_id=30101')
  await page.getByLabel('下载').tap()
  // Starts waiting before the tap and is awaited later, so that a quick download isn't missed.
  const file = page.waitForEvent('download')
  await page.getByText('保存', { exact: true }).tap()
  expect((await file).suggestedFilename()).toBe('呼吸系统疾病 讲义.pdf')
})

test('if a link to a web page only downloads a file, the app says so, instead of loading for ever', async () => {
  // The script runs in each frame, too, but only the top window may store the address.
  await page.addInitScript(
    url => window === window.top && localStorage.setItem('app:jump_url', url),
    JSON.stringify(`${origin}/files/ebooks/301011.pdf`),
  )
  const file = page.waitForEvent('download')
  await open('/pages/webview/index')
  expect((await file).url()).toContain('/files/ebooks/301011.pdf')
  await onTop('文件下载中，可返回上一页').waitFor()
  expect(await page.locator('.van-loading:visible').count()).toBe(0)
})

test('a book that was bought has no locks any more', async () => {
  const locks = page.locator('.frame:visible').getByLabel('未解锁')
  await open('/pages/books_index/books_index?id=302')
  await onTop('静脉穿刺口诀').tap()
  await onTop('立即购买').tap()
  await onTop('立即抢').tap()
  await onTop('立即付款').tap()
  await page.getByText('支付成功', { exact: true }).tap()
  await onTop('立即学习').tap()
  await expect.poll(shown).toBe('#/pages/study/study')

  await open('/pages/books_index/books_index?id=302')
  await onTop('静脉穿刺口诀').waitFor()
  // `count` doesn't wait, so the title must have appeared first. Otherwise, a page that is still
  // empty would pass as one without locks.
  expect(await locks.count()).toBe(0)
  await onTop('静脉穿刺口诀').tap()
  await onTop('背诵模式').tap()
  const word = page.locator('.rich span').first()
  const look = () =>
    word.evaluate(span => [getComputedStyle(span).color, getComputedStyle(span).backgroundColor])
  const [color, ground] = await look()
  // A word in the colour of its ground can't be read: this is how the mode for learning by heart
  // hides it.
  expect(ground).toBe(color)
})
