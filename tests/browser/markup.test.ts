import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { hasWebKit, launchWebKit } from '../../scripts/webkit'
import { sampleUser, userRecord } from '../../server/users'
import { cut } from './cut'
import { open, page } from './phone'
import { answerNext, origin } from './server'

const big = 'width:900px;height:900px;background:red;z-index:2147483647'

test.each([
  `<div style="position:fixed;inset:0;${big}">1</div>`,
  `<div style="position:absolute;top:-400px;left:-20px;${big}">1</div>`,
  `<div><p style="margin:-400px -20px 0;position:relative;${big}">1</p></div>`,
  `<p style="transform:translateY(-300px) scale(3);${big}">1</p>`,
])('markup of the server stays in its box: %s', async markup => {
  const content = `<p>正文</p>${markup}<p>结尾</p>`
  await answerNext('message/information_info', {
    code: 1,
    data: { info: { title: '标题', content }, items: [] },
  })
  await open('/pages/message_center/hotspot_detail?id=301')
  await page.locator('.rich').waitFor()
  await page.evaluate(() => document.querySelector('.write')?.scrollIntoView({ block: 'center' }))
  for (const part of ['.back', 'h1.one-line', '.write']) {
    const isFree = await page.locator(part).evaluate(element => {
      const { x, y, width, height } = element.getBoundingClientRect()
      const met = document.elementFromPoint(x + width / 2, y + height / 2)
      return element.contains(met) || !!met?.contains(element)
    })
    expect(isFree, part).toBe(true)
  }
})

test('what is written for a wide page pushes nothing aside that stands next to it', async () => {
  const wide = `<section style="width:677px">${'这一行是在电脑上写的，'.repeat(8)}</section>`
  await answerNext('every/plan', { code: 1, data: { info: { exam_text: wide, person_num: 1 }, lists: [] } })
  await open('/pages/practice/plan')
  await page.locator('.rich section').waitFor()
  expect(await page.evaluate(cut)).toEqual([])

  for (const [name, path] of [
    ['serch', 'search/search_list'],
    ['serch2', 'search/exams'],
  ] as const) {
    await open(`/pages/${name}/${name}`)
    await page.locator('.frame:visible').locator('input, textarea').first().fill('电脑')
    await answerNext(path, { code: 1, data: { lists: [{ id: 1, title: wide, name: wide }] } })
    await page.getByRole('button', { name: /^(立即)?搜索$/ }).tap()
    await page.locator('section mark').first().waitFor()
    expect(await page.evaluate(cut), name).toEqual([])
  }
})

test('the links of a picture are where it shows them, and its own', async () => {
  const area = (side: string, coords: string) => `<area coords="${coords}" href="https://${side}.example/">`
  const lists = ['first', 'second'].map((site, id) => ({
    id,
    name: `<img src="/files/drawn/banner/1.svg" width="750" height="236" usemap="#Map">
      <map name="Map">${area(`left.${site}`, '0,0,375,236')}${area(`right.${site}`, '375,0,750,236')}</map>`,
  }))
  await open('/pages/serch2/serch2')
  await page.locator('.frame:visible').locator('input, textarea').first().fill('图')
  await answerNext('search/exams', { code: 1, data: { lists } })
  await page.getByRole('button', { name: /^(立即)?搜索$/ }).tap()
  const picture = page.locator('.rich img').nth(1)
  await expect.poll(() => picture.evaluate((img: HTMLImageElement) => img.complete)).toBe(true)
  const { width, height } = (await picture.boundingBox())!
  await picture.tap({ position: { x: 0.6 * width, y: 0.5 * height } })
  await page.locator('iframe[src="https://right.second.example/"]').waitFor()
})

/** Its next opening shows this text. */
async function articleOf(title: string, content: string) {
  await answerNext('message/information_info', { code: 1, data: { info: { title, content }, items: [] } })
  return `/pages/message_center/hotspot_detail?id=301&${title}`
}

/** Runs in the page: the pictures of the markup that didn't come, or that no swipe brings into sight. */
function lostPictures() {
  const article = document.querySelector('.rich')!
  const pictures = [...article.querySelectorAll('img')]
  if (pictures.some(({ complete }) => !complete)) return undefined
  return pictures
    .filter(picture => {
      const { left, right } = picture.getBoundingClientRect()
      const swiped = picture.closest('.swiped')
      const edges = (swiped ?? article).getBoundingClientRect()
      const end = swiped ? edges.left + swiped.scrollWidth : edges.right
      const isShown = picture.checkVisibility({ visibilityProperty: true, opacityProperty: true })
      return (
        !isShown || picture.naturalWidth < 2 || right - left < 8 || left < edges.left - 1 || right > end + 1
      )
    })
    .map(({ src }) => src)
}

const folder = join(import.meta.dirname, '../../server/data/editors')

/** Each was written in another editor, and copied into the back office. */
const pasted = readdirSync(folder).map(name => [name, readFileSync(join(folder, name), 'utf8')] as const)

test('of what editors write, every sentence and picture can be seen', async () => {
  for (const [name, text] of pasted) {
    await open(await articleOf(name, text))
    await page.getByRole('heading', { name }).waitFor()
    await expect.poll(() => page.evaluate(lostPictures), { message: name }).toEqual([])
    expect(await page.evaluate(cut), name).toEqual([])
  }
})

test.skipIf(!hasWebKit())('the same in WebKit', async () => {
  const iphone = await launchWebKit()
  onTestFinished(iphone.close)
  await iphone.open(`${origin}/app/`)
  await iphone.run(user => localStorage.setItem('app:user', user), JSON.stringify(userRecord(sampleUser)))
  for (const [name, text] of pasted) {
    await iphone.open(`${origin}/app/?${name}#${await articleOf(name, text)}`)
    await expect.poll(() => iphone.run(() => !!document.querySelector('.rich'))).toBe(true)
    await expect.poll(() => iphone.run(lostPictures), { message: name }).toEqual([])
    expect(await iphone.run(cut), name).toEqual([])
  }
})
