/*
 * Tests the gift on the user's own page and the QR code that activates it. The gift comes with
 * `home/center` and the code with a separate request, so the tests vary only the second answer.
 */
import { expect, test } from 'vitest'
import { back, push } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

test.each([
  ['missing', null],
  ['refused', { code: 0 }],
  ['slow', () => new Promise(() => {})],
])('a waiting gift can be opened even if its QR code is %s', async (_, code) => {
  const { tap, find, sent } = await openPage('/pages/me/me', {
    answers: {
      'home/center': { info: {}, welfare: { title: '礼包', image: '/gift.png' } },
      'base/qrcode': code,
    },
  })
  expect(find('img[src$="/gift.png"]')).toBeDefined()
  expect(sent('base/qrcode')[0]!.fields).toEqual({ type: '1' })
  await tap('立即激活')
  expect(find('扫描进群立即激活使用')).toBeDefined()
})

// `code` is read anew at each request. Leaving the page and coming back triggers the next one, so
// each round must set `code` first. The offline round still expects `/one.svg` and no dialog.
test('the gift’s QR code is loaded again each time the page is shown; the old one stays until the new one comes', async () => {
  let code: unknown
  const page = await openPage('/pages/me/me', {
    answers: {
      'home/center': { info: {}, welfare: { title: '礼包' } },
      'base/qrcode': () => code,
    },
  })
  await page.tap('立即激活')
  for (const [answer, shown] of [
    [{ qrcode: '/one.svg' }, '/one.svg'],
    ['offline', '/one.svg'],
    [{ qrcode: '/two.svg' }, '/two.svg'],
  ]) {
    code = answer
    push('/pages/setting/setting')
    await page.settle()
    back()
    await page.settle()
    expect([!!page.find(`img[src$="${shown}"]`), page.dialog()]).toEqual([true, undefined])
  }
})
