import { expect, onTestFinished, test } from 'vitest'
import { hasWebKit, launchWebKit } from '../../scripts/webkit'
import { news } from '../../server/data/news'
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

const articleOf = ({ id }: { id: number }) => `/pages/message_center/hotspot_detail?id=${id}`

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

/** They were written in the editor of official accounts, in that of the back office, in Word and in a table. */
const pasted = news.slice(-4)

test('of what editors write, every sentence and picture can be seen', async () => {
  for (const article of pasted) {
    await open(articleOf(article))
    await page.getByRole('heading', { name: article.title }).waitFor()
    await expect.poll(() => page.evaluate(lostPictures), { message: article.title }).toEqual([])
    expect(await page.evaluate(cut), article.title).toEqual([])
  }
})

test.skipIf(!hasWebKit())('the same in WebKit', async () => {
  const iphone = await launchWebKit()
  onTestFinished(iphone.close)
  await iphone.open(`${origin}/app/`)
  await iphone.run(user => localStorage.setItem('app:user', user), JSON.stringify(userRecord(sampleUser)))
  for (const article of pasted) {
    await iphone.open(`${origin}/app/?${article.id}#${articleOf(article)}`)
    await expect.poll(() => iphone.run(() => !!document.querySelector('.rich'))).toBe(true)
    await expect.poll(() => iphone.run(lostPictures), { message: article.title }).toEqual([])
    expect(await iphone.run(cut), article.title).toEqual([])
  }
})
