/*
 * Checks the medals page in its two views: the grid, with three stars for each medal, and the
 * detail view, with a row of stars for each level.
 */
import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

test('each medal shows its own picture and the stars reached, at most three for each of its levels', async () => {
  const items = [1, 5, 20, 100].map(count => ({ desc: `${count}条笔记` }))
  const page = await openPage('/pages/me/medal', {
    answers: {
      'center/medal': {
        lists: [
          { name: '分享达人', icon: '/s.png', star: 0, items: [] },
          { name: '笔记能手', icon: '/m.png', star: 2, items },
        ],
        number: 1,
      },
    },
  })
  expect(page.text()).toContain('1枚')
  // Gives each row of stars as "full/total".
  const stars = (place: string) =>
    [...page.root.querySelectorAll(`${place} .van-rate`)].map(
      row =>
        `${row.querySelectorAll('.van-rate__icon--full').length}/${row.querySelectorAll('.van-rate__icon').length}`,
    )
  expect(page.find('.grid img[src$="/m.png"]')).toBeDefined()
  expect(stars('.grid')).toEqual(['0/3', '2/3'])
  for (const medal of ['分享达人 0星', '笔记能手 2星']) await page.tap(`[aria-label="${medal}"]`)
  expect(page.find('.detail img[src$="/m.png"]')).toBeDefined()
  expect(page.text()).toMatch(/笔记能手\s*1条笔记\s*5条笔记/)
  // Level n has n stars, but at most three, and two have been reached. So the levels have 1, 2, 3
  // and 3 stars, of which 1, 2, 2 and 2 are full.
  expect(stars('.detail')).toEqual(['1/1', '2/2', '2/3', '2/3'])
})
