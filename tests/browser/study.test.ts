/*
 * Checks two things on the study page that depend on real layout and pointers: where the list
 * comes to rest after a category is tapped, and what a click beside an open menu leaves unchanged.
 */
import { expect, test } from 'vitest'
import { open, page } from './phone'

test('choosing a category scrolls to its first row, right below the category names, which stay in sight', async () => {
  await open('/pages/study/study')
  const names = page.locator('.categories')
  await page.locator('.entry').first().waitFor()
  // `before` is measured after this scroll, so the last check compares the place of the names in
  // two scrolled states.
  await page.locator('.scroller').evaluate(box => box.scrollTo(0, 1200))
  const place = async () => (await names.boundingBox())!
  const before = await place()
  await page.getByText('考点', { exact: true }).tap()
  const first = page.getByText('心力衰竭病人的体位与吸氧')
  await first.waitFor()
  // The gap between the bottom of the names and the top of the row: names at 100 with a height of
  // 40 and a row at 150 give 10. A row hidden behind the names gives a negative gap, which passes
  // the first limit, hence the second check.
  const distance = async () => (await first.boundingBox())!.y - before.y - before.height
  await expect.poll(distance).toBeLessThan(60)
  expect(await distance()).toBeGreaterThan(0)
  expect((await place()).y).toBe(before.y)
})

test('while the menu of a course is open, a tap elsewhere only closes the menu', async () => {
  await open('/pages/study/study')
  await page.getByLabel('更多操作').first().tap()
  // The click goes to coordinates, because a locator's own click would wait until the category
  // itself could receive it.
  const category = (await page.locator('.categories').getByText('考点', { exact: true }).boundingBox())!
  // While a mouse is pressed, the card below it is `:active`. That isn't so with the fingers of the other tests.
  await page.mouse.click(category.x + 5, category.y + 5, { delay: 100 })
  await page.getByText('置顶', { exact: true }).waitFor({ state: 'detached' })
  expect(await page.locator('.entry').first().innerText()).toContain('题库')
})
