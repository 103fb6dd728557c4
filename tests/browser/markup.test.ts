import { expect, test } from 'vitest'
import { open, page } from './phone'
import { answerNext } from './server'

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
