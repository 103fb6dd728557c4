/*
 * Checks in a browser, through roles and names, what a screen reader learns about answers, before
 * and after the solution is shown.
 */
import { expect, test } from 'vitest'
import { drag, origin, page, signIn } from './phone'

test('a screen reader says which answer is chosen, and once the solution is shown, whether it is right', async () => {
  await signIn('web')
  const openChapter = (name: string) =>
    page.goto(`${origin}/?${name}#/pages/vip-subject/${name}?course_id=101&chapter_id=1001`)
  const answers = page.locator('.slide:last-child .options').getByRole('button')
  const chosen = page.getByRole('button', { pressed: true }).and(answers)
  await openChapter('examDetail')
  await answers.first().tap()
  await expect.poll(() => page.locator('.place').innerText()).toBe('2 / 10')
  // Once a single slide is left, `answers` can only mean question 2, where nothing is chosen yet.
  await expect.poll(() => page.locator('.slide').count()).toBe(1)
  expect(await chosen.count()).toBe(0)
  // The swipe to the right leads back to question 1, whose answer must still be marked as pressed.
  await drag([80, 300], [300, 300])
  await expect.poll(() => chosen.count()).toBe(1)

  await openChapter('detail')
  await answers.first().tap()
  // This wait is the check itself: it fails if no answer gets such a name in time.
  await page
    .getByRole('button', { name: /正确|错误/ })
    .and(answers)
    .waitFor()
})
