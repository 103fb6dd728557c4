/*
 * Tests the promotion pages `spread` and `welfare`: the link that they offer for sharing in
 * WeChat, the ways to other promotions, and the poster with its QR codes, which depends on the
 * `type` in the link.
 */
import { expect, test } from 'vitest'
import { back } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

test.each([
  ['/pages/spread/spread?type=2', { id: 15 }, 'pages/spread/spread?pid=15'],
  ['/pages/spread/spread', null, 'pages/spread/spread?pid='],
  ['/pages/welfare/welfare', { id: 15 }, 'pages/welfare/welfare?pid=15'],
  ['/pages/welfare/welfare', null, 'pages/welfare/welfare?pid='],
])('the link shared on %s names the user who shares it: %j', async (url, user, route) => {
  const page = await openPage(url, { edition: 'web', user })
  // The shared link carries the page's address in its parameter `app3Redirect`. The route after
  // `#/` has lost the `type` and gained the user's id as `pid`, which stays empty without a user.
  expect(decodeURIComponent(wechat.offered.link.split('app3Redirect=')[1]!).split('#/')[1]).toBe(route)
  expect(page.storage.get('page')).toBe(url)
})

test('each promotion of the welfare centre opens', async () => {
  const page = await openPage('/pages/welfare/welfare', { edition: 'web' })
  for (const [promotion, route] of [
    ['邀请有礼', '/pages/share/share2'],
    ['课程福利', '/pages/lesson_get/lesson_get'],
    ['幸运抽奖', '/pages/activity/lottery'],
  ] as const) {
    await page.tap(promotion)
    expect(page.stack()).toEqual(['/pages/welfare/welfare', route])
    // Returns to the welfare page, so that the next promotion again opens as the second page on
    // the stack.
    back()
    await page.settle()
  }
})

test('the link decides which poster and QR codes are shown, and the codes appear once the popup is closed', async () => {
  const page = await openPage('/pages/spread/spread?type=3', {
    edition: 'web',
    answers: { 'activity/code': { info: { er_code: '/offer.png', gzh_code: '/account.png' } } },
  })
  expect(page.sent('activity/code').map(({ fields }) => fields.type)).toEqual(['3'])
  expect(page.text()).toContain('模考交流群')
  const codes = ['.offer', '.account'].map(code => page.find(code)!.getAttribute('src'))
  expect(codes).toEqual(['/offer.png', '/account.png'])
  expect(page.find('.call [src="/account.png"]')).toBeDefined()
  // The code is already in the document, but an element around it is hidden until the popup is
  // closed.
  expect(page.find('.offer')!.closest('[style*="display: none"]')).toBeTruthy()
  await page.tap('[aria-label=关闭]')
  expect(page.find('.offer')!.closest('[style*="display: none"]')).toBeNull()
})
