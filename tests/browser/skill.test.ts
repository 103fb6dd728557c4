/*
 * Controls when the answers of the skill tab arrive and checks that the page stays steady and
 * usable. The first test makes up three pages of rows and measures the heading below them while
 * more are loaded. The second holds back the real answer until another tab is shown.
 */
import { expect, test } from 'vitest'
import { drag, open, page } from './phone'

test('rows that load above the courses don’t move them on screen, and one page loads at a time', async () => {
  const asked: (string | null)[] = []
  await page.route('**/home/skill?*', async route => {
    const number = new URL(route.request().url()).searchParams.get('page')
    asked.push(number)
    const card = { cover_img: '', price: '1', original_price: '2', sale_num: 3 }
    const lists = Array.from({ length: 10 }, (_, i) => ({ ...card, id: i, title: `第${number}页` }))
    // The server may leave the courses out of later pages.
    const courses = number === '1' ? [1, 2, 3].map(id => ({ ...card, id, title: '课程' })) : null
    // The delay leaves time to measure the heading before the new rows arrive.
    await new Promise(resolve => setTimeout(resolve, 200))
    await route.fulfill({ json: { code: 1, msg: '', data: { lists, courses } } })
  })
  await open('/pages/tabbar/skill')
  const heading = page.getByText('精选课程')
  await heading.waitFor()
  // Makes this browser like those of some phones, which let visible rows move when others load above them.
  await page.addStyleTag({ content: '.scroller { overflow-anchor: none }' })
  // The distance is passed on as an argument, because a function run in the browser can't reach
  // the variables of the test.
  const scroll = (by: number) => page.locator('.scroller').evaluate((box, by) => box.scrollBy(0, by), by)
  const place = async () => Math.round((await heading.boundingBox())!.y)

  for (const number of ['2', '3']) {
    await scroll(9999)
    const before = await place()
    await page.getByText(`第${number}页`).first().waitFor()
    await page.waitForTimeout(600)
    expect(Math.abs((await place()) - before)).toBeLessThanOrEqual(1)
    // If the list had asked for more than one page, the last number would already be higher.
    expect(asked.at(-1)).toBe(number)
    // Leaves the end of the list, so that the next round really scrolls there again.
    await scroll(-900)
  }
})

test('banners that load while another tab is shown can be swiped', async () => {
  let arrive = () => {}
  const arrival = new Promise<void>(resolve => {
    arrive = resolve
  })
  await page.route('**/home/skill?*', async route => {
    await arrival
    await route.continue()
  })
  await open('/pages/tabbar/skill')
  await page.getByText('我的').tap()
  arrive()
  const banners = page.locator('.banner img')
  // The banners exist while their tab is hidden but can't be visible yet, so the wait is only for
  // their being in the document.
  await banners.first().waitFor({ state: 'attached' })
  await page.getByText('技能提升').filter({ visible: true }).last().tap()
  await page.waitForTimeout(300)
  await drag([300, 120], [60, 120])
  // After the swipe, the second banner has to stand near the left edge.
  await expect.poll(async () => Math.round((await banners.nth(1).boundingBox())!.x)).toBeLessThan(30)
})
