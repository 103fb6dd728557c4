import { expect, test } from 'vitest'
import { userRecord, users } from '../../server/users'
import { context, origin, page, shown } from './phone'

// Members, whose answers no other test touches.
const [one, other] = users.filter(({ level }) => level).map(user => JSON.stringify(userRecord(user)))

test('both editions start, load and hand in without what the oldest web views lack', async () => {
  await context.addInitScript(
    ([one, other]) => {
      localStorage.setItem('app:user', one!)
      localStorage.setItem('web:user', other!)
      const missing: [object, string[]][] = [
        [Array.prototype, ['at', 'findLast', 'findLastIndex', 'toSorted', 'toReversed', 'toSpliced', 'with']],
        [String.prototype, ['at']],
        [Object, ['hasOwn', 'groupBy']],
        [AbortSignal, ['timeout', 'any']],
        [Promise, ['withResolvers']],
        [window, ['structuredClone']],
      ]
      for (const [owner, names] of missing) for (const name of names) Reflect.deleteProperty(owner, name)
    },
    [one, other],
  )

  for (const edition of ['app/', '']) {
    await page.goto(`${origin}/${edition}`)
    await page.getByText('章节题库精讲精练').first().waitFor()

    await page.goto(`${origin}/${edition}#/pages/vip-subject/examDetail?course_id=101&chapter_id=1007`)
    for (let i = 1; i <= 4; i++) {
      await expect.poll(() => page.locator('.place').innerText()).toBe(`${i} / 4`)
      await expect.poll(() => page.locator('.slide').count()).toBe(1)
      await page.locator('.options button').first().tap()
    }
    await page.getByText('提交', { exact: true }).tap()
    await expect.poll(shown).toContain('#/pages/vip-subject/exam_result?exam_id=')
  }
})
