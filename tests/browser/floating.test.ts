/*
 * Drives the phone page by touch and by changes of its size, and checks what floats over a page:
 * buttons, a sheet and a bar at the foot. Places and classes are polled, since the layout can
 * settle later than the scroll or tap behind it. Whether a gesture reloads a page shows in the
 * server's count of requests, or in a failed page that recovers.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { context, drag, open, origin, page, signIn } from './phone'
import { answerNext, timesAsked } from './server'

const floating = (name: string) => page.getByRole('button', { name })
const classOf = (button: Locator) => expect.poll(() => button.getAttribute('class'))

const scroll = (to: number) =>
  page.evaluate(top => {
    document.querySelector('.scroller')!.scrollTop = top
  }, to)

test('a floating button with words stays fully in sight at both ends of a page that hardly scrolls', async () => {
  await signIn('web')
  await page.goto(`${origin}/#/pages/activity/midsummer/index`)
  const link = page.locator('.floating', { hasText: '暑期拼团' })
  // 10,000 px lies beyond the end of the page, and the browser cuts such a value down to the
  // largest possible scroll offset.
  for (const end of [0, 10_000]) {
    await link.waitFor()
    await scroll(end)
    const { width } = page.viewportSize()!
    // The right edge of the button, x plus width, has to stay left of the screen's edge. A button
    // that is partly tucked away would reach past it.
    await expect.poll(async () => link.boundingBox().then(box => box!.x + box!.width)).toBeLessThan(width)
    await classOf(link).not.toContain('aside')
  }
})

test('floating buttons show on pages that can be pulled down, and move aside when the page gets shorter', async () => {
  const errors: Error[] = []
  // Listens on the context before the first page opens, so that errors from both share pages are
  // collected until the check below.
  context.on('weberror', ({ error }) => errors.push(error()))
  await open('/pages/share/share')
  const home = floating('回到首页')
  await home.waitFor()
  await signIn('web')
  await page.goto(`${origin}/#/pages/share/share2`)
  await floating('首页').waitFor()
  expect(errors).toEqual([])

  await open('/pages/order/order_list')
  const service = floating('客服')
  await service.waitFor()
  await scroll(10_000)
  await floating('回到顶部').waitFor()
  await scroll(600)
  await classOf(service).not.toContain('aside')
  // Hides the list from its fifth entry on. The page gets shorter although the test itself doesn't
  // scroll.
  await page.addStyleTag({ content: '.van-list > :nth-child(n + 5) { display: none }' })
  await classOf(service).toContain('aside')
})

test('a finger scrolls a sheet without reloading the page below; without the sheet, it pulls the page down', async () => {
  // On a screen this low, the sheet has to scroll.
  await page.setViewportSize({ width: 390, height: 400 })
  await open('/pages/share/share2')
  const sheet = page.getByRole('dialog')
  await sheet.getByText('扫描进群立即激活使用').waitFor()
  const scrolled = () => sheet.evaluate(({ scrollTop }) => scrollTop)
  const asked = () => timesAsked('invite/index')
  // Taken before the drags, so that the comparisons below count only requests that the gestures
  // cause.
  const before = await asked()
  await drag([195, 300], [195, 100])
  await expect.poll(scrolled).toBeGreaterThan(0)
  // The finger went up by 200 px and now comes down by 250 px twice, so the second drag pulls on a
  // sheet that may already be at its top.
  for (let i = 0; i < 2; i++) await drag([195, 100], [195, 350])
  await expect.poll(scrolled).toBe(0)
  await sheet.getByLabel('关闭').tap()
  await sheet.waitFor({ state: 'hidden' })
  expect(await asked()).toBe(before)
  // The same drag as on the sheet, which is closed now: this time it has to cause exactly one
  // request.
  await drag([195, 100], [195, 350])
  await expect.poll(asked).toBe(before + 1)
})

test('pulling down reloads a page that failed to load', async () => {
  // Has to be set before the page opens, because opening it sends the request that should fail.
  await answerNext('index/index', { code: 0, msg: '稍后再试' })
  await open('/pages/index/index1')
  await page.getByText('加载失败，点击重试').waitFor()
  await drag([195, 100], [195, 350])
  await page.getByText('进入每日一练').waitFor()
})

test('when the keyboard makes the page smaller, the bar at its foot does not cover the field in use', async () => {
  await open('/pages/tabbar/member/feedback')
  const field = page.getByPlaceholder('请输入联系电话')
  await field.tap()
  // Stands in for the keyboard: only the height shrinks, while the field keeps the focus.
  await page.setViewportSize({ width: 390, height: 500 })
  await page.keyboard.type('1')
  const endOf = async () => field.boundingBox().then(box => box!.y + box!.height)
  const bar = (await page.locator('[data-foot]').boundingBox())!
  await expect.poll(endOf).toBeLessThan(bar.y)
})
