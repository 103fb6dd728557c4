/*
 * Gives the app HTML that strains its layout, and measures the outcome in the page. Most tests
 * queue an answer of the server, open or search the page that asks for it, and run a function
 * there that returns a list of faults; an empty list passes. The order matters: an answer is meant
 * for the next request to its path, so it is queued right before that request. Checks that have to
 * hold on iPhones, too, run the same functions in WebKit.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { hasWebKit, launchWebKit } from '../../scripts/webkit'
import { sampleUser, userRecord } from '../../server/users'
import { cut } from './cut'
import { context, open, page } from './phone'
import { answerNext, origin } from './server'

/**
 * Larger than the phone's screen in width, and on the highest layer that browsers commonly allow.
 */
const big = 'width:900px;height:900px;background:red;z-index:2147483647'

test.each([
  `<div style="position:fixed;inset:0;${big}">1</div>`,
  `<div style="position:absolute;top:-400px;left:-20px;${big}">1</div>`,
  `<div><p style="margin:-400px -20px 0;position:relative;${big}">1</p></div>`,
  `<p style="transform:translateY(-300px) scale(3);${big}">1</p>`,
])('HTML in an article can’t cover the buttons around it: %s', async markup => {
  const content = `<p>正文</p>${markup}<p>结尾</p>`
  await answerNext('message/information_info', {
    code: 1,
    data: { info: { title: '标题', content }, items: [] },
  })
  await open('/pages/message_center/hotspot_detail?id=301')
  await page.locator('.rich').waitFor()
  // A point outside the screen meets no element, so the button is brought to the middle first. The
  // other two parts are checked where they are.
  await page.evaluate(() => document.querySelector('.write')?.scrollIntoView({ block: 'center' }))
  for (const part of ['.back', 'h1.one-line', '.write']) {
    const isFree = await page.locator(part).evaluate(element => {
      const { x, y, width, height } = element.getBoundingClientRect()
      const met = document.elementFromPoint(x + width / 2, y + height / 2)
      // The part is free if its center meets the part itself, something inside it, or an element
      // around it. A box from the article is none of these, and neither is a point off the screen,
      // where `met` is null.
      return element.contains(met) || !!met?.contains(element)
    })
    expect(isFree, part).toBe(true)
  }
})

/** Searches for `keyword` on a search page. The server answers that it has found `lists`. */
async function find(keyword: string, lists: object[], name = 'serch2', path = 'search/exams') {
  // Lets the page's first request pass. It may have the same path, and would get the answer meant for the search.
  const opened = page.waitForResponse(/\/search\//)
  // The wait for the response began before this line, as a quick answer could otherwise be missed.
  await open(`/pages/${name}/${name}`)
  await opened
  await answerNext(path, { code: 1, data: { lists } })
  // Takes the field from the page in sight, since pages opened earlier can remain in the document.
  await page.locator('.frame:visible').locator('input, textarea').first().fill(keyword)
  await page.getByRole('button', { name: /^(立即)?搜索$/ }).tap()
}

test('a text written for a wide page fits the phone and pushes nothing off the screen', async () => {
  // The fixed width exceeds that of the phone, and the text is long enough to fill it.
  const wide = `<section style="width:677px">${'这一行是在电脑上写的，'.repeat(8)}</section>`
  await answerNext('every/plan', { code: 1, data: { info: { exam_text: wide, person_num: 1 }, lists: [] } })
  await open('/pages/practice/plan')
  await page.locator('.rich section').waitFor()
  expect(await page.evaluate(cut)).toEqual([])

  for (const [name, path] of [
    ['serch', 'search/search_list'],
    ['serch2', 'search/exams'],
  ] as const) {
    // Gives the markup as title and as name, so one list serves both search pages, whichever field
    // they show.
    await find('电脑', [{ id: 1, title: wide, name: wide }], name, path)
    // The marked keyword tells that the results have been drawn. Measured earlier, an empty page
    // would pass.
    await page.locator('section mark').first().waitFor()
    expect(await page.evaluate(cut), name).toEqual([])
  }
})

test('a tap on a picture with several links opens the right one, even if another picture’s links have the same name', async () => {
  const area = (side: string, coords: string) => `<area coords="${coords}" href="https://${side}.example/">`
  // Both maps are called "Map". A browser looks a map up by name in the whole document and takes
  // the first, so the second picture would get the links of the first.
  const lists = ['first', 'second'].map((site, id) => ({
    id,
    name: `<img src="/files/drawn/banner/1.svg" width="750" height="236" usemap="#Map">
      <map name="Map">${area(`left.${site}`, '0,0,375,236')}${area(`right.${site}`, '375,0,750,236')}</map>`,
  }))
  await find('图', lists)
  const picture = page.locator('.rich img').nth(1)
  await expect.poll(() => picture.evaluate((img: HTMLImageElement) => img.complete)).toBe(true)
  const { width, height } = (await picture.boundingBox())!
  // The coordinates are written for a width of 750, where this tap is at 450, in the right half.
  // On a picture shown 390 px wide it is at 234 px, which would fall into the left area if the
  // coordinates weren't scaled.
  await picture.tap({ position: { x: 0.6 * width, y: 0.5 * height } })
  await page.locator('iframe[src="https://right.second.example/"]').waitFor()
})

/** Sets the text of the article that is opened next, and returns its address. */
async function articleOf(title: string, content: string) {
  // The answer goes to the next article requested, so the address has to be opened before this is
  // called again. The title at its end makes the addresses of two articles differ.
  await answerNext('message/information_info', { code: 1, data: { info: { title, content }, items: [] } })
  return `/pages/message_center/hotspot_detail?id=301&${title}`
}

/** Runs in the page. Returns the article's pictures that didn't load, or that can't be seen even by swiping. */
function lostPictures() {
  const article = document.querySelector('.rich')!
  const pictures = [...article.querySelectorAll('img')]
  // Not an empty list, which would pass: undefined makes the poll try again until every picture
  // has loaded or failed.
  if (pictures.some(({ complete }) => !complete)) return undefined
  return pictures
    .filter(picture => {
      const { left, right } = picture.getBoundingClientRect()
      const swiped = picture.closest('.swiped')
      const edges = (swiped ?? article).getBoundingClientRect()
      // In a box that can be swiped, everything up to its scroll width can be reached. A box at 15
      // px with 900 px of content ends at 915 px, far beyond the screen. This counts from the
      // unswiped state.
      const end = swiped ? edges.left + swiped.scrollWidth : edges.right
      const isShown = picture.checkVisibility({ visibilityProperty: true, opacityProperty: true })
      // A picture that failed has a natural width of 0. One drawn less than 8 px wide counts as
      // lost, too, and 1 px beyond the edges is tolerated for rounding.
      return (
        !isShown || picture.naturalWidth < 2 || right - left < 8 || left < edges.left - 1 || right > end + 1
      )
    })
    .map(({ src }) => src)
}

const folder = join(import.meta.dirname, '../../server/data/editors')

/** Articles that authors wrote in different programs, like a word processor, and pasted into the back office. */
const pasted = readdirSync(folder).map(name => [name, readFileSync(join(folder, name), 'utf8')] as const)

test('in articles pasted from any program, every sentence and picture can be seen', async () => {
  for (const [name, text] of pasted) {
    await open(await articleOf(name, text))
    await page.getByRole('heading', { name }).waitFor()
    // Comes before the check for cut text, because pictures that are still loading can shift the
    // layout.
    await expect.poll(() => page.evaluate(lostPictures), { message: name }).toEqual([])
    expect(await page.evaluate(cut), name).toEqual([])
  }
})

test.skipIf(!hasWebKit())('articles pasted from any program are complete in WebKit, too', async () => {
  const iphone = await launchWebKit()
  // Closes WebKit even if a check below fails.
  onTestFinished(iphone.close)
  await iphone.open(`${origin}/app/`)
  await iphone.run(user => localStorage.setItem('app:user', user), JSON.stringify(userRecord(sampleUser)))
  for (const [name, text] of pasted) {
    // The name before the "#" makes each address load the app anew. The answer is queued while
    // this address is put together, hence before the page opens.
    await iphone.open(`${origin}/app/?${name}#${await articleOf(name, text)}`)
    await expect.poll(() => iphone.run(() => !!document.querySelector('.rich'))).toBe(true)
    await expect.poll(() => iphone.run(lostPictures), { message: name }).toEqual([])
    expect(await iphone.run(cut), name).toEqual([])
  }
})

const date = '2027年1月10日'
const photo = '/files/account/course/核对.svg'
const pixel = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'

/**
 * Rules for the layout of articles, like "`u` is as wide as `s`". Each has an element, its relation to a second
 * element, that second element, and the HTML that contains both.
 */
const looks = [
  ['u', 'as wide as', 's', '<u style="font-size:1rem">洗手</u><br><s style="font-size:16px">洗手</s>'],
  ...['text-indent:280pt', 'margin-left:252pt', 'padding-left:30em'].map(indent => [
    'u',
    'as wide as',
    's',
    `<p style="${indent}"><u>${date}</u></p><p style="text-align:right"><s>${date}</s></p>`,
  ]),
  [
    'u',
    'as wide as',
    's',
    '<div style="font-size:16pt"><p style="text-indent:176pt"><span style="font-size:16pt"><u>江城市卫生人才服务中心</u></span></p><p style="text-align:right"><s>江城市卫生人才服务中心</s></p></div>',
  ],
  ...[
    ['list-style-position:inside', 'upper-roman'],
    ['list-style:decimal inside', 'decimal'],
  ].map(([written, numbering]) => [
    'u',
    'as wide as',
    's',
    `<ol type="I" start="8" style="${written}"><li><u>洗手</u></ol><ol start="8" style="list-style:${numbering} inside"><li><s>洗手</s></ol>`,
  ]),
  ['u', 'beside', 's', '<s style="float:left;width:120px">左</s><p style="margin-left:150px"><u>右</u></p>'],
  ['img', 'as wide as', 'p', `<p><img src="${photo}" width="100" height="100" style="width:100%"></p>`],
  ['img', 'as wide as', 'p', `<p><img src="${pixel}" style="width:100%;height:2px"></p>`],
  ['img + img', 'below', 'img', `<p><img data-original="${photo}"><img data-actualsrc="${photo}"></p>`],
  ['p + p img', 'below', 'img', `<p><img src="${photo}"></p><p><img src="${photo}"></p>`],
  ['img + img', 'beside', 'img', `<p style="display:flex"><img src="${photo}"><img src="${photo}"></p>`],
  ['s', 'beside', 'img', `<p>请<img src="${photo}" width="24"><s>核对</s></p>`],
  [
    'img',
    'as high as',
    'u',
    `<img src="${pixel}" style="width:677px;height:13.54px"><u style="display:block;aspect-ratio:50"></u>`,
  ],
  [
    's',
    'below',
    'img',
    `<section style="overflow-x:auto;white-space:nowrap"><img src="${photo}" style="width:80%"><img src="${photo}" style="width:80%"><img src="${photo}" style="width:80%"></section><s style="display:block">左右滑动</s>`,
  ],
]

/** Runs in a page whose article has a section for each rule in `looks`. Returns the rules that the layout breaks. */
function untrue(looks: string[][]) {
  const placeOf = (element: Element) => {
    const { x, y, width, height } = element.getBoundingClientRect()
    const { naturalWidth, naturalHeight } = element as HTMLImageElement
    // A picture that keeps its proportions leaves room at both sides of a wider box. This room is left out here.
    const isKept = getComputedStyle(element).objectFit === 'contain'
    // A square picture in a box of 300 × 100 px is drawn 100 px wide. The room is then 200 px, so
    // the result starts 100 px further right and is 100 px wide. In a box that is too high the
    // difference would be negative, and 0 is used instead.
    const room = isKept ? Math.max(0, width - (height * naturalWidth) / naturalHeight) : 0
    return new DOMRect(x + room / 2, y, width - room, height)
  }
  // Differences below 2 px are put down to rounding.
  const isNear = (one: number, other: number) => Math.abs(one - other) < 2
  // "as wide as" compares both edges and not just the widths. Two texts of equal width at
  // different places therefore break the rule.
  const relations: Record<string, (one: DOMRect, other: DOMRect) => boolean> = {
    'as wide as': (one, other) => isNear(one.left, other.left) && isNear(one.right, other.right),
    'as high as': (one, other) => isNear(one.height, other.height),
    // The first has to begin where the second ends. Both an overlap and a gap of 2 px or more
    // break the rule.
    below: (one, other) => isNear(one.top, other.bottom),
    // The first begins at the right edge of the second or beyond, with 1 px of tolerance, and the
    // two share some height. A picture that wrapped to the next line fails.
    beside: (one, other) => one.left > other.right - 1 && one.top < other.bottom && one.bottom > other.top,
  }
  return looks.filter(([one, relation, other], i) => {
    // Rule and section belong together by their index. Only direct children of the article count,
    // because the markup of a rule can contain a section of its own.
    const section = document.querySelectorAll('.rich > section')[i]!
    const [first, second] = [one, other].map(name => section.querySelector(name!))
    // A missing element breaks the rule as well, so markup that the app dropped doesn't pass
    // unnoticed.
    return !first || !second || !relations[relation!]!(placeOf(first), placeOf(second))
  })
}

test('the elements of an article keep the layout that its author gave them', async () => {
  const text = looks.map(([, , , markup]) => `<section>${markup}</section>`).join('')
  await open(await articleOf('looks', text))
  await page.locator('.rich').waitFor()
  // Polled, because the pictures get their final size only after loading. The rules are passed as
  // an argument, since `untrue` runs in the page.
  await expect.poll(() => page.evaluate(untrue, looks)).toEqual([])
})

test('pictures load only once they are scrolled into sight, and those that failed load when the network is back', async () => {
  // A set counts a picture once, however often it is requested.
  const asked = new Set<string>()
  page.on('request', request => request.url().includes('/drawn/course/') && asked.add(request.url()))
  const pictures = Array.from({ length: 200 }, (_, i) => `<p><img src="/files/drawn/course/${i}.svg"></p>`)
  // A function, because the article has to be queued twice: for the first opening and for the
  // return of the network.
  const article = () => articleOf('many', pictures.join(''))
  await open(await article())
  await page.locator('.rich').waitFor()
  await page.waitForLoadState('networkidle')
  // By now the pictures near the top have been requested. With 200 in the article, fewer than 40
  // shows that the rest are waiting.
  expect(asked.size).toBeLessThan(40)
  const last = page.locator('.rich img').last()
  // The network goes before the scroll, so that the first attempt to load the last picture fails.
  await context.setOffline(true)
  await last.scrollIntoViewIfNeeded()
  // Without a network, "complete" means that the picture has failed to load.
  await expect.poll(() => last.evaluate((img: HTMLImageElement) => img.complete)).toBe(true)
  // When the network is back, the page may request the article again, and has to get the same text.
  await article()
  await context.setOffline(false)
  // A failed picture has a natural width of 0, so 400 proves that it was loaded again without a
  // tap or a scroll.
  await expect.poll(() => last.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBe(400)
})
