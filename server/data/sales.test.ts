/*
 * Checks the sample data through the server's own routes, as a page would request it. One test
 * looks for courses without content, and the other follows each course that the user can buy from
 * its card to its page and on to the checkout, once per membership level. Prices are compared
 * between responses, so changing a price in the data needs no change here.
 */
import { expect, test } from 'vitest'
import { createSampleServer } from '../sampleServer'
import { users } from '../users'
import { courses } from './courses'

test('each course on sale has content, except the one that is still being made', async () => {
  const server = await createSampleServer()
  const { lists } = (await (await server.request('/mobile/course/index?limit=100')).json()).data
  const empty = lists.filter(
    ({ exam_num, class_num, ebook_num }: any) => !(exam_num || class_num || ebook_num),
  )
  expect(empty.map(({ title }: any) => title)).toEqual(['2028护士资格考试 新大纲题库（更新中）'])
})

test.each([0, 1, 2, 3, 4])(
  'at membership level %i, a course costs the same on its card, its page and at the checkout',
  async level => {
    const server = await createSampleServer()
    const { token } = users.find(user => user.level === level && user.mobile)!
    const get = async (path: string) =>
      (await (await server.request(`/mobile/${path}`, { headers: { authorization: token } })).json()).data
    // The limit must cover the whole catalogue, because the loop needs a card for each course that
    // it doesn't skip.
    const cards = (await get('course/index?limit=100')).lists
    const money = (amount: unknown) => Number(amount).toFixed(2)

    for (const { id, title } of courses) {
      const { info, composes } = await get(`course/info?id=${id}`)
      // The user already has this course and can't buy it again, so there is no checkout to
      // compare.
      if (info.forever_status) continue
      const card = cards.find((card: { id: number }) => card.id === id)
      expect([card.price, card.vip_price], title).toEqual([info.common_price, info.vip_price])

      const { lists: combos } = await get(`course/combos?id=${id}`)
      const versions = [
        ...(combos ?? []).map((combo: any) => [
          combo.sale_price,
          `course/combo?id=${id}&combo_id=${combo.id}`,
        ]),
        ...(composes ?? []).map((spec: any) => [spec.price, `course/payment?id=${spec.id}`]),
      ]
      if (!versions.length) versions.push([info.price, `course/payment?id=${id}`])
      // The page has to advertise the cheapest version: with specs at 269.00, 299.00 and 329.00,
      // it must show 269.00.
      expect(Math.min(...versions.map(([price]) => price)), title).toBe(Number(info.price))
      for (const [price, checkout] of versions) {
        const { final_price, promotion_money, coupon_money, vip_money } = (await get(checkout)).info
        // The checkout's final price is already reduced by promotion and coupon, so both are added
        // back before comparing.
        const asked = Number(final_price) + Number(promotion_money) + Number(coupon_money)
        expect(money(asked), checkout).toBe(price)
        // The saving is the same for each version of a course, and is expected at level 0 too,
        // where it isn't taken off.
        expect(vip_money, checkout).toBe(money(info.vip_price && info.common_price - info.vip_price))
      }
    }
  },
)
